/*
 * Adds a line renderer whose points lie on a circle in the host's own space, so that the ring
 * follows the host's transform.
 */
#include "match_scene/looks/RingMesh.h"

#include <cmath>

namespace Vorlane::Match::Runtime {

LineRenderer& RingMesh::Attach(SceneObject& host, std::shared_ptr<Material> material, int segments, float radius) {
    auto& line = host.Add<LineRenderer>();
    line.worldSpace = false;
    line.closed = true;
    line.materials = {std::move(material)};
    line.castShadows = line.receiveShadows = false;
    line.points.resize(size_t(segments));
    for (int i = 0; i < segments; ++i) {
        // Stops one step short, since `closed` joins the ends: of 8 points the last is at 315
        // degrees.
        const float angle = 2 * Pi * float(i) / float(segments);
        line.points[size_t(i)] = {radius * std::cos(angle), 0, radius * std::sin(angle)};
    }
    return line;
}

}  // namespace Vorlane::Match::Runtime
