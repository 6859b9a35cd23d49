#pragma once
#include <memory>
#include <vector>

#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

/// Rings that run over the ground from an impact. They are made once and used in turn.
class ImpactBurst {
public:
    /// Without a material, or with a count of 0, nothing is ever shown.
    void Build(SceneObject& parent, const std::shared_ptr<Material>& material, int count, Color ringColor);
    void Emit(Vec3 point, float strength, float maxRadius, float maxWidth, float duration);
    void Tick(float deltaTime);

private:
    struct Ring {
        Ref<LineRenderer> line;
        float elapsed = -1;  // seconds, -1 while unused
        float duration = 0, radius = 0, width = 0;
    };
    void Draw(Ring& ring) const;

    std::vector<Ring> rings;
    size_t next = 0;
    Color color;
};

}  // namespace Vorlane::Match::Runtime
