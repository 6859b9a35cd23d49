#include <algorithm>
#include <utility>

#include "engine/Renderer3D.h"

namespace Vorlane {

/// Whether camera, light, grading or size changed since the last call, so that everything must be drawn again.
bool Renderer3D::ViewChanged(Vec3 background, Vec2 size) {
    Fingerprint view;
    view.Add(eye.camera);
    view.Add(light.camera);
    for (Vec3 part : {eye.place, background, light.toSun, light.sun, light.sky, light.ground, grade.exposure,
                      Vec3(light.shadowStrength, grade.saturation, grade.brightness), Vec3(size, 0)})
        view.Add(part);
    return std::exchange(lastView, view.Value()) != view.Value();
}

/// The area of the picture that a renderer may affect, its shadow included.
Bounds Renderer3D::AffectedArea() const {
    constexpr float Margin = 0.15f;  // soft edges
    std::optional<Bounds> reach;
    const auto add = [&](Vec3 place) {
        const Vec4 seen = eye.camera * Vec4(place, 1);
        if (seen.w <= 0.01f) return Widen(reach, Bounds{{0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}});
        const Vec2 share = Vec2(seen) / seen.w * 0.5f + 0.5f;
        const Vec2 corner{eye.viewport.x, eye.viewport.y};
        Widen(reach, Bounds{Vec3(corner + share * eye.viewport.Size(), 0), Vec3(0)});
    };
    const Vec3 slope = light.toSun / std::max(light.toSun.y, 0.05f);
    for (int corner = 0; corner < 8; ++corner) {
        const Vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        const Vec3 place = box.centre + box.extents * side;
        if (visible) add(place);
        if (castsShadow) add(place - slope * std::max(place.y, 0.0f) + side * Vec3(Margin, 0, Margin));
    }
    return *reach;
}

/// The items that may be visible in this part of the picture.
std::vector<Renderer3D::Item>& Renderer3D::ItemsIn(const Area& patch, Vec2 size, const std::vector<Item>& items) {
    inPatch.clear();
    for (const Item& item : items) {
        const Bounds& where = lastAppearances[item.owner].where;
        const Vec2 low = Vec2(where.Min()) * size, high = Vec2(where.Max()) * size;
        if (low.x - 1 < patch.XMax() && low.y - 1 < patch.YMax() && high.x + 1 > patch.x && high.y + 1 > patch.y)
            inPatch.push_back(item);
    }
    return inPatch;
}

void Renderer3D::DrawPatch(const Area& patch, Vec2 size) {
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    DrawSolid(ItemsIn(patch, size, solid), nullptr);
    DrawBlended(ItemsIn(patch, size, blended));
}

}  // namespace Vorlane
