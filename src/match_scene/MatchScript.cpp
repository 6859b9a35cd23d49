/*
 * Lets a script play and inspect a running match. Every public call looks up the MatchRunner again
 * and keeps nothing between calls, so each has to cope with a missing match. A turn passes through
 * WaitingForTheFinger, which decides whether a shot is possible now, then Shooter, which picks the
 * piece, then Shoot and Flick, which turn a direction on the pitch into a drag in pixels.
 * Performing that drag is left to the caller, whereas Put, OfferGoal, GivePower and FillEssences
 * change the match directly.
 */
#include "match_scene/MatchScript.h"

#include <array>
#include <utility>
#include <vector>

#include "base/Json.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallDissolve.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

std::optional<MatchScript::Drag> MatchScript::Flick(int pionId, float directionX, float directionZ, float power) {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    const LocalTouchShotSource* hand = runner ? runner->localSource.Get() : nullptr;
    const PionView* pion = runner ? runner->Piece(pionId) : nullptr;
    // Height is dropped, so the shot stays level. A zero direction has no heading and gives no
    // drag.
    const Vec3 direction = Normalize(Vec3{directionX, 0, directionZ});
    if (!hand || !hand->aimCamera || !pion || direction == Vec3(0)) return {};
    const Vec3 from = pion->Object().Position();
    // A shot goes against the pull, so the finger ends on the far side of the piece: with
    // direction (1, 0, 0) and a pull of 2, a piece at x = 5 gives an end at x = 3.
    Vec3 to = from - direction * hand->PullFor(*pion, direction, power);
    to.y = hand->groundHeight;
    return Drag{Vec2(hand->aimCamera->WorldToScreen(from)), Vec2(hand->aimCamera->WorldToScreen(to))};
}

bool MatchScript::Put(int pionId, float x, float z) {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    ArenaSetup* arena = runner ? runner->arena.Get() : nullptr;
    PionView* pion = arena ? arena->FindPion(pionId) : nullptr;
    // Pieces come first; a negative id stands for the ball only if no piece has it. Both keep
    // their height, because the caller gives just x and z.
    if (pion)
        pion->Place({x, pion->Object().Position().y, z});
    else if (arena && arena->Ball() && pionId < 0)
        arena->Ball()->Place({x, arena->Ball()->Object().Position().y, z});
    else
        return false;
    return true;
}

void MatchScript::FillEssences() {
    auto* runner = Scenes::FindFirst<MatchRunner>();
    // Restores from empty data rather than topping up what is there; only the turn index is taken
    // from the running match.
    if (runner) runner->Powers().Restore({}, {}, {}, runner->State().turnIndex, false, -1);
}

bool MatchScript::UsePower(int pionId) {
    auto* runner = Scenes::FindFirst<MatchRunner>();
    // Does nothing without a runner, so the pointer needs its check only in the next line.
    FillEssences();
    return runner && runner->Powers().Use(pionId);
}

bool MatchScript::GivePower(int pionId, PowerId power) {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    PionView* pion = runner ? runner->Piece(pionId) : nullptr;
    const LineupSlot* player = pion ? runner->Context().GetLineup(pion->ownerSlot).Find(pionId) : nullptr;
    if (!player) return false;
    // Edits a copy: the lineup in the match's context isn't written to here, and the card's other
    // values reach the piece unchanged.
    LineupSlot card = *player;
    card.power = power;
    pion->ApplyLineup(card);
    return true;
}

namespace {

/// The piece whose line to `point` is closest to that direction.
const PionView* Shooter(const MatchRunner& runner, Vec3 point, Vec3 direction) {
    const int slot = runner.State().activeSlot;
    const PionView* best = nullptr;
    // Below -1, the lowest dot product of two unit vectors, so even a piece on the wrong side of
    // the point can be chosen. On a tie the earlier piece stays.
    float bestWay = -2;
    for (const PionView& pion : Living(runner.arena->pions)) {
        if (!pion.Object().Active() || pion.ownerSlot != slot) continue;
        if (!runner.Simulation().MayShoot(pion.pionId)) continue;
        const float way = glm::dot(Normalize(point - pion.Object().Position()), direction);
        if (way <= bestWay) continue;
        best = &pion;
        bestWay = way;
    }
    return best;
}

/// Towards the goal that the side attacks in this half.
Vec3 Forwards(const MatchRunner& runner, int slot) {
    // Just a unit step along x: a goal at x = -9 gives (-1, 0, 0). Callers scale it or use its
    // sign to mirror positions.
    return {runner.arena->GoalOf(slot)->Object().Position().x < 0 ? -1 : 1, 0, 0};
}

/// Null while no finger may shoot.
const MatchRunner* WaitingForTheFinger() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    // Callers use the arena and the ball of the returned runner without checking them again, so
    // these tests must stay.
    if (!runner || !runner->arena || !runner->arena->Ball() || !runner->MyTurnToAim()) return nullptr;
    if (LoadingCurtain::IsVisible()) return nullptr;                          // it may still be up after a reconnect
    if (!Matches::Lead().MayAct(runner->State().activeSlot)) return nullptr;  // the server must confirm the turn
    return BallDissolve::InProgress() ? nullptr : runner;                     // shots wait for the ball
}

// Takes a null piece and then gives no turn, so callers may pass on what Shooter found. The turn
// and shot numbers are read together with the drag and belong to the same moment.
std::optional<MatchScript::Turn> Shoot(const MatchRunner& runner, const PionView* pion, Vec3 way) {
    const auto drag = pion ? MatchScript::Flick(pion->pionId, way.x, way.z, 0.8f) : std::nullopt;
    if (!drag) return {};
    return MatchScript::Turn{runner.State().turnIndex, runner.Simulation().ShotIndex(), pion->pionId, *drag};
}

}  // namespace

std::optional<MatchScript::Turn> MatchScript::PlayersTurn() {
    const MatchRunner* runner = WaitingForTheFinger();
    if (!runner) return {};
    const Vec3 ball = runner->arena->Ball()->Object().Position();
    const PionView* pion = Shooter(*runner, ball, Forwards(*runner, runner->State().activeSlot));
    // Straight at the ball's centre. Shooter has already preferred the piece for which that line
    // points best towards the goal.
    return Shoot(*runner, pion, pion ? ball - pion->Object().Position() : Vec3(0));
}

std::optional<MatchScript::Turn> MatchScript::BeginnersTurn(float aimError) {
    const MatchRunner* runner = WaitingForTheFinger();
    if (!runner) return {};
    const int slot = runner->State().activeSlot;
    const Vec3 ball = runner->arena->Ball()->Object().Position();
    // The middle of the goal line, as Forwards has no z.
    const Vec3 goal = Forwards(*runner, slot) * Pitch::HalfLength;
    const Vec3 toGoal = Normalize(Vec3{goal.x - ball.x, 0, goal.z - ball.z});
    const PionView* pion = Shooter(*runner, ball, toGoal);
    if (!pion) return {};
    const Vec3 toBall = ball - pion->Object().Position();
    // Aim for where the piece must touch the ball to send it to the goal. From the wrong side of the ball, aim at the
    // ball itself.
    const float apart = FlatRadius(pion->Bounds()) + runner->arena->Ball()->Radius();
    // More than 0.5 means that the ball lies within 60 degrees of the goal's direction, seen from
    // the piece.
    const bool behind = glm::dot(Normalize(toBall), toGoal) > 0.5f;
    // With the goal along +x, a piece at (-3, 0, 1), the ball at the origin and `apart` 1, toBall
    // is (3, 0, -1) and the aim becomes (2, 0, -1): the spot one contact distance behind the ball.
    // The error is added last, so it turns the finished aim.
    return Shoot(*runner, pion, TurnAboutY(behind ? toBall - toGoal * apart : toBall, aimError));
}

void MatchScript::OfferGoal(int slot) {
    auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner || !runner->arena || !runner->arena->Ball() || BallDissolve::InProgress()) return;
    const MatchState& state = runner->State();
    if (state.phase != MatchPhase::Aiming || state.activeSlot != slot) return;
    // At 1-0 the leading side still gets its chance, at 2-0 no longer. The index 1 - slot needs a
    // slot of 0 or 1.
    if (state.scores[size_t(slot)] > state.scores[size_t(1 - slot)] + 1) return;
    ArenaSetup& arena = *runner->arena;
    const Vec3 forwards = Forwards(*runner, slot);
    // Chosen before anything moves, since placing pieces or the ball would change the directions
    // it compares.
    const PionView* shooter = Shooter(*runner, arena.Ball()->Object().Position(), forwards);
    if (!shooter) return;

    // Either 1 or -1, so the same layout serves both goals. If HalfLength were 10, the ball would
    // go to x = 8.4 and the shooter to 6.8 when attacking towards +x, both at z = 0.
    const float towards = forwards.x;
    const float ballX = towards * (Pitch::HalfLength - 1.6f);
    const float beside = Pitch::HalfWidth - 1.2f;
    int moved = 0;
    for (PionView& pion : Living(arena.pions)) {
        if (!pion.Object().Active()) continue;
        const Vec3 here = pion.Object().Position();
        // The shooter must be told apart first, or it could be cleared away with the others. Those
        // are pieces of both sides near the middle line, from 4 units behind the ball's new place
        // up to the goal.
        if (&pion == shooter) {
            pion.Place({ballX - towards * 1.6f, here.y, 0});
        } else if (std::abs(here.z) < 2 && here.x * towards > std::abs(ballX) - 4) {
            // Fills both edges in pairs, so that no two cleared pieces share a place: the first
            // goes to x = 2 at -beside, the second to x = 2 at +beside, the third to x = 3.2 at
            // -beside, each x times `towards`.
            pion.Place({towards * (2 + 1.2f * float(moved / 2)), here.y, moved % 2 ? beside : -beside});
            ++moved;
        }
    }
    arena.Ball()->Place({ballX, arena.Ball()->Object().Position().y, 0});
}

std::optional<int> MatchScript::PieceWithPower() {
    const MatchRunner* runner = WaitingForTheFinger();
    if (!runner) return {};
    for (const PionView& pion : Living(runner->arena->pions)) {
        // This power is left out because tapping the card isn't enough for it: an ally has to be
        // chosen too.
        const bool choosesAlly = pion.Power() == PowerId::ForestSanctuary;
        if (!choosesAlly && pion.Object().Active() && runner->Powers().StatusOf(pion) == PowerStatus::Ready)
            return pion.pionId;
    }
    return {};
}

int MatchScript::PlayersSlot() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    return runner ? runner->Context().localSlot : 0;
}

int MatchScript::TurnOf(int slot) {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    // Looks only at the phase and the active slot, not at who controls the side, so it answers for
    // the opponent as well.
    const bool aims = runner && runner->State().phase == MatchPhase::Aiming && runner->State().activeSlot == slot;
    return aims && !BallDissolve::InProgress() ? runner->State().turnIndex : -1;
}

int MatchScript::Winner() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner) return -1;
    const auto& scores = runner->State().scores;
    // Compares the scores as they stand, even in the middle of a match; IsOver tells whether they
    // are final. No match gives -1 too, like a draw.
    return scores[0] == scores[1] ? -1 : scores[0] > scores[1] ? 0 : 1;
}

bool MatchScript::IsOver() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    return runner && runner->State().phase == MatchPhase::Finished;
}

std::string MatchScript::FindImpossibleState() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner || !runner->arena) return "there is no match";
    constexpr float GoalDepth = 1.5f;  // pieces may slide into the net
    const float length = Pitch::HalfLength + GoalDepth, width = Pitch::HalfWidth;
    // The test for finite numbers is needed because comparisons with NaN are false, which would
    // let such a position pass as inside.
    const auto outside = [&](const SceneObject& object) {
        const Vec3 place = object.Position();
        return !IsFinite(place) || std::abs(place.x) > length || std::abs(place.z) > width;
    };
    for (const PionView& pion : Living(runner->arena->pions))
        if (outside(pion.Object())) return "a piece left the pitch: " + DescribeMatch();
    // A missing ball is reported like one that has left.
    const BallView* ball = runner->arena->Ball();
    if (!ball || outside(ball->Object())) return "the ball left the pitch: " + DescribeMatch();
    return "";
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
    // Filled by position, so the order must match the fields of PieceReport.
    return {id, slot, place.x, place.y, place.z, piece.IsMoving(0)};
}

}  // namespace

std::string MatchScript::DescribeMatch() {
    // Indexed by the phase's number: the names must keep the order of MatchPhase, and a new phase
    // needs its entry here.
    constexpr const char* Phases[] = {"Idle", "Countdown", "Aiming",   "Resolving",
                                      "Goal", "Resetting", "Finished", "HalfTime"};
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
    // Without an arena the list of pieces stays empty, but scores and clocks are still reported.
    if (const ArenaSetup* arena = runner->arena) {
        if (arena->Ball()) report.pieces.push_back(Report(*arena->Ball(), -1, -1));
        for (const PionView& pion : Living(arena->pions))
            if (pion.Object().Active()) report.pieces.push_back(Report(pion, pion.pionId, pion.ownerSlot));
    }
    return ToJson(report);
}

}  // namespace Vorlane::Match::Runtime
