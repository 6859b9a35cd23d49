/*
 * Draws textured quads and full-size filters into a render texture. A Painter's lifetime frames
 * the work: the constructor saves the current framebuffer and viewport and binds the target, and
 * the destructor fills the mipmaps and puts both back. Nested Painters must therefore end in
 * reverse order. Quads, filters and mipmaps all go through Draw, which expects its caller to have
 * chosen the program and the blending.
 */
#include <algorithm>
#include <array>
#include <bit>

#include "engine/Gpu.h"
#include "engine/Material.h"
#include "engine/Shader.h"
#include "engine/Texture.h"

namespace Vorlane {

// Places run from (0, 0) to (1, 1) across the target, whatever its size in pixels. The attribute
// list in Draw must match these fields.
struct Painter::Corner {
    Vec2 place, uv;
    Color32 color;
};

namespace {

// Stands in for a missing texture, so that the shader has something to sample. It is deliberately
// never destroyed: a destructor at program exit could run after the GL context has gone.
const Texture& WhitePixel() {
    static const auto& white = *new std::shared_ptr<Texture>(Texture::FromImage("Blanc", Image32(1, 1, Color32{})));
    return *white;
}

void BindPicture(int unit, const Texture* texture) {
    // Fetched before the unit is selected, so that any binding done inside Gpu() can't replace the
    // one below.
    const GLuint gpu = (texture ? texture : &WhitePixel())->Gpu();
    glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    glBindTexture(GL_TEXTURE_2D, gpu);
}

/// Sets one uniform of a filter. Textures use the units after the source's.
void SetFilterValue(Gpu::Program& program, const std::string& name, const MaterialValue& value, int& unit) {
    // The value holds one type at a time, so at most one of these branches runs.
    if (const float* number = std::get_if<float>(&value)) program.Set(name.c_str(), *number);
    if (const Vec4* vector = std::get_if<Vec4>(&value)) program.Set(name.c_str(), *vector);
    if (const auto* texture = std::get_if<std::shared_ptr<Texture>>(&value)) {
        // The source has unit 0, so the first texture of a filter gets 1, the next 2. An empty
        // pointer gets the white pixel.
        BindPicture(++unit, texture->get());
        program.Set(name.c_str(), unit);
    }
}

}  // namespace

Painter::Painter(RenderTexture& target) : target(target) {
    target.painted = true;
    target.paintedFor = Gpu::Generation();
    if (!Gpu::Ready()) return;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &previousFramebuffer);
    glGetIntegerv(GL_VIEWPORT, previousViewport);
    glBindFramebuffer(GL_FRAMEBUFFER, target.Framebuffer());
    glViewport(0, 0, target.Width(), target.Height());
    // Left on, these tests could cut off or drop quads. The destructor doesn't turn them on again,
    // so later drawing has to set what it needs.
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
}

Painter::~Painter() {
    if (!Gpu::Ready()) return;
    // Must run while the target's framebuffer is still bound, because it swaps that framebuffer's
    // attachment.
    PaintMipmaps();
    ++target.changes;
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(previousFramebuffer));
    glViewport(previousViewport[0], previousViewport[1], previousViewport[2], previousViewport[3]);
}

/// Draws each mipmap from the previous one. This program is already compiled; for glGenerateMipmap, some drivers would
/// have to compile one first.
void Painter::PaintMipmaps() {
    if (!PaintProgram().Use()) return;
    PaintProgram().Set("picture", 0);
    glDisable(GL_BLEND);
    const GLuint picture = target.Gpu();
    constexpr int smallest = 32;  // pixels: smaller levels aren't needed, and each costs a change of target
    // Counts the halvings down to 32 pixels, plus level 0: 512 / 32 is 16, which has 5 bits, so
    // the levels are 512, 256, 128, 64 and 32. A target below 64 pixels has just level 0.
    const int levels = std::bit_width(unsigned(std::max({target.Width(), target.Height(), smallest})) / smallest);
    for (int level = 1; level < levels; ++level) {
        glBindTexture(GL_TEXTURE_2D, picture);
        // Limits reading to the level above. Without this, the texture would be read and written
        // at the same level, which OpenGL leaves undefined.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, level - 1);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, level - 1);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, level);
        // The shorter side of a long target reaches 0 first: 4 >> 3 is 0, but a mipmap is at least
        // 1 pixel wide.
        glViewport(0, 0, std::max(target.Width() >> level, 1), std::max(target.Height() >> level, 1));
        FillTarget(target);
    }
    // Later painting must reach the full-size picture again, not the smallest mipmap.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, 0);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, levels - 1);
}

// Two triangles that share the diagonal from a to c. The program must be in use, with "picture"
// set to unit 0.
void Painter::FillTarget(const Texture& source) {
    const Corner a{{0, 0}, {0, 0}, {}}, b{{1, 0}, {1, 0}, {}}, c{{1, 1}, {1, 1}, {}}, d{{0, 1}, {0, 1}, {}};
    Draw(std::array{a, b, c, a, c, d}, &source);
}

// Covers the whole target, since glClear ignores the viewport and the constructor turned the
// scissor test off.
void Painter::Clear(Color color) {
    if (!Gpu::Ready()) return;
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Painter::Draw(std::span<const Corner> corners, const Texture* texture) {
    // Shared by all Painters and never freed, like the white pixel.
    static auto& geometry = *new Gpu::Geometry({{0, 2, GL_FLOAT, offsetof(Corner, place)},
                                                {1, 2, GL_FLOAT, offsetof(Corner, uv)},
                                                {2, 4, GL_UNSIGNED_BYTE, offsetof(Corner, color)}},
                                               sizeof(Corner));
    BindPicture(0, texture);
    // The corners already come in drawing order, three per triangle, so the indices just count up.
    std::vector<uint32_t> order(corners.size());
    for (size_t i = 0; i < order.size(); ++i) order[i] = uint32_t(i);
    geometry.Upload(corners.data(), corners.size(), order.data(), order.size(), true);
    geometry.Draw(0, order.size());
}

// Blending is set for each shape because Filter turns it off.
static bool BeginShapes() {
    if (!PaintProgram().Use()) return false;
    PaintProgram().Set("picture", 0);
    Gpu::BlendByAlpha();
    return true;
}

void Painter::Quad(Area where, const Texture* texture, Color tint, Area uv) {
    if (!BeginShapes()) return;
    const Color32 color(tint);
    const Corner a{{where.x, where.y}, {uv.x, uv.y}, color}, b{{where.XMax(), where.y}, {uv.XMax(), uv.y}, color},
        c{{where.XMax(), where.YMax()}, {uv.XMax(), uv.YMax()}, color},
        d{{where.x, where.YMax()}, {uv.x, uv.YMax()}, color};
    Draw(std::array{a, b, c, a, c, d}, texture);
}

// Without a shader of the Filter kind, this is a plain copy. The source must not be the target
// itself, which would be read while it is written.
void Painter::Filter(const Texture& source, const Material& filter) {
    const bool changes = filter.shader && filter.shader->kind == Shader::Kind::Filter;
    Gpu::Program& program = changes ? filter.shader->program : PaintProgram();
    if (!program.Use()) return;
    program.Set("picture", 0);
    int unit = 0;
    if (changes)
        for (const auto& [name, value] : filter.values.values) SetFilterValue(program, name, value, unit);
    // The result replaces what was there, alpha included.
    glDisable(GL_BLEND);
    FillTarget(source);
}

}  // namespace Vorlane
