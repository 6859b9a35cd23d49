#include "match_scene/ShotWatch.h"

#include <algorithm>
#include <utility>

#include "base/Texts.h"
#include "engine/Time.h"
#include "match/Pitch.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/PowerTargets.h"
#include "match_scene/powers/PlantPowerEffect.h"

namespace Vorlane::Match::Runtime {

// ---- A shot begins and ends

void ShotWatch::Shot::Begin(int shooter) {
    Shot fresh;
    fresh.pion = shooter;
    fresh.actions = std::move(actions);
    fresh.rewarded = std::move(rewarded);
    fresh.presented = std::move(presented);
    fresh.actions.clear();
    fresh.rewarded.clear();
    fresh.presented.clear();
    *this = std::move(fresh);
}

void ShotWatch::Begin(const ShotCommand& command) {
    const PowerId carried = match.Powers().CarriedByShot(command.pionId);
    veil.Drop();
    shot.Begin(command.pionId);
    shot.finalRush = command.finalRush;
    shot.boost = match.Powers().StrikeBoost(command.pionId);
    shot.rattanLive = carried == PowerId::RattanWeave;
    shot.ignoresReception = !PassReception::MayBecomePass(command.power, carried, match.State().rattanBonusPion >= 0);
    if (!match.arena) return;
    if (carried == PowerId::FernVeil)
        if (PionView* caster = match.Piece(command.pionId)) veil.Raise(*caster, *match.arena);
    if (match.arena->Ball()) match.arena->Ball()->Release();
    BlockNeighbours(command);
}

/// Team-mates who already have the ball in reach can't receive a pass before it has left their reach.
void ShotWatch::BlockNeighbours(const ShotCommand& command) {
    constexpr float Margin = 0.05f;
    const BallView* ball = match.arena->Ball();
    if (!ball) return;
    for (const PionView& pion : Living(match.arena->pions)) {
        if (pion.ownerSlot != command.playerSlot || pion.pionId == command.pionId) continue;
        const float reach = ball->Radius() + pion.PassReceptionRadius() + Margin;
        if (Length(Flat(pion.Object().Position() - ball->Object().Position())) <= reach)
            shot.releaseGuard.Block(pion.pionId);
    }
}

void ShotWatch::End() {
    veil.Drop();
    if (moabiRoots) moabiRoots->Loosen();  // the other phone may not have them: stones must push the same way on both
    shot.Begin(-1);  // a ball that rolls into a goal while the next player aims is no part of this shot
}

void ShotWatch::EndPowers() {
    veil.Drop();
    shot.rattanLive = false;
}

void ShotWatch::WriteTo(TurnResult& result) const {
    result.actions = shot.actions;
    result.finalRush = shot.finalRush;
    result.foulSlot = shot.foulSlot;
    result.sanctuaryBrokenMask = shot.sanctuaryMask;
    result.rattanReceiver = shot.rattanReceiver;
    result.moabiTriggeredMask = shot.moabiMask;
}

void ShotWatch::WriteTo(TurnFrame& frame) {
    frame.shotIndex = match.Simulation().ShotIndex();
    frame.sanctuaryBrokenMask = shot.sanctuaryMask;
    frame.moabiTriggeredMask = shot.moabiMask;
    if (BallView* ball = match.arena->Ball()) {
        frame.rockSphere = ball->RockSphereActive();
        frame.rockSphereBroken = ball->TakeRockSphereBreak();
    }
}

bool ShotWatch::Watches() const {
    return match.arena && !match.Remote().PlaysShot() && match.State().phase == MatchPhase::Resolving;
}

// ---- The ball

/// A ball behind the goal line is a goal: nobody stops, receives or deflects it any more.
static bool IsIn(Vec3 ball) {
    return Pitch::InGoal(ball.x, ball.z);
}

/// A piece that hits the ball close to the line sends it in within one physics step, after which contacts are reported.
static bool WentInJustNow(const BallView& ball) {
    return !IsIn(ball.Object().Position() - ball.Body()->Velocity() * Time::FixedStep);
}

/// A piece that lay against the ball and is hit by another one pushes the ball without a new contact. It is the one
/// that the ball rolls away from.
static const PionView* PushedBy(const ArenaSetup& arena, Vec3 ball, Vec3 way) {
    const float radius = arena.Ball()->Radius();
    const PionView* pusher = nullptr;
    float nearest = radius;
    for (const PionView& pion : Living(arena.pions)) {
        const Vec3 apart = Flat(ball - pion.Object().Position());
        const float gap = Length(apart) - FlatRadius(pion.Bounds()) - radius;
        if (gap >= nearest || glm::dot(apart, way) <= 0) continue;
        nearest = gap;
        pusher = &pion;
    }
    return pusher;
}

BallOutcome ShotWatch::BallRolls(Vec3 from, Vec3 to) {
    if (!Watches()) return {};
    const BallView& ball = *match.arena->Ball();
    if (const PionView* pusher = shot.touched ? nullptr : PushedBy(*match.arena, from, to - from)) Touch(*pusher);
    Vec3 point(0);
    if (MoabiStops(from, to, point)) return {BallOutcome::Stopped, point};
    PionView* defender = Parrier(from, to, ball.Radius(), point);
    if (defender && !IsIn(point) && ball.ClearPath(from, point, *defender) && Parries(*defender, point)) {
        const Vec3 theirs = defender->Body() ? defender->Body()->Velocity() : Vec3(0);
        NoteContact(*defender, ball.Body()->Velocity() - theirs);
        return {BallOutcome::Stopped, point};
    }
    PionView* receiver = PassReceiver(from, to, ball.Radius(), point);
    if (receiver && !IsIn(point) && ball.ClearPath(from, point, *receiver) && Receives(*receiver))
        return {BallOutcome::Received, point, receiver};
    return {};
}

BallOutcome ShotWatch::BallMeets(PionView& pion, Vec3 velocity, bool rollsOver) {
    if (veil.Caster() == &pion) veil.Drop();
    if (pion.ownerSlot != match.State().activeSlot) shot.rattanLive = false;
    const BallView& ball = *match.arena->Ball();
    const Vec3 here = ball.Object().Position();
    if (IsIn(here)) {
        // A defender who grazes a shot on its way in doesn't take the goal from the shooter.
        const bool scores = pion.ownerSlot == match.State().activeSlot || LastContact() < 0;
        if (scores && !rollsOver && WentInJustNow(ball)) Touch(pion);
        return {};
    }
    if (!ball.Body()->Kinematic() && Parries(pion, here)) {
        NoteContact(pion, velocity);
        return {BallOutcome::Stopped, here};
    }
    const float reach = ball.Radius() + pion.PassReceptionRadius();
    if (Length(Flat(here - pion.Object().Position())) <= reach && Receives(pion))
        return {BallOutcome::Received, here, &pion};
    if (!rollsOver) NoteContact(pion, velocity);
    return {};
}

void ShotWatch::ReplayTouch(const PionView& pion) {
    if (veil.Caster() == &pion) veil.Drop();
    const bool received = LastContact() == shot.pion && pion.pionId != shot.pion;
    if (received || pion.ownerSlot != match.State().activeSlot) shot.rattanLive = false;
    lastToucher = pion.pionId;
    shot.touched = true;
}

float ShotWatch::TakeBoost(const PionView& pion) {
    return pion.pionId == shot.pion ? std::exchange(shot.boost, 1.0f) : 1;
}

void ShotWatch::Touch(const PionView& pion) {
    lastToucher = pion.pionId;
    shot.touched = Watches();
}

void ShotWatch::NoteContact(PionView& pion, Vec3 velocity) {
    const PionView* previous = match.Piece(LastContact());
    Touch(pion);
    constexpr float SlightTouch = 1;
    if (!Watches() || previous == &pion || Length(velocity) < SlightTouch) return;

    if (pion.ownerSlot != match.State().activeSlot) {
        if (!previous || previous->ownerSlot != pion.ownerSlot) NoteDefence(pion, previous, velocity);
    } else if (shot.ignoresReception && previous && pion.pionId != shot.pion && Present(pion.pionId)) {
        match.ActionFeedback(Texts::Get("Feedback_FriendlyDeflection", "TIR DÉVIÉ PAR UN COÉQUIPIER"));
    }
}

// ---- Passes and defences

/// Notes a useful action; each piece earns one a shot.
bool ShotWatch::Reward(int kind, int pionId, int fromPionId) {
    if (std::ranges::find(shot.rewarded, pionId) != shot.rewarded.end()) return false;
    shot.rewarded.push_back(pionId);
    shot.actions.push_back({kind, pionId, fromPionId});
    return true;
}

bool ShotWatch::HasPresented(int pionId) const {
    return std::ranges::find(shot.presented, pionId) != shot.presented.end();
}

/// True the first time for each piece in a shot, so that each gets one message only.
bool ShotWatch::Present(int pionId) {
    if (HasPresented(pionId)) return false;
    shot.presented.push_back(pionId);
    return true;
}

/// A keeper saves what flies towards the own goal; any other touch of the attackers' ball is an interception.
void ShotWatch::NoteDefence(PionView& defender, const PionView* previous, Vec3 velocity) {
    const float towardsGoal = velocity.x * PowerTargets::DefendedSide(match.arena, defender.ownerSlot);
    const bool save = defender.role == PlayerRole::Gardien && towardsGoal > 0.5f;
    const int from = previous ? previous->pionId : shot.pion;
    if (!Reward(save ? MatchAction::Save : MatchAction::Interception, defender.pionId, from)) return;
    Present(defender.pionId);
    match.ActionFeedback(save ? Texts::Get("Feedback_ImmediateSave", "PARADE DU GARDIEN")
                              : Texts::Get("Feedback_ImmediateDeflection", "TIR DÉVIÉ · INTERCEPTION"));
}

/// The team-mate who would receive the ball on its way, and where.
PionView* ShotWatch::PassReceiver(Vec3 from, Vec3 to, float ballRadius, Vec3& contact) {
    const bool straightFromShooter = shot.pion >= 0 && LastContact() == shot.pion;
    if (shot.rattanLive || shot.ignoresReception || !straightFromShooter) return nullptr;
    const PionView* shooter = match.Piece(shot.pion);
    if (!shooter || shooter->ownerSlot != match.State().activeSlot) return nullptr;
    FirstReached first(from, to);
    for (PionView& pion : Living(match.arena->pions)) {
        const bool teamMate = &pion != shooter && pion.ownerSlot == shooter->ownerSlot;
        if (!teamMate || !pion.Object().Active()) continue;
        const float reach = pion.PassReceptionRadius() + ballRadius;
        if (IsReleased(pion, from, reach)) first.Consider(pion, reach);
    }
    if (first.Pion()) contact = first.Point();
    return first.Pion();
}

/// A team-mate who stood over the ball may receive it once it has left their reach.
bool ShotWatch::IsReleased(const PionView& pion, Vec3 ball, float reach) {
    const Vec3 centre = pion.Object().Position();
    return shot.releaseGuard.CanReceive(pion.pionId, ball.x, ball.z, centre.x, centre.z, reach);
}

bool ShotWatch::Receives(PionView& receiver) {
    if (!Watches() || shot.ignoresReception || LastContact() < 0 || LastContact() != shot.pion) return false;
    const PionView* shooter = match.Piece(shot.pion);
    if (!shooter || shooter == &receiver || receiver.pionId < 0) return false;
    if (shooter->ownerSlot != match.State().activeSlot || receiver.ownerSlot != shooter->ownerSlot) return false;

    if (shot.rattanLive) {
        shot.rattanLive = false;
        shot.rattanReceiver = receiver.pionId;
    } else {
        const BallView& ball = *match.arena->Ball();
        const float reach = receiver.PassReceptionRadius() + ball.Radius();
        if (!IsReleased(receiver, ball.Object().Position(), reach)) return false;
    }
    Reward(MatchAction::Pass, receiver.pionId, shot.pion);
    Touch(receiver);
    return true;
}

// ---- Pieces and goals

void ShotWatch::ReportFoul(int offendingSlot) {
    const bool counts = match.Config().foulEnabled && !match.Remote().PlaysShot() &&
                        match.State().phase == MatchPhase::Resolving && offendingSlot == match.State().activeSlot;
    if (!counts) return;
    shot.foulSlot = offendingSlot;
    match.Simulation().RegisterFoul(offendingSlot);
}

void ShotWatch::ReportGoal(int scoringSlot) {
    if (!match.State().BallInPlay() || match.Remote().PlaysShot()) return;
    // The server rejects goals outside a shot. A ball that lies at the edge of the goal would cause so many rejections
    // that the match is lost.
    if (match.Simulation().externalClock && match.State().phase != MatchPhase::Resolving) return;
    match.Remote().Recorder().Capture();

    TurnResult goal;
    goal.turnIndex = match.State().turnIndex;
    goal.shotIndex = match.Simulation().ShotIndex();
    WriteTo(goal);
    goal.scoringSlot = scoringSlot;
    match.Powers().Credit(goal);
    match.Remote().LocalGoalReported(goal, lastToucher);
    shot.Begin(-1);
    match.CountGoal(scoringSlot, lastToucher);
}

void ShotWatch::RecordImpact(int pieceId, Vec3 point, Vec3 normal, float strength, bool involvesBall,
                             bool involvesScenery) {
    if (match.State().phase == MatchPhase::Resolving)
        match.Remote().Recorder().Record({pieceId, shot.elapsed, point.x, point.y, point.z, normal.x, normal.y,
                                          normal.z, strength, involvesBall, involvesScenery});
}

}  // namespace Vorlane::Match::Runtime
