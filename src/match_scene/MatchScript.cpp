#include "match_scene/MatchScript.h"

#include <array>
#include <vector>

#include "base/Json.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

std::optional<MatchScript::Drag> MatchScript::Flick(int pionId, float directionX, float directionZ, float power) {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    const LocalTouchShotSource* hand = runner ? runner->localSource.Get() : nullptr;
    const PionView* pion = runner && runner->arena ? runner->arena->FindPion(pionId) : nullptr;
    const Vec3 direction = Normalize(Vec3{directionX, 0, directionZ});
    if (!hand || !hand->aimCamera || !pion || direction == Vec3(0)) return {};
    const Vec3 from = pion->Object().Position();
    Vec3 to = from - direction * hand->PullFor(*pion, power);
    to.y = hand->groundHeight;
    return Drag{Vec2(hand->aimCamera->WorldToScreen(from)), Vec2(hand->aimCamera->WorldToScreen(to))};
}

namespace {

struct PieceReport {
    int id = 0, slot = -1;  // the ball is -1 on both
    float x = 0, y = 0, z = 0;
    bool moving = false;
    VORLANE_RECORD(id, slot, x, y, z, moving)
};

struct MatchReport {
    std::string phase;
    std::array<int, 2> scores{};
    int turn = 0, shot = 0, activeSlot = 0;
    float matchTime = 0, turnTime = 0;  // seconds left
    std::vector<PieceReport> pieces;
    VORLANE_RECORD(phase, scores, turn, shot, activeSlot, matchTime, turnTime, pieces)
};

template <class Piece>
PieceReport Report(const Piece& piece, int id, int slot) {
    const Vec3 place = piece.Object().Position();
    return {id, slot, place.x, place.y, place.z, piece.IsMoving(0)};
}

}  // namespace

std::string MatchScript::DescribeMatch() {
    constexpr const char* Phases[] = {"Idle", "Countdown", "Aiming", "Resolving", "Goal", "Resetting", "Finished"};
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner) return "null";
    const MatchState& state = runner->State();
    MatchReport report{.phase = Phases[int(state.phase)],
                       .scores = state.scores,
                       .turn = state.turnIndex,
                       .shot = runner->Simulation().ShotIndex(),
                       .activeSlot = state.activeSlot,
                       .matchTime = state.matchTimeRemaining,
                       .turnTime = state.turnTimeRemaining};
    if (const ArenaSetup* arena = runner->arena) {
        if (arena->Ball()) report.pieces.push_back(Report(*arena->Ball(), -1, -1));
        for (const PionView* pion : arena->pions)
            if (pion && pion->Object().Active()) report.pieces.push_back(Report(*pion, pion->pionId, pion->ownerSlot));
    }
    return ToJson(report);
}

}  // namespace Vorlane::Match::Runtime
