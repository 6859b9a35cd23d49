// The ball held still until the shot is over: received by a team-mate, or stopped by a power.

#include <cmath>

#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/PowerTargets.h"
#include "match_scene/Sliding.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/powers/RockSphereEffect.h"

namespace Vorlane::Match::Runtime {

/// Asks ShotWatch whether something stops the ball within the next physics step.
void BallView::LookAhead() {
    const Vec3 velocity = body->Velocity();
    // The dot product is the speed squared, so a ball at speed 0.01 or less counts as standing
    // still and asks nothing.
    if (!runner || !shape || glm::dot(velocity, velocity) <= 0.0001f) return;
    const Vec3 from = Object().Position();
    HoldIfStopped(runner->Shot().BallRolls(from, from + velocity * Time::FixedStep));
}

bool BallView::HoldIfStopped(const BallOutcome& outcome) {
    if (outcome.kind == BallOutcome::RollsOn) return false;
    if (outcome.kind == BallOutcome::Received) {
        passReceived = true;
        passReceptionPoint = outcome.place;
        passReceiverId = outcome.receiver->pionId;
    } else {
        if (rockSphere) {
            // Active is asked before Clear, so only a sphere that is still running gets marked as
            // broken.
            if (rockSphere->Active()) rockSphere->broken = true;
            rockSphere->Clear();
        }
        stoppedByPower = true;
    }
    HoldAt(outcome.place);
    return true;
}

// The sweep starts at the ball's present centre; from and to give only its direction and length.
// The target itself never blocks, but a collider without a pion does. The slightly smaller sphere,
// 0.9 of the radius, lets the ball graze its neighbours.
bool BallView::ClearPath(Vec3 from, Vec3 to, const PionView& target) const {
    if (Distance(from, to) < 0.001f) return true;
    for (const CastHit& hit : SphereObstacles(*shape, shape->WorldBounds().centre, 0.9f * Radius(), to - from))
        if (PionOn(*hit.collider) != &target) return false;
    return true;
}

void BallView::HoldAt(Vec3 point) {
    if (body) {
        // Speed is taken away first, then the body becomes kinematic so that physics cannot push
        // the ball off the point.
        Sliding::Stop(*body);
        body->SetKinematic(true);
    }
    MoveTo(point);
}

void BallView::Release() {
    // A ball that was not held here keeps its body as it is, even if something else made it
    // kinematic.
    if (!passReceived && !stoppedByPower) return;
    passReceived = stoppedByPower = false;
    passReceiverId = -1;
    // In a frozen arena the flags are cleared, but the body stays kinematic.
    const bool frozen = runner && runner->arena && runner->arena->IsFrozen();
    if (body && !frozen) body->SetKinematic(false);
}

// Needs passReceived and passReceiverId, so it has to run before Release clears them. If no spot
// around the receiver is free, the ball stays where it is.
void BallView::PreparePassContinuation() {
    constexpr float Gap = 0.035f, BorderGap = 0.03f, Room = 1.02f;
    const ArenaSetup* arena = runner ? runner->arena.Get() : nullptr;
    const PionView* receiver = arena && passReceived ? arena->FindPion(passReceiverId) : nullptr;
    if (!receiver || !shape) return;
    Physics::SyncTransforms();

    const Bounds bounds = receiver->Bounds();
    const float side = PowerTargets::DefendedSide(arena, receiver->ownerSlot);
    const float attack = side != 0 ? -side : receiver->ownerSlot == 0 ? 1.0f : -1.0f;
    // The sign turns the whole circle towards the attacked goal. With radii 0.2 and 0.5 the
    // distance is 0.735: 0 degrees puts the ball 0.735 ahead, 90 degrees level with the receiver.
    const float distance = (Radius() + FlatRadius(bounds) + Gap) * attack;
    // Straight towards the goal first, then ever further round the receiver.
    for (float degrees : {0, 30, -30, 60, -60, 90, -90, 120, -120, 150, -150, 180}) {
        const float angle = degrees * DegToRad;
        const Vec3 spot{bounds.centre.x + distance * std::cos(angle), Object().Position().y,
                        bounds.centre.z - distance * std::sin(angle)};
        if (!arena->Inside(spot, Radius() + BorderGap) || !IsFreeSpot(*shape, spot, Radius() * Room)) continue;
        // Read before MoveTo, because the animation has to start from the old place.
        const Vec3 before = Object().Position();
        passReceptionPoint = spot;
        MoveTo(spot);
        return RollAround(*receiver, before);
    }
}

void BallView::RollAround(const PionView& receiver, Vec3 from) {
    constexpr float Seconds = 0.35f;
    if (auto* motion = Get<SmoothMotion>()) motion->AnimateAround(receiver.Object().Position(), from, Seconds);
}

}  // namespace Vorlane::Match::Runtime
