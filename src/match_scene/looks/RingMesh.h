#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

struct RingMesh {
    /// A flat circle around the host, drawn as a line. The caller sets width and colour.
    static LineRenderer& Attach(SceneObject& host, std::shared_ptr<Material> material, int segments, float radius);
};

}  // namespace Vorlane::Match::Runtime
