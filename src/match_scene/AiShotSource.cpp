/*
 * Chooses and releases the computer's shots. OnTurnStarted arms it and sets a thinking time, which
 * TryTakeShot counts down each time it is asked. When the time is up, BuildBoard condenses the
 * scene into an AiBoard and the planner looks for a shot on it. A power may be armed first, which
 * leads to a second plan on the changed pitch; without a plan the turn is passed.
 */
#include "match_scene/AiShotSource.h"

#include <algorithm>
#include <limits>

#include "base/Random.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchPlan.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

void AiShotSource::OnCreated() {
    if (!arena) arena = Scenes::FindFirst<ArenaSetup>(Include::Inactive);
    if (!runner) runner = Scenes::FindFirst<MatchRunner>(Include::Inactive);
    // Indexes Styles in SetWeights, so the range must match the number of entries there.
    playStyle = Random::Shared().Range(0, 3);
}

void AiShotSource::SetStrength(const ComputerStrength& strength) {
    skill = strength.skill;
    aimNoiseDegrees = strength.aimNoiseDegrees;
    minPower = strength.minPower;
    maxPower = strength.maxPower;
}

void AiShotSource::Bind(MatchRunner* owner, ArenaSetup* board) {
    runner = owner;
    arena = board;
}

// ---- A turn

void AiShotSource::OnTurnStarted(int turnIndex) {
    currentTurnIndex = turnIndex;
    // Must run once per turn of this side, as it counts turns and not frames.
    WatchBall();
    // With the default delay of 0.9 s this gives 0.72 to 1.035 s.
    thinkingRemaining = thinkingDelay * Random::Shared().Range(0.8f, 1.15f);
    armed = true;
    consideredPower = false;
}

/// A ball at the border offers no good shot, and both sides would avoid it forever. The longer it lies there, the
/// higher a poor shot is rated.
float AiShotSource::StrikeBonus() const {
    constexpr float PerTurn = 150;  // after the first
    // One turn without movement adds nothing, two add 150, three add 300.
    return PerTurn * float(std::max(0, turnsWithoutBall - 1));
}

void AiShotSource::WatchBall() {
    constexpr float SmallestMove = 0.6f;
    const Vec3 ball = arena && arena->Ball() ? arena->Ball()->Object().Position() : Vec3(0);
    const bool moved = Distance(ball, lastBall) > SmallestMove;
    turnsWithoutBall = moved ? 0 : turnsWithoutBall + 1;
    // The old position is kept while the ball barely moves, so small shifts add up: two of 0.4 in
    // the same direction count as a move at the second.
    if (moved) lastBall = ball;
}

void AiShotSource::ExtendThinking(float seconds) {
    if (armed && seconds > 0) thinkingRemaining += seconds;
}

// Time only passes while this side may really aim, so a frozen match also pauses the thinking.
// Each call takes off a whole frame's time, so it must be called no more than once a frame.
bool AiShotSource::ReadyToShoot() {
    if (!armed || !arena || !arena->Ball() || !runner) return false;
    const MatchState& state = runner->State();
    if (state.activeSlot != playerSlot || state.phase != MatchPhase::Aiming || state.Frozen()) return false;
    thinkingRemaining -= Time::Delta();
    return thinkingRemaining <= 0;
}

bool AiShotSource::TryTakeShot(ShotCommand& command) {
    command = {};
    if (!ReadyToShoot()) return false;
    const auto plan = TacticalShotPlanner::TryPlan(BuildBoard());
    if (!plan) {
        // Disarmed before passing: should passing start a new turn at once, its arming must not be
        // undone here.
        armed = false;
        runner->Simulation().PassTurn(playerSlot);
        return false;
    }
    // The power has changed the pitch: plan again on the next frame.
    if (!std::exchange(consideredPower, true) && TryArmPower(*plan)) return false;

    // The shot turns by up to this angle to either side; a negative setting counts as no noise.
    // The power stays as planned.
    const float noise = std::max(aimNoiseDegrees, 0.0f);
    const Vec3 direction = TurnAboutY({plan->direction.x, 0, plan->direction.z}, Random::Shared().Range(-noise, noise));
    command = {.turnIndex = currentTurnIndex,
               .playerSlot = playerSlot,
               .pionId = plan->pionId,
               .dirX = direction.x,
               .dirZ = direction.z,
               .power = plan->power};
    armed = false;
    return true;
}

// ---- The pitch as the planner sees it

template <class Act>
void AiShotSource::ForEachPion(Act act) const {
    // Inactive pieces are left out everywhere: on the board, for powers and as targets.
    for (const PionView& pion : Living(arena->pions))
        if (pion.Object().Active()) act(pion);
}

// Uses the arena, its ball and the runner unchecked. ReadyToShoot makes sure of them for
// TryTakeShot; other callers must do so themselves.
AiBoard AiShotSource::BuildBoard() const {
    AiBoard board;
    board.slot = playerSlot;
    board.skill = skill;
    board.pitchHalfWidth = arena->pitchHalfWidth;
    board.minPower = std::clamp(minPower, 0.05f, 1.0f);
    // The lower limit is fixed first, so the range can't be reversed: a minimum of 0.4 with a
    // maximum of 0.3 gives 0.4 for both.
    board.maxPower = std::clamp(maxPower, board.minPower, 1.0f);
    // Planning again after a power uses the same seed, as the turn is the same.
    board.variationSeed = currentTurnIndex;
    board.variation = 0.8f;
    board.strikeBonus = StrikeBonus();
    SetWeights(board);
    AddGoals(board);
    AddBall(board);
    AddPieces(board);
    runner->Powers().AddObstacles(board);
    return board;
}

void AiShotSource::SetWeights(AiBoard& board) const {
    struct Style {
        float attack, defense, reposition;
    };
    constexpr Style Styles[] = {{1.25f, 1, 1}, {0.9f, 1.35f, 1}, {1, 1, 1.25f}};
    constexpr float Pressed = 1.2f;  // behind it attacks more, ahead it defends more
    const Style& style = Styles[playStyle];
    const int lead = runner->State().GetScore(playerSlot) - runner->State().GetScore(MatchState::Opponent(playerSlot));
    // The first style attacks with 1.25 * 1.2 = 1.5 when behind, and with 1.25 when level or
    // ahead.
    board.attackWeight = style.attack * (lead < 0 ? Pressed : 1);
    board.defenseWeight = style.defense * (lead > 0 ? Pressed : 1);
    board.repositionWeight = style.reposition;
}

void AiShotSource::AddGoals(AiBoard& board) const {
    const float ahead = playerSlot == 0 ? arena->pitchHalfLength : -arena->pitchHalfLength;
    // Fallback for a pitch without goals: slot 0 attacks towards positive x, slot 1 towards
    // negative x. The own goal is its mirror image, which takes the pitch to be centred on x = 0.
    board.goal = targetGoal ? OnPlane(targetGoal->Position()) : AiPoint{ahead, 0};
    board.ownGoal = {-board.goal.x, board.goal.z};
    // Real goals replace the fallback one by one. The goal where this side scores is the target,
    // the other one is its own.
    for (const GoalTrigger& goal : Living(arena->goals))
        (goal.scoringSlot == playerSlot ? board.goal : board.ownGoal) = OnPlane(goal.Line());
    board.goalHalfWidth = board.ownGoalHalfWidth = Pitch::GoalHalfWidth;
}

void AiShotSource::AddBall(AiBoard& board) const {
    const BallView& ball = *arena->Ball();
    board.ball = OnPlane(ball.Object().Position());
    // Without a usable radius the board keeps its default.
    if (ball.Radius() > 0) board.ballRadius = ball.Radius();
    board.ballBraking = ball.EffectiveDeceleration();
    board.ballMass = ball.mass;
    board.ballMaxSpeed = ball.EffectiveMaxSpeed();
}

void AiShotSource::AddPieces(AiBoard& board) const {
    ForEachPion([&](const PionView& pion) {
        board.pieces.push_back({.id = pion.pionId,
                                .slot = pion.ownerSlot,
                                .bound = !MayShoot(pion),
                                .position = OnPlane(pion.Object().Position()),
                                .radius = FlatRadius(pion.Bounds()),
                                .speed = pion.ShotSpeed(1),
                                .braking = pion.EffectiveDeceleration(),
                                .mass = pion.EffectiveMass(),
                                .strike = pion.BallStrikeMultiplier() * runner->Powers().StrikeBoost(pion.pionId)});
    });
}

bool AiShotSource::MayShoot(const PionView& pion) const {
    if (!runner->Simulation().MayShoot(pion.pionId)) return false;
    // If a paid power waits for its caster's shot, only the caster may shoot: another shot could end the turn.
    const int caster = runner->Powers().WaitingCaster();
    // A negative caster means that no power is waiting, so the simulation's answer stands.
    return caster < 0 || caster == pion.pionId;
}

// ---- Powers

bool AiShotSource::TryArmPower(const AiShotPlan& plan) {
    // Tries this side's free pieces in order until one power is really armed. If a use is refused,
    // the next piece gets its chance; the flag skips the rest, as ForEachPion can't stop early.
    auto armOne = [&](auto fits) {
        bool done = false;
        ForEachPion([&](const PionView& pion) {
            if (done || pion.ownerSlot != playerSlot || runner->State().IsBound(pion.pionId)) return;
            const PionPower power = PionPower::For(pion.Power());
            done = power.Exists() && fits(pion, power) && TryArmPowerOf(pion);
        });
        return done;
    };
    // A power that works during the shot is only worth it on the piece that shoots, and only if
    // the plan hits the ball. Other kinds come second and may belong to any free piece.
    const bool withShot = armOne([&](const PionView& pion, const PionPower& power) {
        return power.trigger == PowerTrigger::DuringShot && pion.pionId == plan.pionId && plan.hitsBall;
    });
    return withShot ||
           armOne([](const PionView&, const PionPower& power) { return power.trigger != PowerTrigger::DuringShot; });
}

bool AiShotSource::TryArmPowerOf(const PionView& pion) {
    if (pion.Power() != PowerId::ForestSanctuary) return runner->Powers().Use(pion.pionId);
    const int target = SanctuaryTarget(pion);
    // With no teammate to protect, the power isn't used.
    return target >= 0 && runner->Powers().Use(pion.pionId, target);
}

/// The keeper, or else whoever stands nearest to the ball.
int AiShotSource::SanctuaryTarget(const PionView& caster) const {
    constexpr float KeeperFirst = 100000;
    const Vec3 ball = arena->Ball()->Object().Position();
    float nearest = std::numeric_limits<float>::infinity();
    int target = -1;
    ForEachPion([&](const PionView& pion) {
        if (&pion == &caster || pion.ownerSlot != caster.ownerSlot) return;
        const Vec3 apart = pion.Object().Position() - ball;
        // Distances are squared. A keeper 30 away gets 900 - 100000 = -99100 and beats a teammate
        // 2 away with 4.
        const float distance = glm::dot(apart, apart) - (pion.role == PlayerRole::Gardien ? KeeperFirst : 0);
        if (distance >= nearest) return;
        nearest = distance;
        target = pion.pionId;
    });
    return target;
}

}  // namespace Vorlane::Match::Runtime
