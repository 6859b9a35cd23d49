/*
 * Computes where powers place or push pieces and what shape their rocks and roots take. Everything
 * follows from the arguments and the power table, with no stored state, so equal input gives equal
 * output; even ties and missing directions are settled by piece ids or a seed. For a prison,
 * FindFreeOutside starts from the spot that PushOutside gives and searches around the ring. For a
 * stone field, Centres places the walls and PushOutside moves a point clear of one of them.
 */
#include "match/PowerGeometry.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>

#include "base/Math.h"

namespace Vorlane::Match {

// For a radius of 0.6 and a reach of 2.89 the ring's radius is 1.734, and InnerRadius then gives
// 1.284.
float RockPrisonGeometry::OuterRadius(float pionRadius) {
    return std::max(pionRadius, 0.05f) * DiameterMultiplier();
}

float RockPrisonGeometry::InnerRadius(float prisonRadius) {
    return prisonRadius * (1 - RockDepth / DiameterMultiplier());
}

AiPoint RockPrisonGeometry::PushOutside(AiPoint position, AiPoint centre, float prisonRadius, float pieceRadius,
                                        int pieceId) {
    const float need = prisonRadius + std::max(pieceRadius, 0.0f) + Clearance;
    const AiPoint away = position - centre;
    const float distance = away.Length();
    if (distance >= need) return position;
    // Keeps the piece's direction from the centre and only stretches the distance, so it leaves by
    // the shortest way.
    if (distance >= 0.0001f) return centre + away * (need / distance);
    // There is no direction to keep at the centre, so the id picks one: 137.508 degrees for piece
    // 1, 275.016 for piece 2, 52.524 for piece 3. The unsigned cast keeps the angle from being
    // negative for a negative id.
    const double angle = std::fmod(double(uint32_t(pieceId)) * 137.508, 360.0) * std::numbers::pi / 180;
    return centre + AiPoint{float(std::cos(angle)), float(std::sin(angle))} * need;
}

namespace {

/// Pieces that are still inside the ring will be pushed out, too, so they don't block a spot.
std::vector<AiPiece> Blockers(const AiPiece& piece, AiPoint centre, float prisonRadius,
                              std::span<const AiPiece> obstacles) {
    std::vector<AiPiece> blockers;
    for (const AiPiece& other : obstacles) {
        // The slack of 0.001 still counts a piece that was pushed to exactly the required
        // distance, which rounding may leave slightly short.
        const float clear = other.radius + prisonRadius + RockPrisonGeometry::Clearance - 0.001f;
        if (other.id != piece.id && (other.position - centre).Length() >= clear) blockers.push_back(other);
    }
    return blockers;
}

}  // namespace

std::optional<AiPoint> RockPrisonGeometry::FindFreeOutside(const AiPiece& piece, AiPoint centre, float prisonRadius,
                                                           std::span<const AiPiece> obstacles, float minX, float maxX,
                                                           float minZ, float maxZ,
                                                           const std::function<bool(AiPoint)>& onPitch) {
    const std::vector<AiPiece> blockers = Blockers(piece, centre, prisonRadius, obstacles);
    auto free = [&](AiPoint spot) {
        return spot.x >= minX + piece.radius && spot.x <= maxX - piece.radius && spot.z >= minZ + piece.radius &&
               spot.z <= maxZ - piece.radius && std::ranges::none_of(blockers, [&](const AiPiece& other) {
                   return (spot - other.position).Length() < piece.radius + other.radius + Clearance;
               });
    };
    // The straight way out becomes step 0 of the search, so it is tried first.
    const AiPoint out = PushOutside(piece.position, centre, prisonRadius, piece.radius, piece.id) - centre;
    const float firstAngle = std::atan2(out.z, out.x);
    std::optional<AiPoint> nearest;
    float nearestDistance = std::numeric_limits<float>::infinity();
    // Tries 72 directions, 5 degrees apart, on four rings. With a piece radius of 0.6 and a prison
    // radius of 1.734 the rings lie at 2.414, 3.014, 3.614 and 4.214.
    for (int ring = 0; ring < 4; ++ring) {
        const float radius = piece.radius + prisonRadius + Clearance + std::max(piece.radius, 0.1f) * float(ring);
        for (int step = 0; step < 72; ++step) {
            const float angle = firstAngle + float(step) * Pi / 36;
            const AiPoint spot = centre + AiPoint{std::cos(angle), std::sin(angle)} * radius;
            const float distance = (spot - piece.position).Length();
            // The cheap distance test comes first, so obstacles and onPitch are checked only for a
            // spot that would be an improvement. On equal distances the earlier spot stays.
            if (!(distance < nearestDistance) || !free(spot) || (onPitch && !onPitch(spot))) continue;
            nearest = spot;
            nearestDistance = distance;
        }
    }
    return nearest;
}

const AiPiece* RockPrisonGeometry::NearestOpponent(std::span<const AiPiece> pieces, const AiPiece& caster) {
    constexpr float Same = 0.0001f;
    const AiPiece* nearest = nullptr;
    float nearestDistance = 0;
    for (const AiPiece& piece : pieces) {
        if (piece.slot == caster.slot) continue;
        const float distance = (piece.position - caster.position).Length();
        // Distances within Same count as a tie, which the lower id wins, so tiny rounding
        // differences don't pick the target.
        const bool wins = !nearest || distance < nearestDistance - Same ||
                          (std::abs(distance - nearestDistance) <= Same && piece.id < nearest->id);
        if (!wins) continue;
        nearest = &piece;
        nearestDistance = distance;
    }
    return nearest;
}

// Half sizes of at least three diameters keep both ranges in Centres the right way round: at the
// limit, x runs from 0.45 to 1.4 diameters and z from about 1.38 to 1.57.
bool StoneFieldGeometry::Valid(const PowerCommand& c) {
    auto within = [](float v, float least, float most) { return v >= least && v <= most; };  // false for NaN
    return c.stoneSeed >= 1 && within(c.stoneHalfX, 3, 50) && within(c.stoneHalfZ, 2, 30) &&
           within(c.stoneDiameter, 0.25f, 4) && c.stoneHalfX >= 3 * c.stoneDiameter &&
           c.stoneHalfZ >= 3 * c.stoneDiameter && std::abs(c.stoneY) < 100;
}

std::vector<AiPoint> StoneFieldGeometry::Centres(const PowerCommand& command, int remaining) {
    if (!Valid(command)) return {};
    // Each opponent turn that has passed shifts the seed by 7919, which moves the walls: with 4
    // turns in all, 4 remaining adds 0 and 3 remaining adds 7919. Unsigned overflow wraps, as the
    // generator needs.
    uint32_t state = uint32_t(command.stoneSeed) + (uint32_t(OpponentTurns()) - uint32_t(remaining)) * 7919u;
    auto between = [&state](float least, float most) {
        state = state * 1664525u + 1013904223u;
        // The upper 24 bits fit a float exactly and give a share from 0 to just below 1.
        return least + float(state >> 8) / 16777216.0f * (most - least);
    };
    const float d = command.stoneDiameter;
    std::vector<AiPoint> centres(ObstacleCount);
    for (int i = 0; i < ObstacleCount; ++i) {
        // Each draw advances the state, so x must be drawn before z; swapping them would move the
        // walls.
        const float x = between(0.45f * d, command.stoneHalfX - 1.6f * d);
        const float z = between(1.3833333f * d, command.stoneHalfZ - 1.4333334f * d);
        // The index picks the quarter: 0 is (-x, -z), 1 is (x, -z), 2 is (-x, z) and 3 is (x, z).
        centres[size_t(i)] = {i % 2 ? x : -x, i / 2 ? z : -z};
    }
    return centres;
}

AiPoint StoneFieldGeometry::PushOutside(AiPoint point, AiPoint centre, float diameter, float radius) {
    const float halfWidth = diameter * WallWidth * 0.5f + radius + 0.03f;
    const float halfLength = diameter * WallLength * 0.5f + radius + 0.03f;
    const AiPoint from = point - centre;
    const float insideX = halfWidth - std::abs(from.x), insideZ = halfLength - std::abs(from.z);
    // Outside on either axis means no contact. The negated test also returns the point unchanged
    // for NaN.
    if (!(insideX > 0 && insideZ > 0)) return point;
    // Leaves by the nearer side. With diameter 1.2 and radius 0.6 the half-width is 0.96, so a
    // point 0.5 to the right of the centre moves to 0.96 and keeps its z.
    if (insideX < insideZ) return {centre.x + (from.x < 0 ? -halfWidth : halfWidth), point.z};
    return {point.x, centre.z + (from.z < 0 ? -halfLength : halfLength)};
}

RootGrowthPoint RootGrowthGeometry::Sample(int root, float along, float growth, float radius, float height, float age) {
    const float a = Clamp01(along), g = Clamp01(growth), r = std::max(radius, 0.05f), h = std::max(height, 0.02f);
    // A growing root follows its final path: the tip at half growth has the same t, 0.5, as the
    // middle of a full-grown root.
    const float t = a * g;
    const float sway = float(std::sin(1.7 * age + root + 3.0 * t));
    const float breath = float(std::sin(1.3 * age + root + 4.0 * t));
    const float knots = float(std::sin(15.0 * t + root));
    // Roots start about a quarter turn apart, with a small fixed offset each, and wind by 1.95
    // radians up to t = 1. The sway grows with growth.
    const double angle =
        root * std::numbers::pi / 2 + 0.13 * std::sin(2.3 * root) + 1.95 * t + 0.025 * double(g) * sway;
    const float reach = r * (1.68f - 0.52f * t + 0.022f * g * breath);
    const float climb = SmoothStep(t / 0.48f);
    const float arch = 0.035f * r * float(std::sin(std::numbers::pi * t));
    // Thickness is 0 before growth starts and tapers to a quarter at the tip, apart from the
    // knots. It uses a instead of t, so a half-grown root has a thin tip, too.
    return {reach * float(std::cos(angle)), arch + 0.015f * r + climb * (0.085f * r + 1.24f * h),
            reach * float(std::sin(angle)), 0.1f * r * g * (1 - 0.75f * a) * (0.92f + 0.08f * knots)};
}

}  // namespace Vorlane::Match
