#pragma once
// The side of an online match that is played on another phone: the one door through which the match's lead moves the
// pitch. What the server relays goes into the `Inbox`, as it comes; it is shown when its time comes here. What the
// player on this phone does comes out of the events, to be sent.
//
//     runner.Remote().Join();                             // before the match starts
//     runner.Remote().Inbox().EnqueueShot(shot);          // a relayed shot; powers, pictures, results, goals alike
//     runner.Remote().LocalTurnResolved.Add(this, [this](const TurnResult& result) { … });
//
// Against a computer team this phone plays both sides: then nobody joins, and the events tell of both.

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
    bool playRemoteTrajectories = false;  // they come as pictures; else they are simulated here
    RemoteShotSource& Inbox();            // there from the first call on
    /// The server waits no longer: this phone says how the shot under way ended, or the turn is lost.
    void TimeIsUp(int turnIndex, bool resolving);
    /// The sides change ends at half-time, after a shot under way or the joy over a goal. Told twice, it happens once.
    void PlayHalf(int half);
    Event<> EndsChanged;  // at half-time, not while a lost connection is made up for
    /// After a lost connection: the pitch, the rules and both accounts of essence become the server's. A shot that both
    /// know to be under way goes on; one that has ended on this phone alone is undone.
    void Restore(const OnlineSyncMessage& sync);
    /// What has arrived of this turn hasn't all been shown: nothing later may begin yet.
    bool IsBehind() const;
    float PlaybackDelay() const { return playback.Delay(); }

    Event<const TurnFrame&> LocalFrameCaptured;       // of a shot on this phone, ten times a second
    Event<const TurnResult&> LocalTurnResolved;       // before the rules close the turn
    Event<const TurnResult&, int> LocalGoalReported;  // the shot up to its goal, without poses; the scorer, or -1
    Event<float> PlaybackStalled;                     // seconds

    // --- for the runner ---
    void Forget();  // a new match begins
    RemoteShotSource* Source() const { return source.Get(); }
    bool Plays(int slot) const;
    /// Arms what the other phone has armed before its next shot.
    void ArmPowers();
    void TakeGoal();
    void TakeMissedResult();
    /// Whether pictures will move the pieces in it.
    bool ShotBegins(const ShotCommand& command);
    /// The shot under way is the other phone's.
    bool PlaysShot() const { return playback.Active(); }
    /// True once that shot is over. `settled` tells whether everything on this pitch lies still.
    bool Advance(float dt, bool settled) { return playback.Advance(dt, settled); }
    bool MovesPieces() const { return playback.MovesPieces(); }
    bool EndsOnOwnField() const { return playback.EndsOnOwnField(); }
    /// What the other phone says its shot did; none when it was given up.
    std::optional<TurnResult> EndShot();
    void ShotEnds() { playback.Forget(); }
    void RegisterGoal(int scoringSlot, int scorerPionId);
    void ChangeEndsWhenCalm();
    /// Its result got lost, with what its side earned there: that phone is trusted to know its own essence.
    bool MissedResult() const { return missedResult; }
    void EssenceRestored() { missedResult = false; }
    ShotRecorder& Recorder() { return recorder; }

private:
    bool Knows(const OnlineSyncMessage& sync) const;
    void CorrectBooks(const OnlineSyncMessage& sync);
    void RestoreBooks(const OnlineSyncMessage& sync);
    void RestoreTurn(const OnlineSyncMessage& sync);
    void LayOut(const std::optional<TurnResult>& field);  // none: for a kick-off

    MatchRunner& match;
    Ref<RemoteShotSource> source;
    RemoteShotPlayback playback{match};
    ShotRecorder recorder{match};
    bool missedResult = false;
    int half = 1;
    bool endsToChange = false;
    bool missesShot = false;  // the shot under way began while this phone was away
};

}  // namespace Vorlane::Match::Runtime
