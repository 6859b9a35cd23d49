/*
 * Takes a drill from the ready panel through the attempt to its result, and feeds what happens in
 * the match to a TrainingAttempt, which judges it. OnStarted connects the match, the buttons and
 * the back key, then Prepare sets up the pitch. Match events count only while `running` is set,
 * between BeginAttempt and Finish. OnFrame runs the clock and calls Finish on success or when time
 * is up; a goal that misses the task gets there through HandleGoal.
 */
#include "match_hud/TrainingSession.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "engine/Input.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/TrainingBoard.h"
#include "match_hud/TrainingOverlay.h"
#include "match_hud/TrainingUi.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {

void TrainingSession::OnStarted() {
    runner = Get<MatchRunner>();
    SubscribeToMatch();
    board = AddSibling<TrainingBoard>();
    runner->UsePracticeSource(opponent, *this);
    if (auto* scoreboard = Scenes::FindFirst<MatchHudView>(); scoreboard && scoreboard->board)
        scoreboard->board->Object().SetActive(false);  // the task and its clock take its place
    overlay = TrainingOverlay::Build();
    overlay->Start.Add(this, &TrainingSession::BeginAttempt);
    overlay->Retry.Add(this, &TrainingSession::Retry);
    overlay->Next.Add(this, &TrainingSession::Next);
    overlay->Leave.Add(this, &TrainingSession::Back);
    Input::ListenToBack(this, TrainingOverlay::Order, [this] {
        Back();
        return true;
    });
    // Comes last, as it needs the board and the overlay.
    Prepare(first);
}

void TrainingSession::SubscribeToMatch() {
    MatchSimulation& rules = runner->Simulation();
    // Subscriptions are made once and outlast the single attempt, so each handler is wrapped to
    // ignore what happens between attempts.
    const auto whileRunning = [this](auto handle) {
        return [this, handle](auto&&... arguments) {
            if (running) handle(arguments...);
        };
    };
    rules.ShotAccepted.Add(this, whileRunning([this](const ShotCommand& shot) { attempt.Shot(shot.playerSlot); }));
    rules.TurnStarted.Add(this, whileRunning([this](int slot) { attempt.Turn(slot); }));
    rules.GoalScored.Add(this, whileRunning([this](int slot, int) { HandleGoal(slot); }));
    runner->Powers().UsefulAction.Add(
        this, whileRunning([this](int kind, int slot, int) { attempt.UsefulAction(kind, slot); }));
    runner->Shot().BallRebounded.Add(this, whileRunning([this](Vec3) { attempt.Rebound(); }));
    runner->Shot().PowerCountered.Add(this, whileRunning([this](const PowerCounter& counter) {
                                          const bool parried = counter.power == PowerId::StoneField ||
                                                               counter.power == PowerId::ForestSanctuary;
                                          // The active slot is the one shooting, so the parry
                                          // belongs to the other side: with slot 1 active, to slot
                                          // 0.
                                          if (parried) attempt.Parry(MatchState::Opponent(runner->State().activeSlot));
                                      }));
}

// ---- An attempt

void TrainingSession::Prepare(TrainingDrill drill) {
    // Cleared before StartMatch, so that events raised by the restart don't count for the new
    // attempt.
    running = false;
    attempt = TrainingAttempt(drill);
    remaining = SecondsAnAttempt;
    // No real second is -1, so the next ShowTime is sure to write the clock.
    shownSecond = -1;
    runner->StartMatch();
    if (!board->Prepare(*runner, drill, shieldCard)) {
        LogError("[Training] Effectif de scène insuffisant.");
        return Back();
    }
    opponent.Begin(*runner, board->OpposingPlayer(), drill);
    overlay->ShowReady(drill);
    pause = TimeScale::Hold(this, 0);
    ShowTime();
}

void TrainingSession::BeginAttempt() {
    if (leaving || running) return;
    overlay->HidePanel();
    running = true;
    pause.Release();
}

void TrainingSession::Retry() {
    if (leaving) return;
    Prepare(CurrentDrill());
    // Hides the ready panel that Prepare has just shown. If Prepare had to leave instead,
    // `leaving` stops the attempt here.
    BeginAttempt();
}

void TrainingSession::Next() {
    // Wraps around: after drill 4 comes (4 + 1) % 5 = 0.
    if (!leaving) Prepare(TrainingDrill((int(CurrentDrill()) + 1) % TrainingUi::Drills));
}

void TrainingSession::OnFrame() {
    if (!running) return;
    // Without focus the game's time and the drill's clock both stand still; the release below
    // resumes them.
    if (!Input::Focused()) {
        if (!pause.Active()) pause = TimeScale::Hold(this, 0);
        return;
    }
    pause.Release();
    if (board->TargetReached()) attempt.BankTargetReached();
    // Success is checked before the clock runs on, so a target hit in the last frame still counts
    // and the time left stays as it was.
    if (!attempt.Complete()) {
        if (!runner->State().Frozen()) remaining = std::max(0.0f, remaining - Time::Delta());
        ShowTime();
        if (remaining > 0) return;
    }
    Finish();
}

/// A goal that doesn't complete the drill ends it.
void TrainingSession::HandleGoal(int slot) {
    attempt.Goal(slot, board->ShieldStands());
    // A goal that completes the drill is left to OnFrame, which finds the attempt complete and
    // finishes it.
    if (!attempt.Complete()) Finish();
}

void TrainingSession::Finish() {
    running = false;
    opponent.Stop();
    runner->arena->StopAllPieces();
    pause = TimeScale::Hold(this, 0);
    overlay->ShowResult(CurrentDrill(), Succeeded(), int(std::ceil(RemainingSeconds())));
    SoundManager::Here().PlaySFX(Succeeded() ? "ui_confirm" : "warning");
}

void TrainingSession::ShowTime() {
    // Rounded up, so 0.2 s still reads as 1 and 0 appears only once the time is up.
    const int second = int(std::ceil(RemainingSeconds()));
    if (std::exchange(shownSecond, second) != second) overlay->ShowTime(second);
}

void TrainingSession::Back() {
    // The close button, the back key and a failed Prepare all lead here, but only the first call
    // leaves the match.
    if (std::exchange(leaving, true)) return;
    running = false;
    opponent.Stop();
    Matches::Leave();
}

}  // namespace Vorlane::Match::Runtime
