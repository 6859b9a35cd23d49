/*
 * Drives one trail renderer from the ball's speed. Build creates it switched off, and without a
 * material there is no trail and the other calls do nothing. Follow then sets emission, length and
 * width, using the width factor that SetStyle has stored.
 */
#include "match_scene/BallTrail.h"

#include "match_scene/looks/FeedbackTuning.h"

namespace Vorlane::Match::Runtime {

void BallTrail::Build(SceneObject& owner, std::shared_ptr<Material> material, const FeedbackTuning& tuning) {
    if (!material) return;
    auto& made = owner.AddChild("Traînée").Add<TrailRenderer>();
    made.materials = {std::move(material)};
    made.castShadows = made.receiveShadows = false;
    made.emitting = false;
    made.time = 0;
    made.startColor = tuning.trailColor;
    made.endColor = tuning.trailColor.WithAlpha(0);
    trail = made;
}

void BallTrail::Follow(float speed, float maxSpeed, const FeedbackTuning& tuning) {
    if (!trail || maxSpeed <= 0) return;
    const float share = Clamp01(speed / maxSpeed), least = tuning.trailMinSpeedShare;
    trail->emitting = share >= least;
    if (!trail->emitting) return;
    // Strength counts from the least share, not from zero: with a least share of 0.2, a share of
    // 0.6 gives 0.5, which is half the longest time and, at style width 1, half the greatest
    // width.
    const float strength = InverseLerp(least, 1, share);
    trail->time = strength * tuning.trailMaxTime;
    trail->widthScale = styleWidth * strength * tuning.trailMaxWidth;
}

void BallTrail::SetStyle(Color color, float width) {
    if (!trail) return;
    styleWidth = width;
    if (color == styleColor) return;
    styleColor = color;
    trail->startColor = color;
    trail->endColor = color.WithAlpha(0);
}

void BallTrail::Clear() {
    if (!trail) return;
    trail->emitting = false;
    trail->Clear();
}

}  // namespace Vorlane::Match::Runtime
