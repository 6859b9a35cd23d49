#pragma once
// Shared queries about the pitch: what blocks something that slides, where there is room for it, and which piece a
// moving ball reaches first.

#include <array>

#include "engine/Physics.h"
#include "match/AiBoard.h"

namespace Vorlane::Match::Runtime {

class PionView;

/// A position on the ground, as the planner and the powers' geometry use it.
inline AiPoint OnPlane(Vec3 place) {
    return {place.x, place.z};
}
/// Half the longer side, seen from above.
float FlatRadius(const Bounds& bounds);
float FlatRadius(const Collider* shape);  // 0 for none

PionView* PionOn(const Collider& shape);  // the piece that the collider belongs to, or null

/// What blocks the way of a moving sphere, in no order. `mover` itself and the ground under it don't.
///
///     for (const CastHit& hit : SphereObstacles(*shape, from, radius, to - from)) …
class SphereObstacles {
public:
    SphereObstacles(const Collider& mover, Vec3 from, float radius, Vec3 way);
    const CastHit* begin() const { return hits.data(); }
    const CastHit* end() const { return hits.data() + count; }
    bool Empty() const { return count == 0; }

private:
    std::array<CastHit, 32> hits;
    int count = 0;
};

/// Whether `mover` has room within that radius of `spot`. Call Physics::SyncTransforms after moving something.
bool IsFreeSpot(const Collider& mover, Vec3 spot, float radius);

/// Finds the piece whose reach the ball enters first within one physics step; of two at once, the lower id.
class FirstReached {
public:
    FirstReached(Vec3 from, Vec3 to) : from(from), to(to) {}
    /// The piece's own movement in this step counts too.
    void Consider(PionView& pion, float reach);

    PionView* Pion() const { return pion; }  // null when nobody is reached
    Vec3 Point() const;                      // where the ball is then

private:
    Vec3 from, to;
    PionView* pion = nullptr;
    float share = 0;
};

}  // namespace Vorlane::Match::Runtime
