/*
 * Works out whom a power would hit from where the pieces stand now, and builds the complete
 * command for a rock prison. For the prison, the active pieces are flattened to circles on the
 * plane, the geometry code searches among those, and ids lead back to the pieces. The goals tell
 * which side a slot defends, and so which opponents are in its half. Nothing is stored or moved
 * here, so an answer holds just for the moment of the call.
 */
#include "match_scene/PowerTargets.h"

#include <algorithm>
#include <utility>

#include "match/PowerGeometry.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BambooThrow.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

namespace {

AiPiece Flattened(const PionView& piece) {
    return {.id = piece.pionId,
            .slot = piece.ownerSlot,
            .position = OnPlane(piece.Object().Position()),
            .radius = FlatRadius(piece.Bounds())};
}

std::vector<AiPiece> ActivePieces(const ArenaSetup& arena) {
    std::vector<AiPiece> pieces;
    for (const PionView& piece : Living(arena.pions))
        if (piece.Object().Active()) pieces.push_back(Flattened(piece));
    // Sorted by id, so that the result doesn't depend on the arena's order. PrisonCommand moves
    // pieces aside in this order, and each place it finds narrows the choice for the next piece.
    std::ranges::sort(pieces, {}, &AiPiece::id);
    return pieces;
}

/// Whether a piece of that size would touch neither walls nor rocks.
bool ClearOfWalls(Vec3 spot, float radius) {
    return std::ranges::none_of(Physics::OverlapSphere(spot, radius), [&](const Collider* other) {
        // A collider whose top lies below the spot's centre counts as ground: with the centre at
        // 0.5, a floor with its top at 0 doesn't block. Bodies that physics moves and pieces don't
        // block either; the search gets the pieces as circles.
        const bool ground = other->WorldBounds().Max().y < spot.y;
        return !ground && (!other->Body() || other->Body()->Kinematic()) && !PionOn(*other);
    });
}

}  // namespace

float PowerTargets::DefendedSide(const ArenaSetup* arena, int slot) {
    if (!arena) return 0;
    for (const GoalTrigger& goal : Living(arena->goals)) {
        const float x = goal.Object().Position().x;
        // scoringSlot is the side that scores in this goal, so the other side defends it. A goal
        // at x 0 has no sign to tell a side.
        if (x != 0 && goal.scoringSlot != slot) return x > 0 ? 1 : -1;
    }
    return 0;
}

float PowerTargets::DefendedThird(const ArenaSetup& arena, int slot) {
    // With the kickoff at x 0, a half length of 9 and side 1, this is 3, so the third reaches from
    // 3 to 9. Without a goal the side is 0 and the result is the kickoff's x.
    return arena.BallKickoffPosition().x + DefendedSide(&arena, slot) * arena.pitchHalfLength / 3;
}

/// Of two equally near ones, the one with the lower id.
PionView* PowerTargets::NearestAlly(const ArenaSetup* arena, const PionView* caster) {
    if (!arena || !caster) return nullptr;
    PionView* nearest = nullptr;
    std::pair<float, int> best;
    for (PionView& piece : Living(arena->pions)) {
        if (&piece == caster || piece.ownerSlot != caster->ownerSlot || !piece.Object().Active()) continue;
        const Vec3 apart = Flat(piece.Object().Position() - caster->Object().Position());
        // Pairs compare the squared distance first and the id second; skipping equal or larger
        // ones leaves the lower id on a tie.
        const std::pair candidate{glm::dot(apart, apart), piece.pionId};
        if (nearest && candidate >= best) continue;
        nearest = &piece;
        best = candidate;
    }
    return nearest;
}

PionView* PowerTargets::NearestOpponent(const ArenaSetup* arena, const PionView* caster) {
    if (!arena || !caster) return nullptr;
    const std::vector<AiPiece> pieces = ActivePieces(*arena);
    const AiPiece* nearest = RockPrisonGeometry::NearestOpponent(pieces, Flattened(*caster));
    return nearest ? arena->FindPion(nearest->id) : nullptr;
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
    // A prisoner also proves that arena and caster aren't null, which the rest relies on.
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
    std::vector<AiPiece> obstacles = ActivePieces(*arena);
    // The prisoner stays inside the ring, so it is neither moved nor in the way of the others.
    std::erase_if(obstacles, [&](const AiPiece& piece) { return piece.id == prisoner->pionId; });
    for (AiPiece& piece : obstacles) {
        const AiPoint away = piece.position - OnPlane(centre);
        // With a ring of 2 and a radius of 0.5, a piece stays where it is from a distance of 2.5
        // plus the clearance on.
        if (away.Length() >= ring + piece.radius + RockPrisonGeometry::Clearance) continue;
        const auto onPitch = [&](AiPoint at) { return ClearOfWalls({at.x, centre.y, at.z}, piece.radius); };
        const auto spot = RockPrisonGeometry::FindFreeOutside(piece, OnPlane(centre), ring, obstacles, minX, maxX,
                                                              middleZ - arena->pitchHalfWidth,
                                                              middleZ + arena->pitchHalfWidth, onPitch);
        // One piece without a place calls off the whole prison, as a command without a power;
        // places already found are dropped with it.
        if (!spot) return {};
        piece.position = *spot;  // the next pieces keep clear of it
        command.displaced.push_back({piece.id, spot->x, arena->FindPion(piece.id)->Object().Position().y, spot->z});
    }
    return command;
}

}  // namespace Vorlane::Match::Runtime
