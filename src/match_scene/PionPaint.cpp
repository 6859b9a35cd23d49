/*
 * Splits a piece's meshes into face parts and body parts, then overrides colour, texture and
 * smoothness on each. Collect must run first, and again whenever renderers or materials change,
 * because the painting and measuring methods see nothing but the slots it stored. ShowFace asks
 * MeasureFace where the face lies in texture space and has TextureTransform turn that area into
 * the scale and offset for the picture.
 */
#include "match_scene/PionPaint.h"

#include <algorithm>

#include "base/Text.h"

namespace Vorlane::Match::Runtime {

// An empty hint is refused because an empty string is found in every name, which would turn the
// whole body into face.
bool PionPaint::CarriesFace(const std::shared_ptr<Material>& material, std::string_view hint) {
    if (hint.empty() || !material) return false;
    return ToLower(material->name).find(ToLower(hint)) != std::string::npos;
}

void PionPaint::Collect(SceneObject& root, std::string_view faceHint) {
    slots.clear();
    for (Renderer* renderer : root.GetAllInChildren<Renderer>()) {
        // What is skipped here gets no slot, so it is neither painted nor counted in WorldBounds,
        // even if it is enabled later.
        if (!renderer->Enabled() || renderer->Object().name == PionPaint::Ornament) continue;
        for (int part = 0; part < int(renderer->materials.size()); ++part)
            slots.push_back({renderer, part, CarriesFace(renderer->materials[part], faceHint)});
    }
}

std::optional<Bounds> PionPaint::WorldBounds() const {
    std::optional<Bounds> all;
    for (const Slot& slot : slots) {
        if (!slot.renderer) continue;
        const Bounds own = slot.renderer->WorldBounds();
        if (all)
            all->Encapsulate(own);
        else
            all = own;
    }
    return all;
}

void PionPaint::ColorBody(Color color) {
    for (const Slot& slot : slots) {
        if (slot.carriesFace || !slot.renderer) continue;
        PropertyBlock& look = slot.renderer->Properties(slot.part);
        look.Set("_BaseColor", color);
        look.Set("_BaseMap", std::shared_ptr<Texture>());
        look.Set("_Smoothness", 0.2f);
    }
}

// A measured area wins over the one in `fit`. One transform serves all face slots, and the area is
// returned even if there was no slot to paint.
PionPaint::FaceArea PionPaint::ShowFace(const std::shared_ptr<Texture>& face, const FaceFit& fit) {
    const std::optional<Area> measured = MeasureFace();
    const FaceFit used{measured.value_or(fit.uvArea), fit.flipX, fit.flipY, fit.shown};
    const Vec4 transform = TextureTransform(used);
    for (const Slot& slot : slots) {
        if (!slot.carriesFace || !slot.renderer) continue;
        PropertyBlock& look = slot.renderer->Properties(slot.part);
        look.Set("_BaseColor", Color::White);
        look.Set("_BaseMap", face);
        look.Set("_BaseMap_ST", transform);
        look.Set("_Smoothness", 0.15f);
    }
    return {used.uvArea, measured.has_value()};
}

Vec4 PionPaint::TextureTransform(const FaceFit& fit) {
    constexpr float Thinnest = 0.0001f;
    const float scaleX = 1 / std::max(fit.uvArea.width, Thinnest), scaleY = 1 / std::max(fit.uvArea.height, Thinnest);
    const float offsetX = -fit.uvArea.x * scaleX, offsetY = -fit.uvArea.y * scaleY;
    const Vec4 whole{fit.flipX ? -scaleX : scaleX, fit.flipY ? -scaleY : scaleY, fit.flipX ? 1 - offsetX : offsetX,
                     fit.flipY ? 1 - offsetY : offsetY};
    // Narrows the result to the shown part. With x 0.1 and width 0.8, scale 4 and offset -2 become
    // 3.2 and -1.5, so the face runs from 0.1 to 0.9 of the picture.
    const Vec2 share{fit.shown.width, fit.shown.height}, corner{fit.shown.x, fit.shown.y};
    return Vec4(share, share) * whole + Vec4(0, 0, corner);
}

/// The corner of texture space that the face's triangles use.
std::optional<Area> PionPaint::MeasureFace() const {
    for (const Slot& slot : slots) {
        const auto* renderer = slot.carriesFace ? dynamic_cast<MeshRenderer*>(slot.renderer.Get()) : nullptr;
        const Mesh* mesh = renderer ? renderer->mesh.get() : nullptr;
        // A renderer can have more materials than its mesh has parts, so the index is checked
        // before use.
        if (!mesh || mesh->uvs.empty() || slot.part >= int(mesh->parts.size())) continue;
        const auto& corners = mesh->parts[slot.part];
        if (corners.empty()) continue;
        // Starts at a corner in use, since starting at zero would stretch the area to the
        // texture's origin.
        Vec2 low = mesh->uvs[corners[0]], high = low;
        for (uint32_t corner : corners) {
            low = glm::min(low, mesh->uvs[corner]);
            high = glm::max(high, mesh->uvs[corner]);
        }
        return Area{low.x, low.y, high.x - low.x, high.y - low.y};
    }
    return {};
}

}  // namespace Vorlane::Match::Runtime
