#include <algorithm>

#include "engine/Renderer3D.h"

namespace Vorlane {
namespace {

constexpr GLsizei ShadowMapSize = 1024, SoftMapSize = 512;

// Chosen so that a level surface in full sun shows about the colour of its texture.
constexpr float SunShare = 0.84f, SkyShare = 0.5f;

Vec3 Rgb(Color c) {
    return {c.r, c.g, c.b};
}

}  // namespace

void Renderer3D::ReadSun(const Drawables& world) {
    const auto shining =
        std::find_if(world.suns.begin(), world.suns.end(), [](Sun* s) { return s->ActiveAndEnabled(); });
    if (shining == world.suns.end()) {  // a scene without a sun: even light from above
        light = {.toSun = Up, .sun = Vec3(0.4f), .sky = Vec3(0.65f), .ground = Vec3(0.45f)};
        return;
    }
    const Sun& sun = **shining;
    light.toSun = sun.Object().Rotation() * -Forward;
    light.sun = Rgb(sun.color) * (sun.intensity * SunShare);
    light.sky = Rgb(sun.sky) * SkyShare;
    light.ground = Rgb(sun.ground) * SkyShare;
    light.shadowStrength = Clamp01(sun.shadowStrength);
    AimShadows(sun);
}

/// Fits the light's box around the area that the shadows must cover.
void Renderer3D::AimShadows(const Sun& sun) {
    const Quat turn = sun.Object().Rotation();
    const Bounds& area = sun.shadowArea;
    Mat4 rows(0);
    int row = 0;
    for (Vec3 axis : {turn * Right, turn * Up, turn * Forward}) {
        const float reach = std::max(glm::dot(glm::abs(axis), area.extents), 0.01f);
        rows[row++] = Vec4(axis / reach, -glm::dot(axis, area.centre) / reach);
    }
    rows[3] = Vec4(0, 0, 0, 1);
    light.camera = glm::transpose(rows);
    light.place =
        Mat4(Vec4(0.5f, 0, 0, 0), Vec4(0, 0.5f, 0, 0), Vec4(0, 0, 0.5f, 0), Vec4(0.5f, 0.5f, 0.5f, 1)) * light.camera;
    light.volume = ViewVolume(light.camera);
}

GLuint Renderer3D::MakeMap(GLenum format, GLsizei size, GLenum attachment, GLuint& buffer) {
    GLuint map = 0;
    glGenTextures(1, &map);
    glBindTexture(GL_TEXTURE_2D, map);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, size, size);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &buffer);
    glBindFramebuffer(GL_FRAMEBUFFER, buffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, map, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    return map;
}

void Renderer3D::MakeShadowMap() {
    softShadows = MakeMap(GL_RGBA8, SoftMapSize, GL_COLOR_ATTACHMENT0, softBuffer);
    shadowMap = MakeMap(GL_DEPTH_COMPONENT16, ShadowMapSize, GL_DEPTH_ATTACHMENT, shadowBuffer);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
}

/// Softens the shadows once for the whole ground, instead of reading the shadow map several times per pixel and frame.
void Renderer3D::SoftenShadows() {
    if (!SoftenProgram().Use()) return;
    const Mat4 back = glm::inverse(light.place);  // from the shadow map into the world, of which the ground is y = 0
    SoftenProgram().Set("groundDepth", -Vec3(back[0].y, back[1].y, back[3].y) / back[2].y);
    SoftenProgram().Set("shadowMap", 0);
    glBindFramebuffer(GL_FRAMEBUFFER, softBuffer);
    Gpu::FillTarget(GL_TEXTURE_2D, shadowMap);
}

/// The part of the shadow map that must be drawn again.
std::optional<Bounds> Renderer3D::ChangedShadows() const {
    if (lastShadowCamera != light.camera) return Bounds{{0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}};
    std::optional<Bounds> changed;
    FindChanges(shadows, lastShadows, [&](const Bounds& where) { Widen(changed, where); });
    return changed;
}

void Renderer3D::KeepCastersIn(const Bounds& part) {
    size_t kept = 0;
    for (size_t i = 0; i < casters.size(); ++i)
        if (shadows[i].where.Intersects(part)) casters[kept++] = casters[i];
    casters.resize(kept);
}

/// Adds a margin for soft edges and rounds to whole pixels of both shadow maps.
static Bounds WithEdges(const Bounds& part) {
    constexpr float Edge = 2;
    const Vec3 low = glm::floor(part.Min() * float(SoftMapSize) - Edge) / float(SoftMapSize);
    const Vec3 high = glm::ceil(part.Max() * float(SoftMapSize) + Edge) / float(SoftMapSize);
    return {(low + high) / 2.0f, (high - low) / 2.0f};
}

/// Limits drawing to this part of a shadow map.
static void LimitTo(const Bounds& part, GLsizei size) {
    const Vec3 low = glm::round(part.Min() * float(size)), high = glm::round(part.Max() * float(size));
    glViewport(0, 0, size, size);
    glScissor(GLint(low.x), GLint(low.y), GLsizei(high.x - low.x), GLsizei(high.y - low.y));
}

/// Draws only the part that changed: usually nothing, or the surroundings of a piece and the ball.
void Renderer3D::DrawShadows() {
    if (light.shadowStrength <= 0) return;
    const auto changed = ChangedShadows();
    if (!changed || !ShadowProgram().Use()) return;
    const Bounds part = WithEdges(*changed);
    KeepCastersIn(part);
    lastShadowCamera = light.camera;
    std::swap(lastShadows, shadows);

    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowBuffer);
    glEnable(GL_SCISSOR_TEST);
    LimitTo(part, ShadowMapSize);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 4);
    ShadowProgram().Set("camera", light.camera);
    DrawSolid(casters, &ShadowProgram());
    glDisable(GL_POLYGON_OFFSET_FILL);
    LimitTo(part, SoftMapSize);
    SoftenShadows();
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
}

/// Each shader applies the grading to its own colours, which saves a pass over the whole picture.
Renderer3D::Grade Renderer3D::GradeOf(const Camera::Grading& grading) {
    if (!grading.on) return {};
    const float saturation = 1 + std::clamp(grading.saturation, -100.0f, 100.0f) / 100;
    const float contrast = 1 + std::clamp(grading.contrast, -100.0f, 100.0f) / 100;
    return {Rgb(grading.filter) * contrast, saturation, 0.5f * (1 - contrast)};
}

Vec3 Renderer3D::Grade::Apply(Vec3 color) const {
    color *= exposure;
    const Vec3 grey(glm::dot(color, Vec3(0.2126f, 0.7152f, 0.0722f)));
    return glm::mix(grey, color, saturation) + brightness;
}

}  // namespace Vorlane
