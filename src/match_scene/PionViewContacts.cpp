// What a piece does when it touches something. At that point, the physics engine has already set the velocities after
// the contact.

#include <algorithm>

#include "match_scene/BallView.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/looks/FeedbackTuning.h"

namespace Vorlane::Match::Runtime {

void PionView::OnContact(const Contact& contact) {
    const bool withBall = contact.other->Object().GetInParents<BallView>() != nullptr;
    ReportContact(contact, withBall);
    if (!body || body->Kinematic()) return;
    if (withBall) hasTouchedBallThisTurn = true;  // also by a shooter that stops dead on it
    constexpr float Crawling = 0.1f;
    if (Length(body->Velocity()) < Crawling) return;
    if (withBall) {
        if (isShooter) body->SetVelocity(body->Velocity() * ballRecoilFactor);
    } else if (PionView* other = PionOn(*contact.other)) {
        MeetPion(*other);
    }
}

void PionView::ReportContact(const Contact& contact, bool withBall) {
    constexpr float Faintest = 0.02f;
    const float speed = Length(contact.relativeVelocity);
    const float strength = FeedbackTuning::Strength(speed, FeedbackTuning::Current().pionReferenceSpeed);
    if (strength <= Faintest || contact.points.empty()) return;
    const auto [point, normal] = contact.points[0];
    BounceFromImpact(normal, strength);
    if (!runner) return;
    runner->Shot().ReportImpact({.point = point, .strength = strength, .pion = this, .involvesBall = withBall});
    runner->Shot().RecordImpact(pionId, point, normal, strength, withBall, false);
}

void PionView::MeetPion(PionView& other) {
    if (isShooter) body->SetVelocity(body->Velocity() * pionRecoilFactor);
    ShapeByStability(other);
    const bool opponentBeforeBall = isShooter && other.ownerSlot != ownerSlot && !hasTouchedBallThisTurn;
    if (opponentBeforeBall && runner) runner->Shot().ReportFoul(ownerSlot);
}

/// Both pieces get the contact callback. Only the faster one handles it; at equal speed, the one with the lower id.
bool PionView::StrikesFirst(const PionView& other) const {
    constexpr float Slowest = 0.01f;
    const float own = Length(velocityBeforeContact), theirs = Length(other.velocityBeforeContact);
    if (own < Slowest) return false;
    return Approximately(own, theirs) ? pionId < other.pionId : own > theirs;
}

/// A firm striker pushes on through a lighter piece; a light one bounces off a firmer.
void PionView::ShapeByStability(PionView& other) {
    if (!other.body || !StrikesFirst(other)) return;
    const float difference = float(EffectiveRatings().stability - other.EffectiveRatings().stability);
    const float edge = std::clamp(difference / std::max(stabilitySpread, 1.0f), -1.0f, 1.0f);
    if (std::abs(edge) < 0.02f) return;

    const Vec3 own = body->Velocity(), theirs = other.body->Velocity();
    if (edge > 0) {
        const float share = edge * softTransfer;
        other.body->SetVelocity(Lerp(theirs, velocityBeforeContact, share));
        body->SetVelocity(Lerp(own, velocityBeforeContact, share * 0.5f));
    } else {
        const float share = -edge * hardRebound;
        const Vec3 way = Normalize(velocityBeforeContact);
        const float onwards = std::max(glm::dot(way, own), 0.0f);  // 0 if physics has already made it bounce back
        body->SetVelocity(own - (1 + share) * onwards * way);
        other.body->SetVelocity(Lerp(theirs, Vec3(0), share * 0.5f));
    }
}

}  // namespace Vorlane::Match::Runtime
