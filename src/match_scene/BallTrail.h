#pragma once
#include <memory>

#include "base/Color.h"
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

struct FeedbackTuning;

/// The ball's streak: longer and wider the faster it flies, in the colours of a chain of passes.
class BallTrail {
public:
    void Build(SceneObject& owner, std::shared_ptr<Material> material, const FeedbackTuning& tuning);
    void Follow(float speed, float maxSpeed, const FeedbackTuning& tuning);
    /// `width` takes effect with the next Follow.
    void SetStyle(Color color, float width);
    void Clear();

private:
    Ref<TrailRenderer> trail;
    Color styleColor{0, 0, 0, 0};
    float styleWidth = 1;
};

}  // namespace Vorlane::Match::Runtime
