#include "match_scene/PowerTargets.h"

#include <algorithm>
#include <cmath>

#include "match/PowerGeometry.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BambooThrow.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

namespace {

/// Two pieces within `same` (squared) are equally near: the lower id wins.
template <class Fits>
PionView* Nearest(const ArenaSetup* arena, const PionView* caster, float same, Fits fits) {
    PionView* nearest = nullptr;
    float nearestWay = 0;
    if (!arena || !caster) return nullptr;
    for (PionView& piece : Living(arena->pions)) {
        if (&piece == caster || !piece.Object().Active() || !fits(piece)) continue;
        const Vec3 apart = Flat(piece.Object().Position() - caster->Object().Position());
        const float way = glm::dot(apart, apart);
        const bool wins = !nearest || way < nearestWay - same ||
                          (std::abs(way - nearestWay) <= same && piece.pionId < nearest->pionId);
        if (!wins) continue;
        nearest = &piece;
        nearestWay = way;
    }
    return nearest;
}

std::vector<AiPiece> Obstacles(const ArenaSetup& arena, const PionView& prisoner) {
    std::vector<AiPiece> obstacles;
    for (const PionView& piece : Living(arena.pions)) {
        if (&piece == &prisoner || !piece.Object().Active()) continue;
        const Vec3 place = piece.Object().Position();
        obstacles.push_back({.id = piece.pionId,
                             .slot = piece.ownerSlot,
                             .position = {place.x, place.z},
                             .radius = FlatRadius(piece.Bounds())});
    }
    std::ranges::sort(obstacles, {}, &AiPiece::id);
    return obstacles;
}

/// Whether a piece of that size would stand clear of everything that is built.
bool ClearOfWalls(Vec3 spot, float radius) {
    return std::ranges::none_of(Physics::OverlapSphere(spot, radius), [&](const Collider* other) {
        const bool ground = other->WorldBounds().Max().y < spot.y;
        return !ground && (!other->Body() || other->Body()->Kinematic()) && !PionOn(*other);
    });
}

}  // namespace

float PowerTargets::DefendedSide(const ArenaSetup* arena, int slot) {
    if (!arena) return 0;
    for (const GoalTrigger& goal : Living(arena->goals)) {
        const float x = goal.Object().Position().x;
        if (x != 0 && goal.scoringSlot != slot) return x > 0 ? 1 : -1;
    }
    return 0;
}

float PowerTargets::DefendedThird(const ArenaSetup& arena, int slot) {
    return arena.BallKickoffPosition().x + DefendedSide(&arena, slot) * arena.pitchHalfLength / 3;
}

PionView* PowerTargets::NearestAlly(const ArenaSetup* arena, const PionView* caster) {
    return Nearest(arena, caster, 0, [=](const PionView& piece) { return piece.ownerSlot == caster->ownerSlot; });
}

PionView* PowerTargets::NearestOpponent(const ArenaSetup* arena, const PionView* caster) {
    return Nearest(arena, caster, 0.0001f, [=](const PionView& piece) { return piece.ownerSlot != caster->ownerSlot; });
}

std::vector<int> PowerTargets::OpponentsInOwnHalf(const ArenaSetup* arena, int slot) {
    std::vector<int> found;
    const float side = DefendedSide(arena, slot);
    if (side == 0) return found;
    for (const PionView& piece : Living(arena->pions))
        if (piece.ownerSlot != slot && piece.Object().Position().x * side > 0) found.push_back(piece.pionId);
    return found;
}

std::vector<PionView*> PowerTargets::Targets(const ArenaSetup* arena, const PionView* caster) {
    std::vector<PionView*> targets;
    if (!arena || !caster) return targets;
    switch (caster->Power()) {
        case PowerId::RockPrison:
            if (PionView* nearest = NearestOpponent(arena, caster)) targets = {nearest};
            break;
        case PowerId::BambooBurst: return BambooThrow::Targets(arena, caster);
        case PowerId::Roots:
            for (int id : OpponentsInOwnHalf(arena, caster->ownerSlot)) targets.push_back(arena->FindPion(id));
            break;
        default: break;
    }
    return targets;
}

bool PowerTargets::HasTargets(const ArenaSetup* arena, const PionView* caster) {
    return !Targets(arena, caster).empty();
}

PowerCommand PowerTargets::PrisonCommand(const ArenaSetup* arena, const PionView* caster, int turn) {
    const PionView* prisoner = NearestOpponent(arena, caster);
    if (!prisoner) return {};
    const Vec3 centre = prisoner->Object().Position();
    const float ring = RockPrisonGeometry::OuterRadius(FlatRadius(prisoner->Bounds()));
    PowerCommand command{.turnIndex = turn,
                         .playerSlot = caster->ownerSlot,
                         .pionId = caster->pionId,
                         .power = PowerId::RockPrison,
                         .affected = {prisoner->pionId},
                         .freezeTenths = PionPower::For(PowerId::RockPrison).freezeTenths,
                         .prisonX = centre.x,
                         .prisonY = centre.y - prisoner->VisualHalfHeight(),
                         .prisonZ = centre.z,
                         .prisonRadius = ring};

    float minX = -arena->pitchHalfLength, maxX = arena->pitchHalfLength;
    for (const GoalTrigger& goal : Living(arena->goals)) {
        minX = std::min(minX, goal.Object().Position().x);
        maxX = std::max(maxX, goal.Object().Position().x);
    }
    const float middleZ = arena->BallKickoffPosition().z;
    std::vector<AiPiece> obstacles = Obstacles(*arena, *prisoner);
    for (AiPiece& piece : obstacles) {
        const AiPoint away = piece.position - AiPoint{centre.x, centre.z};
        if (away.Length() >= ring + piece.radius + RockPrisonGeometry::Clearance) continue;
        const auto onPitch = [&](AiPoint at) { return ClearOfWalls({at.x, centre.y, at.z}, piece.radius); };
        const auto spot = RockPrisonGeometry::FindFreeOutside(piece, {centre.x, centre.z}, ring, obstacles, minX, maxX,
                                                              middleZ - arena->pitchHalfWidth,
                                                              middleZ + arena->pitchHalfWidth, onPitch);
        if (!spot) return {};
        piece.position = *spot;  // the next pieces keep clear of it
        command.displaced.push_back({piece.id, spot->x, arena->FindPion(piece.id)->Object().Position().y, spot->z});
    }
    return command;
}

}  // namespace Vorlane::Match::Runtime
