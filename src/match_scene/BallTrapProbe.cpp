/*
 * Probes 24 flat directions, 15 degrees apart, and calls the ball enclosed only if each one meets
 * an obstacle; a single clear direction ends the search.
 */
#include "match_scene/BallTrapProbe.h"

#include <cmath>

#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

bool BallTrapProbe::IsEnclosed(const Collider* ball) {
    constexpr int Directions = 24;
    if (!ball || !ball->ActiveAndEnabled()) return false;
    Physics::SyncTransforms();
    const Bounds bounds = ball->WorldBounds();
    const float radius = FlatRadius(bounds);
    if (radius <= 0.001f) return false;
    for (int i = 0; i < Directions; ++i) {
        const float angle = 2 * Pi * float(i) / Directions;
        // One diameter ahead: a ball of radius 0.3 looks 0.6 units far.
        const Vec3 way = Vec3(std::cos(angle), 0, std::sin(angle)) * (2 * radius);
        if (SphereObstacles(*ball, bounds.centre, 0.9f * radius, way).Empty()) return false;
    }
    return true;
}

}  // namespace Vorlane::Match::Runtime
