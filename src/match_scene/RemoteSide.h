#pragma once
// The side of an online match that is played on another phone. The match's lead puts everything that the server relays
// into the `Inbox`, where it waits until this phone is ready to show it. The events report what the player does on this
// phone, so that it can be sent.
//
//     runner.Remote().Join();                             // before the match starts
//     runner.Remote().Inbox().EnqueueShot(shot);          // a relayed shot; powers, frames, results, goals alike
//     runner.Remote().LocalTurnResolved.Add(this, [this](const TurnResult& result) { … });
//
// Against a computer team, this phone simulates both sides: `Join` isn't called, and the events report both.

#include "base/Event.h"
#include "engine/Component.h"
#include "match_scene/RemoteShotPlayback.h"
#include "match_scene/ShotRecorder.h"

namespace Vorlane {
struct OnlineSyncMessage;
}

namespace Vorlane::Match::Runtime {

class RemoteShotSource;

class RemoteSide {
public:
    explicit RemoteSide(MatchRunner& match) : match(match) {}

    // --- for the match's lead ---
    /// The other side's shots come from the inbox from now on.
    void Join();
    bool playRemoteTrajectories = false;  // show the received frames; otherwise simulate the shots here
    RemoteShotSource& Inbox();            // created by the first call
    /// The server's time limit has passed. If a shot is under way (`resolving`), it ends with this phone's own field as
    /// the result; otherwise the turn is forfeited.
    void TimeIsUp(int turnIndex, bool resolving);
    /// Changes ends for a new half, once no shot or goal celebration is under way. Further calls for the same half do
    /// nothing.
    void PlayHalf(int half);
    Event<> EndsChanged;  // at half-time, but not when Restore changes ends
    /// After a reconnect: takes over the server's pitch, rules state and essence. A shot that is under way both here
    /// and on the server goes on; one that only this phone has finished is undone.
    void Restore(const OnlineSyncMessage& sync);
    /// Whether received moves or goals of this turn still wait to be shown. Nothing later may begin before.
    bool IsBehind() const;
    float PlaybackDelay() const { return playback.Delay(); }

    Event<const TurnFrame&> LocalFrameCaptured;       // of a shot on this phone, see ShotRecorder
    Event<const TurnResult&> LocalTurnResolved;       // before the rules close the turn
    Event<const TurnResult&, int> LocalGoalReported;  // the shot up to its goal, without poses; the scorer, or -1
    Event<float> PlaybackStalled;                     // seconds that playback waited for frames

    // --- for the runner ---
    void Reset();  // a new match begins
    RemoteShotSource* Source() const { return source.Get(); }
    bool Plays(int slot) const;
    /// Arms the received powers that come before the next shot.
    void ArmPowers();
    void TakeGoal();
    void TakeMissedResult();
    /// True if received frames will move the pieces, so that the shot must not be simulated.
    bool ShotBegins(const ShotCommand& command);
    /// The shot under way is the other phone's.
    bool PlaysShot() const { return playback.Active(); }
    bool ShotRests() const { return playback.Rests(); }
    /// True once that shot is over. `settled` tells whether everything on this pitch lies still.
    bool Advance(float dt, bool settled) { return playback.Advance(dt, settled); }
    bool MovesPieces() const { return playback.MovesPieces(); }
    bool EndsOnOwnField() const { return playback.EndsOnOwnField(); }
    /// The result that the other phone sent; none if it never arrived.
    std::optional<TurnResult> EndShot();
    void ShotEnds() { playback.Reset(); }
    void RegisterGoal(int scoringSlot, int scorerPionId);
    void ChangeEndsWhenCalm();
    /// A result of the other phone got lost, so its essence may be too low here: accept its powers without checking the
    /// cost.
    bool MissedResult() const { return missedResult; }
    void EssenceRestored() { missedResult = false; }
    ShotRecorder& Recorder() { return recorder; }

private:
    bool ShowsSameShot(const OnlineSyncMessage& sync) const;
    void CorrectScoresAndPowers(const OnlineSyncMessage& sync);
    void RestoreScoresAndPowers(const OnlineSyncMessage& sync);
    void RestoreTurn(const OnlineSyncMessage& sync);
    void PlacePieces(const std::optional<TurnResult>& field);  // none: for a kick-off

    MatchRunner& match;
    Ref<RemoteShotSource> source;
    RemoteShotPlayback playback{match};
    ShotRecorder recorder{match};
    bool missedResult = false;
    int half = 1;
    bool endsToChange = false;
    bool missesShot = false;  // the current shot began while this phone was disconnected
};

}  // namespace Vorlane::Match::Runtime
