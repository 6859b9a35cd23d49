/*
 * Collects changed places as a few rectangles of whole pixels. Add() rounds a place outwards,
 * merges it with areas near it and keeps at most four; Split() then cuts the result into pieces of
 * a limited size.
 */
#include "engine/Changes.h"

#include <cmath>

namespace Vorlane {
namespace {

float Pixels(const Area& area) {
    return area.width * area.height;
}

Area AreaAroundBoth(const Area& a, const Area& b) {
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.XMax(), b.XMax()) - x, std::max(a.YMax(), b.YMax()) - y};
}

}  // namespace

void Patches::Add(const Bounds& place) {
    constexpr size_t Most = 4;
    constexpr float Edge = 1;                              // smooth edges reach into the next pixel
    const float overhead = 0.04f * picture.x * picture.y;  // draw calls of one more area cost as much as these pixels
    const Vec2 low = glm::clamp(glm::floor(Vec2(place.Min()) * picture - Edge), Vec2(0), picture);
    const Vec2 high = glm::clamp(glm::ceil(Vec2(place.Max()) * picture + Edge), Vec2(0), picture);
    Area added{low.x, low.y, high.x - low.x, high.y - low.y};
    // Written so that NaN is turned away as well.
    if (!(Pixels(added) > 0) || place.extents == Vec3(0)) return;
    // Joins areas that lie close together. Above the limit, joins the closest ones.
    for (;;) {
        float least = areas.size() < Most ? overhead : INFINITY;
        size_t nearest = areas.size();
        for (size_t i = 0; i < areas.size(); ++i) {
            // Pixels drawn for nothing if joined: two 10 x 10 areas in a row, 10 apart, need 30 x
            // 10, so 100 more.
            const float more = Pixels(AreaAroundBoth(areas[i], added)) - Pixels(areas[i]) - Pixels(added);
            if (more < least) {
                least = more;
                nearest = i;
            }
        }
        if (nearest == areas.size()) break;
        // The joined area is tried again, since it may now be close to another.
        added = AreaAroundBoth(areas[nearest], added);
        areas.erase(areas.begin() + std::ptrdiff_t(nearest));
    }
    areas.push_back(added);
}

// `largest` must be above 0 on both axes, or the loops never end. A width of 100 in steps of 40
// gives 40, 40 and 20.
void Patches::Split(Vec2 largest) {
    pieces.clear();
    for (const Area& area : areas)
        for (float y = area.y; y < area.YMax(); y += largest.y)
            for (float x = area.x; x < area.XMax(); x += largest.x)
                pieces.push_back({x, y, std::min(largest.x, area.XMax() - x), std::min(largest.y, area.YMax() - y)});
    std::swap(areas, pieces);
}

}  // namespace Vorlane
