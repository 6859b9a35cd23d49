// Kick-off places, formations, the bench, and bringing back pieces that left the pitch.

#include "match_scene/ArenaSetup.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "engine/World.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

// Remembers two kick-off places for each piece, by its id: `authored`, from which a side's order
// and width are read, and `current`, to which pieces are sent. OnCreated collects the pieces, ball
// and goals and fills that map, on which the rest relies. ApplyFormation just rewrites `current`;
// a reset then moves the pieces. Strays and pieces in a goal go through one search for a free
// spot, which tries widening rings around the wanted place.
static constexpr float SecondsHome = 0.5f;  // duration of slides to a new place

void ArenaSetup::OnCreated() {
    if (pions.empty())
        for (PionView* piece : Object().GetAllInChildren<PionView>(Include::Inactive)) pions.push_back(piece);
    if (!ball) ball = Object().GetInChildren<BallView>(Include::Inactive);
    if (goals.empty())
        for (GoalTrigger* goal : Scenes::FindAll<GoalTrigger>(Include::Inactive)) goals.push_back(goal);
    BuildSpawnMap();
}

PionView* ArenaSetup::FindPion(int pionId) const {
    for (PionView& piece : Living(pions))
        if (piece.pionId == pionId) return &piece;
    return nullptr;
}

GoalTrigger* ArenaSetup::GoalOf(int scoringSlot) const {
    const auto goal = std::ranges::find_if(goals, [&](GoalTrigger* g) { return g && g->scoringSlot == scoringSlot; });
    return goal == goals.end() ? nullptr : goal->Get();
}

bool ArenaSetup::Inside(Vec3 spot, float marginX, float marginZ) const {
    // x is measured from 0, z from the ball's kick-off place. Height isn't looked at.
    return std::abs(spot.x) <= pitchHalfLength - marginX &&
           std::abs(spot.z - BallKickoffPosition().z) <= pitchHalfWidth - marginZ;
}

Vec3 ArenaSetup::FreeSpotNear(const Collider& shape, Vec3 wanted) const {
    return NearestFreeSpot(shape, wanted, [this](Vec3 spot) { return !IsLost(spot); });
}

Vec3 ArenaSetup::FreeSpotOnPitch(const Collider& shape, Vec3 wanted, const SpotTest& allowed) const {
    constexpr float OffTheLine = 0.05f;
    // Half length 10 and radius 0.5 give 9.45. `wanted` is pulled back to that, and the test below
    // refuses ring spots beyond it, since the search alone would accept 9.5.
    const float farthest = pitchHalfLength - FlatRadius(&shape) - OffTheLine;
    wanted.x = std::clamp(wanted.x, -farthest, farthest);
    return NearestFreeSpot(shape, wanted, [&](Vec3 spot) {
        return std::abs(spot.x) <= farthest && !IsLost(spot) && (!allowed || allowed(spot));
    });
}

Vec3 ArenaSetup::NearestFreeSpot(const Collider& shape, Vec3 wanted, const SpotTest& allowed) const {
    // Callers may have just moved pieces, and the overlap tests must see them at their new places.
    Physics::SyncTransforms();
    const float radius = FlatRadius(&shape), gap = std::max(0.5f * radius, 0.1f);
    // `wanted` itself needn't pass Inside, so it may lie in a goal; the ring spots below must be
    // on the pitch.
    if (allowed(wanted) && IsFreeSpot(shape, wanted, radius)) return wanted;
    // The way to the origin plus the pitch's half diagonal: from (3, 0, 4) with half sizes 12 and
    // 5 that is 5 + 13 = 18, enough to reach the far corners of a pitch centred there.
    const float farthest = Length(Flat(wanted)) + Length(Vec2(pitchHalfLength, pitchHalfWidth));
    for (float away = gap; away < farthest; away += gap) {
        // Neighbours on a ring are about one radius apart: 37 directions at distance 3 with radius
        // 0.5, but at least 24 on small rings.
        const int directions = std::max(24, int(2 * Pi * away / radius));
        for (int i = 0; i < directions; ++i) {
            const float angle = 2 * Pi * float(i) / float(directions);
            const Vec3 spot = wanted + Vec3(std::cos(angle), 0, std::sin(angle)) * away;
            if (Inside(spot, radius) && allowed(spot) && IsFreeSpot(shape, spot, radius)) return spot;
        }
    }
    return shape.Object().Position();
}

// ---- Kick-off places

template <class Visit>
void ArenaSetup::ForEachMarker(Visit visit) const {
    size_t next[2] = {0, 0};
    for (PionView& piece : Living(pions)) {
        const auto& markers = piece.ownerSlot == 0 ? spawnPointsSlot0 : spawnPointsSlot1;
        // Counted per side, so the sides may be mixed in `pions`. Surplus pieces share the last
        // marker: with three markers, a side's fifth piece gets index 2.
        const size_t index = next[piece.ownerSlot == 0 ? 0 : 1]++;
        visit(piece, markers.empty() ? nullptr : markers[std::min(index, markers.size() - 1)].Get());
    }
}

void ArenaSetup::BuildSpawnMap() {
    ForEachMarker([this](const PionView& piece, const SceneObject* marker) {
        const Vec3 place = (marker ? *marker : piece.Object()).Position();
        // Both places start equal, so a rebuild drops an applied formation. Benched pieces aren't
        // visited and keep their entries.
        spawnByPionId[piece.pionId] = {place, place};
    });
    ballSpawnPosition = ballSpawnPoint ? ballSpawnPoint->Position() : ball ? ball->Object().Position() : Vec3(0);
}

const ArenaSetup::Kickoff& ArenaSetup::KickoffOf(const PionView& piece) const {
    // Throws for a piece that has no entry from BuildSpawnMap.
    return spawnByPionId.at(piece.pionId);
}

void ArenaSetup::SyncSpawnPointsToCurrentPositions() {
    ForEachMarker([](const PionView& piece, SceneObject* marker) {
        if (marker) marker->SetPosition(piece.Object().Position());
    });
    if (ballSpawnPoint && ball) ballSpawnPoint->SetPosition(ball->Object().Position());
    BuildSpawnMap();
    LogInfo("[ArenaSetup] Points de départ alignés sur la disposition actuelle.");
}

// ---- Lining up

std::vector<PionView*> ArenaSetup::OrderedTeam(int slot) const {
    std::vector<PionView*> team;
    float sumX = 0;
    for (PionView& piece : Living(pions))
        if (piece.ownerSlot == slot) {
            team.push_back(&piece);
            sumX += KickoffOf(piece).authored.x;
        }
    // The sign of the sum tells the side's half, so the order survives SwapSides: -9, -5, -2 and,
    // mirrored, 9, 5, 2 both start with the 9.
    const float outwards = sumX < 0 ? 1.0f : -1.0f;
    auto deeper = [&](const PionView* a, const PionView* b) {
        const Vec3 placeA = KickoffOf(*a).authored, placeB = KickoffOf(*b).authored;
        if (std::abs(placeA.x - placeB.x) > 0.01f) return placeA.x * outwards < placeB.x * outwards;
        return placeA.z < placeB.z;
    };
    // Gives the insertion sort a fixed start: benching and returning change the order of `pions`,
    // and near ties would otherwise follow it.
    std::ranges::sort(team, {}, &PionView::pionId);
    // Insertion sort: `deeper` has a tolerance, so it isn't the strict ordering that std::sort requires.
    for (size_t i = 1; i < team.size(); ++i)
        for (size_t j = i; j > 0 && deeper(team[j], team[j - 1]); --j) std::swap(team[j], team[j - 1]);
    return team;
}

std::vector<PionView*> ArenaSetup::SetTeamSize(int perSide) {
    std::vector<PionView*> out;
    if (perSide < 1) return out;
    // Everyone returns first, also those taken off by Bench, so that the choice is made from the
    // full side.
    for (PionView& piece : Living(benched)) {
        piece.Object().SetActive(true);
        if (std::ranges::find(pions, Ref<PionView>(piece)) == pions.end()) pions.push_back(piece);
    }
    benched.clear();
    for (int slot : {0, 1}) {
        const std::vector<PionView*> team = OrderedTeam(slot);
        // The keeper is at index 0, so the cut takes the most advanced: of five with `perSide` 3,
        // indices 3 and 4.
        for (size_t i = size_t(perSide); i < team.size(); ++i) {
            Bench(*team[i]);
            out.push_back(team[i]);
        }
    }
    return out;
}

void ArenaSetup::Bench(PionView& piece) {
    // Shortens `pions`, so don't call it while looping over that list; SetTeamSize loops over its
    // own copy.
    std::erase(pions, Ref<PionView>(piece));
    piece.Object().SetActive(false);
    benched.push_back(piece);
}

/// Half the width that the side's markers cover. If they stand in one row: `lineSpread` of the pitch's half width.
float ArenaSetup::AuthoredHalfWidth(const std::vector<PionView*>& team) const {
    const float centreZ = KickoffOf(*team.front()).authored.z;
    float widest = 0;
    for (const PionView* piece : team) widest = std::max(widest, std::abs(KickoffOf(*piece).authored.z - centreZ));
    return widest > 0.5f ? widest : pitchHalfWidth * lineSpread;
}

void ArenaSetup::ApplyFormation(int slot, const Formation& formation) {
    constexpr float SpareDepth = 0.06f;   // share of the keeper's distance, for pieces beyond the formation's lines
    constexpr float BesideKeeper = 0.8f;  // units from the middle, to stop balls that pass the keeper
    const std::vector<PionView*> team = OrderedTeam(slot);
    if (team.empty()) return;
    const Vec3 keeper = KickoffOf(*team.front()).current;
    const float halfWidth = std::min(AuthoredHalfWidth(team) * formation.WidthScale(), pitchHalfWidth * 0.88f);
    size_t next = 1;
    auto setLine = [&](int count, float depth) {
        for (int i = 0; i < count && next < team.size(); ++i, ++next) {
            const float across = count < 2 ? 0 : 2 * float(i) / float(count - 1) - 1;
            const bool guards = formation.GuardsGoal(int(next));
            Vec3& place = spawnByPionId[team[next]->pionId].current;
            // Depth is a share of the keeper's x, whose sign fits either end: at 0.6, -10 gives -6
            // and 10 gives 6.
            place = {keeper.x * depth, place.y,
                     keeper.z + (guards ? std::copysign(BesideKeeper, across) : across * halfWidth)};
        }
    };
    setLine(formation.defenders, formation.DefenceScale());
    setLine(formation.attackers, formation.AttackScale());
    // `next` goes on from line to line, so this takes whoever is left, perhaps nobody.
    setLine(int(team.size() - next), SpareDepth);
}

void ArenaSetup::SwapSides() {
    // Goes over the map rather than `pions`, so that benched pieces return on the new side too.
    for (auto& [id, kickoff] : spawnByPionId) {
        kickoff.authored.x = -kickoff.authored.x;
        kickoff.current.x = -kickoff.current.x;
    }
    for (GoalTrigger& goal : Living(goals)) goal.scoringSlot = goal.scoringSlot == 0 ? 1 : 0;
    const bool still = UiExperiencePreferences::ReducedMotion();
    constexpr float Announced = 0.3f, Crossing = 1.1f;  // seconds: a pause for the half-time message, then the way
    // With reduced motion the way takes no time, though the pause remains. The ball is put back
    // without waiting.
    SendHome(still ? 0 : Crossing, Announced);
    ResetBall();
}

// ---- Putting back

void ArenaSetup::ResetTeam(int slot) {
    for (PionView& piece : Living(pions))
        if (piece.ownerSlot == slot) piece.Place(KickoffOf(piece).current);
}

void ArenaSetup::ResetAll() {
    SendHome(SecondsHome, 0);
    ResetBall();
}

void ArenaSetup::SendHome(float seconds, float wait) {
    for (PionView& piece : Living(pions)) {
        piece.Travel(KickoffOf(piece).current, seconds, 0, wait);
        piece.ResetTurnFlags();
    }
}

void ArenaSetup::ResetBall() {
    if (ball) ball->Place(BallKickoffPosition());
}

/// Whether it fell off the pitch or was pushed through a border. Standing in a goal is allowed.
bool ArenaSetup::IsLost(Vec3 place) const {
    // Inside ignores height, so a piece that fell within the borders must be caught here.
    if (place.y < outOfBoundsY) return true;
    return !Inside(place, 0) && std::ranges::none_of(Living(goals), [&](const GoalTrigger& goal) {
        return goal.Touches({place, Vec3(0)});
    });
}

void ArenaSetup::ReturnStrayPiecesInside() {
    // Another piece may stand there by now, and physics would throw overlapping bodies apart.
    auto freeSpot = [this](const Component& stray, Vec3 home) {
        const auto* shape = stray.Get<Collider>();
        return shape ? FreeSpotNear(*shape, home) : home;
    };
    // Placed one by one, so that a later search can take the earlier strays' new spots into
    // account.
    for (PionView& piece : Living(pions))
        if (IsLost(piece.Object().Position())) piece.Place(freeSpot(piece, KickoffOf(piece).current));
    if (ball && IsLost(ball->Object().Position())) ball->Place(freeSpot(*ball, BallKickoffPosition()));
}

/// Only pieces whose centre is in a goal are moved, so a keeper on the line stays there.
int ArenaSetup::EvictPionsFromGoals(float share) {
    int moved = 0;
    for (PionView& piece : Living(pions)) {
        const auto* shape = piece.Get<Collider>();
        if (!shape || piece.Imprisoned()) continue;
        const Vec3 here = piece.Object().Position();
        const auto goal = std::ranges::find_if(goals, [&](GoalTrigger* g) { return g && g->Touches({here, Vec3(0)}); });
        if (goal == goals.end()) continue;
        // Keepers go to their kick-off place, others are shifted by the goal's offset from where
        // they are. Either spot may be taken, so FreeSpotNear has the last word.
        const Vec3 outside = piece.role == PlayerRole::Gardien
                                 ? KickoffOf(piece).current
                                 : here + (*goal)->EvictionOffset(shape->WorldBounds(), share);
        piece.Travel(FreeSpotNear(*shape, outside), SecondsHome);
        ++moved;
    }
    return moved;
}

}  // namespace Vorlane::Match::Runtime
