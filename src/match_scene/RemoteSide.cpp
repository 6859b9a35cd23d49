#include "match_scene/RemoteSide.h"

#include <utility>

#include "base/Format.h"
#include "base/Log.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/RemoteShotSource.h"

namespace Vorlane::Match::Runtime {

void RemoteSide::Join() {
    Inbox();
    playRemoteTrajectories = true;
    match.ConfigureSources();
}

RemoteShotSource& RemoteSide::Inbox() {
    if (!source) source = match.Object().Add<RemoteShotSource>();
    return *source;
}

bool RemoteSide::Plays(int slot) const {
    return source && match.SourceOf(slot) == source.Get();
}

void RemoteSide::Forget() {
    playback.Forget();
    recorder.Begin();
    missedResult = endsToChange = false;
}

// ---- The other phone's moves

void RemoteSide::ArmPowers() {
    PowerCommand command;
    PowerRejection rejection;
    while (source->TryTakePower(command))
        if (!match.Simulation().TryArmPower(command, rejection))
            LogWarning(Format("[MatchRunner] Pouvoir adverse refusé : {0}", {int(rejection)}));
}

bool RemoteSide::ShotBegins(const ShotCommand& command) {
    playback.Forget();
    recorder.Begin();
    if (!Plays(command.playerSlot)) return false;
    const bool pictures = playRemoteTrajectories && match.arena;
    playback.Begin(command, pictures);
    return pictures;
}

std::optional<TurnResult> RemoteSide::EndShot() {
    auto result = playback.TakeResult();
    if (!result) missedResult = true;
    return result;
}

void RemoteSide::TimeIsUp(int turnIndex, bool resolving) {
    if (resolving)
        playback.ForceOwnResolution();
    else if (match.State().turnIndex == turnIndex)
        match.Simulation().ForfeitTurn();
}

// ---- Goals

void RemoteSide::TakeGoal() {
    if (!match.State().BallInPlay() || !source) return;
    TurnResult goal;
    int scorer = -1;
    if (!source->TryTakeGoal(match.State().turnIndex, match.Simulation().ShotIndex(), goal, scorer)) return;
    match.Powers().Credit(goal);
    match.Simulation().RegisterFoul(goal.foulSlot);
    playback.ApplyGoal(goal.scoringSlot, scorer);
}

void RemoteSide::RegisterGoal(int scoringSlot, int scorerPionId) {
    if (match.arena) match.arena->Unfreeze();
    playback.Forget();
    match.CountGoal(scoringSlot, scorerPionId);
}

// ---- Half-time

void RemoteSide::PlayHalf(int wanted) {
    if (wanted == half) return;
    half = wanted;
    endsToChange = !endsToChange;
    ChangeEndsWhenCalm();
}

void RemoteSide::ChangeEndsWhenCalm() {
    const MatchPhase phase = match.State().phase;
    const bool busy = phase == MatchPhase::Resolving || phase == MatchPhase::Goal || phase == MatchPhase::Finished;
    if (!busy && std::exchange(endsToChange, false)) match.ChangeEnds();
}

}  // namespace Vorlane::Match::Runtime
