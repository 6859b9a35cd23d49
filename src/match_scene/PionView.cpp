// A piece's card and body. Contacts are in PionViewContacts.cpp, the looks in PionViewLook.cpp.

#include "match_scene/PionView.h"

#include <algorithm>

#include "engine/Time.h"
#include "match/MatchConfig.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Sliding.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/looks/FeedbackTuning.h"

namespace Vorlane::Match::Runtime {

// The shape must be fetched before BuildLook, which fits it to the visual. A piece without a body
// still gets its look.
void PionView::OnCreated() {
    body = Get<RigidBody>();
    shape = Get<Collider>();
    BuildLook();
    if (!body) return;
    body->SetMass(EffectiveMass());
    // OnFixedStep does the braking, so damping by the engine would come on top and make RunAt
    // wrong.
    body->SetDamping(0, 0);
    body->contactOrder = pionId;
}

// ---- The card

void PionView::ApplyLineup(const LineupSlot& slot) {
    playerId = slot.playerId;
    playerName = slot.displayName;
    role = slot.role;
    ratings = slot.ratings;
    cardLevel = slot.level;
    cardId = slot.cardId;
    cardArt = MatchCards::Art(cardId);
    // Cleared first, because FindFace sets it again only if a drawn face is needed; an old number
    // would keep that face taken for other pieces. FindFace also reads the player, card and level
    // set above.
    portrait = -1;
    if (!cardArt) FindFace();
    if (cardArt && cardArt->texture) cardArt->texture->Prepare();
    power = slot.power;
    if (body) body->SetMass(EffectiveMass());
    RefreshFace();
}

PionRatings PionView::EffectiveRatings() const {
    return runner ? ratings.WithFactor(runner->State().RatingFactor(ownerSlot, pionId)) : ratings;
}

float PionView::ShotSpeedMultiplier() const {
    return EffectiveRatings().ShotSpeedMultiplier();
}

// `power` is a factor on the full speed here and hides the member of that name, which is the
// card's PowerId.
float PionView::ShotSpeed(float power) const {
    const float fullSpeed = runner ? runner->Config().maxShotSpeed : MatchPace::StandardShotSpeed;
    return MatchPace::Speed(power * fullSpeed * ShotSpeedMultiplier());
}

// Uses the same deceleration and stop speed as OnFixedStep, so the forecast fits the real slide.
// Change both together.
float PionView::RunAt(float speed) const {
    return Sliding::Distance(speed, EffectiveDeceleration(), MatchPace::Speed(stopSpeed));
}

float PionView::EffectiveDeceleration() const {
    return MatchPace::Braking(baseDeceleration * EffectiveRatings().DecelerationMultiplier());
}

float PionView::EffectiveMass() const {
    return baseMass * EffectiveRatings().MassMultiplier();
}

float PionView::AimSpreadDegrees() const {
    return EffectiveRatings().AimSpreadDegrees();
}

float PionView::BallStrikeMultiplier() const {
    return EffectiveRatings().BallStrikeMultiplier();
}

// With a visual radius of 0.5, aroundDisc is 2 and the result is 1, unless the halo is larger. It
// can't fall below 0.35.
float PionView::PassReceptionRadius() const {
    const float aroundDisc = std::max(0.7f, 4 * visualRadius);
    return 0.5f * std::max(FeedbackTuning::Current().haloRadius, aroundDisc);
}

// ---- The body

void PionView::Bind(MatchRunner* owner) {
    runner = owner;
}

Bounds PionView::Bounds() const {
    return shape ? shape->WorldBounds() : Vorlane::Bounds{Object().Position(), Vec3(0)};
}

bool PionView::IsMoving(float threshold) const {
    return body && Length(body->Velocity()) > threshold;
}

bool PionView::Imprisoned() const {
    return runner && runner->State().HasRockPrison() && runner->State().rockPrison.Touches(pionId);
}

// Clearing the ball flag makes a foul possible again: MeetPion reports one if the shooter meets an
// opponent before the ball. The velocity is added to what the piece already has.
void PionView::Launch(Vec3 velocity) {
    hasTouchedBallThisTurn = false;
    isShooter = true;
    StopBounce();
    if (body) body->AddVelocity(velocity);
    // Shots are taken after the late frames of the pieces, and must still be seen in the same frame.
    if (auto* motion = Get<SmoothMotion>()) motion->ShowLaunch();
    OnLateFrame();
}

void PionView::Travel(Vec3 position, float seconds, float height, float wait) {
    // Must be read before Place, which moves the object and may end a running slide.
    const Vec3 before = SmoothMotion::VisiblePosition(Object());  // it may still be sliding
    Place(position);
    if (auto* motion = Get<SmoothMotion>()) motion->AnimateFrom(before, seconds, height, wait);
}

void PionView::Place(Vec3 position) {
    // If the position doesn't change, as with many shot results, a slide that is still running goes on.
    if (auto* motion = Get<SmoothMotion>(); motion && position != Object().Position()) motion->FinishAnimation();
    if (body) {
        Sliding::Stop(*body);
        body->Teleport(position);
    }
    // Set here too, so that a piece without a body also moves.
    Object().SetPosition(position);
    SettleLook();
}

// From here until the next Launch, contacts cost the piece no recoil share and can't be fouls.
void PionView::ResetTurnFlags() {
    hasTouchedBallThisTurn = isShooter = false;
}

void PionView::OnFixedStep() {
    // Contact callbacks come after physics has changed the velocities, so StrikesFirst and
    // ShapeByStability rely on this copy. It is taken before braking, and is zero without a body.
    velocityBeforeContact = body ? body->Velocity() : Vec3(0);
    if (!body) return;
    body->SetMass(EffectiveMass());  // a lasting power may have begun or ended
    // Comes after the mass update, so that a resting piece also has its current mass when it is
    // hit.
    if (body->Velocity() == Vec3(0)) return;
    Sliding::Brake(*body, EffectiveDeceleration(), MatchPace::Speed(stopSpeed), Time::FixedStep);
}

}  // namespace Vorlane::Match::Runtime
