#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

struct RingMesh {
    /// A flat circle around the host, drawn as a line. Width and colour are the caller's.
    static LineRenderer& Attach(SceneObject& host, std::shared_ptr<Material> material, int segments, float radius);
};

}  // namespace Vorlane::Match::Runtime
