/*
 * Answers questions about space and contact without changing the scene. The two sphere queries ask
 * the physics world, then drop the mover's own body and surfaces that are mostly above or below,
 * judged by the vertical part of a unit vector. FirstReached instead does flat geometry: it is
 * offered candidates one by one and keeps the earliest, so its result is final once the last has
 * been considered.
 */
#include "match_scene/PitchQueries.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "match/Passes.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

float FlatRadius(const Bounds& bounds) {
    return std::max(bounds.extents.x, bounds.extents.z);
}

float FlatRadius(const Collider* shape) {
    return shape ? FlatRadius(shape->WorldBounds()) : 0;
}

PionView* PionOn(const Collider& shape) {
    return shape.Object().GetInParents<PionView>();
}

/// Whether `part` is `whole`, or belongs to the same body.
static bool MovesWith(const Collider& part, const Collider& whole) {
    // Two colliders without a body both give null; the first test keeps such a pair from counting
    // as one body.
    return &part == &whole || (whole.Body() && part.Body() == whole.Body());
}

SphereObstacles::SphereObstacles(const Collider& mover, Vec3 from, float radius, Vec3 way) {
    constexpr float Floor = 0.5f;  // surfaces that face up or down more than this don't block
    count = Physics::SphereCastAll(from, radius, Normalize(way), Length(way), hits);
    // The hits to keep move to the front and `count` shrinks to them, so iterating never meets the
    // rest. The array's 32 places are filled before this filter.
    const auto last = std::remove_if(hits.begin(), hits.begin() + count, [&](const CastHit& hit) {
        return MovesWith(*hit.collider, mover) || std::abs(hit.normal.y) > Floor;
    });
    count = int(last - hits.begin());
}

bool IsFreeSpot(const Collider& mover, Vec3 spot, float radius) {
    constexpr float Underfoot = 0.7f;
    return std::ranges::none_of(Physics::OverlapSphere(spot, radius), [&](const Collider* other) {
        if (MovesWith(*other, mover)) return false;
        const Vec3 away = spot - other->ClosestPoint(spot);
        // A centre on or inside the collider has no direction to normalize and counts as blocked.
        // Otherwise {0.3, 0.4, 0} has a vertical share of 0.8 and is ignored, while {0.4, 0.3, 0}
        // has 0.6 and blocks.
        return Length(away) < 0.001f || std::abs(Normalize(away).y) <= Underfoot;
    });
}

void FirstReached::Consider(PionView& candidate, float reach) {
    const RigidBody* body = candidate.Body();
    const Vec3 moved = body && !body->Kinematic() ? body->Velocity() * Time::FixedStep : Vec3(0);
    // Taking the piece's movement off the ball's end lets the piece be treated as standing still:
    // if the ball goes from x 0 to 1 and the piece moves 0.2 along, the test runs from 0 to 0.8.
    const Vec3 centre = candidate.Object().Position(), end = to - moved;
    float entry = 0;
    if (!PassReception::TryEnter(from.x, from.z, end.x, end.z, centre.x, centre.z, reach, entry)) return;
    // The tie-break by id makes the result independent of the order in which pieces are offered.
    if (pion && (entry > share || (entry == share && candidate.pionId > pion->pionId))) return;
    pion = &candidate;
    share = entry;
}

Vec3 FirstReached::Point() const {
    // The share is a part of the step's time, so it also holds on the ball's real path, without
    // the piece's movement taken off. With nobody reached it is 0, which gives the start.
    return Lerp(from, to, share);
}

}  // namespace Vorlane::Match::Runtime
