#pragma once
#include "engine/Mesh.h"

namespace Vorlane::Match::Runtime {

/// Mesh parts of plants. Faces don't share vertices, so that edges stay sharp; colours are vertex colours.
struct PlantShapes {
    static void Quad(Mesh& mesh, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color color);
    /// Open at both ends. Nothing when it has no width or no length.
    static void Tube(Mesh& mesh, int sides, Vec3 from, Vec3 to, float radius, Color color);
    /// Closes the far end of such a tube.
    static void Lid(Mesh& mesh, int sides, Vec3 from, Vec3 to, float radius, Color color);
    static void Leaf(Mesh& mesh, Vec3 from, Vec3 to, float width, Color color);
};

}  // namespace Vorlane::Match::Runtime
