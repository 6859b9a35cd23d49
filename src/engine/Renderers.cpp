/*
 * Keeps track of the renderers and suns of the current world and works out the space that
 * renderers take up. Constructors enter an object in the world's shared Drawables, and destructors
 * take it out of the same one. Curves supply values along a line or over a lifetime, and trails
 * collect and drop their points once per late frame.
 */
#include "engine/Renderers.h"

#include <algorithm>
#include <map>

#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

// The rest keep their order, which matters for suns: ReadSun takes the first active one.
template <class T>
void Remove(std::vector<T*>& list, T* gone) {
    // Searches from the end: unloading a scene removes the newest first.
    for (size_t i = list.size(); i-- > 0;)
        if (list[i] == gone) return void(list.erase(list.begin() + ptrdiff_t(i)));
}

}  // namespace

Bounds TransformBounds(const Bounds& local, const Mat4& place) {
    // Gives the upright box around the turned one. Without the absolute values, opposite signs
    // would cancel out: extents (1, 1, 0) turned 45 degrees about z become about (1.41, 1.41, 0).
    const Vec3 e = local.extents;
    return {Vec3(place * Vec4(local.centre, 1)),
            glm::abs(Vec3(place[0])) * e.x + glm::abs(Vec3(place[1])) * e.y + glm::abs(Vec3(place[2])) * e.z};
}

std::shared_ptr<Drawables> Drawables::Current() {
    if (!World::Exists()) return nullptr;
    // The map is never destroyed, so it stays usable while the program ends. It holds weak
    // pointers, so a list lives as long as its users and is made anew after that.
    static auto& all = *new std::map<const World*, std::weak_ptr<Drawables>>;
    auto& known = all[&World::Current()];
    auto drawables = known.lock();
    if (!drawables) known = drawables = std::make_shared<Drawables>();
    return drawables;
}

// --- renderers ---

Renderer::Renderer() : listedIn(Drawables::Current()) {
    if (listedIn) listedIn->renderers.push_back(this);
}

Renderer::~Renderer() {
    // Uses the list joined at construction, as another world may be current by now.
    if (listedIn) Remove(listedIn->renderers, this);
}

PropertyBlock& Renderer::Properties(int part) {
    for (auto& [known, block] : blocks)
        if (known == part) return block;
    // The block for all parts comes first, so that a part's own block overrides it.
    return part < 0 ? blocks.emplace(blocks.begin(), part, PropertyBlock{})->second
                    : blocks.emplace_back(part, PropertyBlock{}).second;
}

Bounds MeshRenderer::WorldBounds() const {
    return TransformBounds(mesh ? mesh->LocalBounds() : Bounds{}, Object().LocalToWorld());
}

Bounds SpriteRenderer::WorldBounds() const {
    if (!sprite) return {Object().Position(), Vec3(0)};
    const Vec2 size = sprite->Size() / std::max(sprite->pixelsPerUnit, 0.001f);
    // Must agree with the middle that Renderer3D::Add uses for sprites, or the bounds miss the
    // picture.
    const Vec2 centre = size * (Vec2(0.5f) - sprite->pivot);
    return TransformBounds({Vec3(centre, 0), Vec3(size / 2.0f, 0)}, Object().LocalToWorld());
}

float Curve::At(float t) const {
    // An empty curve gives 1, which leaves a width or size multiplied by it unchanged.
    if (keys.empty()) return 1;
    if (t <= keys.front().at) return keys.front().value;
    for (size_t i = 1; i < keys.size(); ++i) {
        // Needs keys in ascending order. Keys 0 and 1 with values 1 and 3 give 1.5 at 0.25, unless
        // soft bends the way between them.
        if (t >= keys[i].at) continue;
        const Key &a = keys[i - 1], &b = keys[i];
        const float k = InverseLerp(a.at, b.at, t);
        return Lerp(a.value, b.value, soft ? SmoothStep(k) : k);
    }
    return keys.back().value;
}

Bounds LineRenderer::WorldBounds() const {
    if (points.empty()) return {Object().Position(), Vec3(0)};
    Bounds box{points[0], Vec3(0)};
    for (const Vec3& p : points) box.Encapsulate(p);
    if (!worldSpace) box = TransformBounds(box, Object().LocalToWorld());
    // Added after the transform, because AddPath applies widths in world space. Half a width is
    // drawn to each side, so this covers curve values up to 2.
    box.extents += Vec3(widthScale);
    return box;
}

Bounds TrailRenderer::WorldBounds() const {
    Bounds box{Object().Position(), Vec3(0)};
    for (const Point& p : points) box.Encapsulate(p.place);
    box.extents += Vec3(widthScale);
    return box;
}

void TrailRenderer::OnLateFrame() {
    const double now = Time::Now();
    // Points are added in order of birth, so the first living one ends the expired run; if none
    // lives, all are erased.
    const auto alive = std::find_if(points.begin(), points.end(), [&](const Point& p) { return now - p.born < time; });
    points.erase(points.begin(), alive);
    const Vec3 here = Object().Position();
    if (emitting && (points.empty() || Distance(points.back().place, here) >= minimumDistance))
        points.push_back({here, now});
}

// --- the sun ---

Sun::Sun() : listedIn(Drawables::Current()) {
    if (listedIn) listedIn->suns.push_back(this);
}

Sun::~Sun() {
    if (listedIn) Remove(listedIn->suns, this);
}

}  // namespace Vorlane
