#pragma once
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "base/Color.h"
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

/// Gives a piece's meshes its side's colour and puts a picture on the parts that show its face. Materials are shared by
/// all pieces, so everything is set for each renderer.
class PionPaint {
public:
    /// Name of objects that keep their own colours, whichever side they play for.
    static constexpr const char* Ornament = "Ornement";

    /// How the face picture lies on the mesh.
    struct FaceFit {
        Area uvArea;  // of the face, for a mesh that can't be measured
        bool flipX = false, flipY = false;
        Area shown{0, 0, 1, 1};  // of the picture
    };

    struct FaceArea {
        Area uv;
        bool measured = false;
    };

    static bool CarriesFace(const std::shared_ptr<Material>& material, std::string_view hint);
    /// `faceHint` is part of the names of the materials that show the face, in any case.
    void Collect(SceneObject& root, std::string_view faceHint);
    bool Empty() const { return slots.empty(); }
    std::optional<Bounds> WorldBounds() const;
    void ColorBody(Color color);
    /// Returns the area that it covers.
    FaceArea ShowFace(const std::shared_ptr<Texture>& face, const FaceFit& fit);
    /// Scale and offset that spread an area of a mesh over a whole picture.
    static Vec4 TextureTransform(const FaceFit& fit);

private:
    struct Slot {
        Ref<Renderer> renderer;
        int part = 0;  // of the mesh, and the material's place
        bool carriesFace = false;
    };
    std::optional<Area> MeasureFace() const;

    std::vector<Slot> slots;
};

}  // namespace Vorlane::Match::Runtime
