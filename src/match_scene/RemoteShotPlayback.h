#pragma once
// Shows the other phone's shot on this one. Either its pictures are played back, a little late so that the next one is
// always there; or the shot is simulated here like one's own. Both end by gliding to the result which that phone sends.
// A goal ends the shot instead, once the pictures that lead to it were shown.
//
// The runner asks `Advance` every frame while such a shot is under way, and closes the shot when it says so.

#include <optional>

#include "match/ShotCommand.h"
#include "match/TurnFrame.h"
#include "match/TurnResult.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class RemoteShotPlayback {
public:
    // Seconds.
    float remoteResultTimeout = 25;     // then this phone keeps the field it shows
    float remoteResultBlend = 1.2f;     // a result waits this long for the simulated shot to settle
    float remoteGlideDuration = 0.45f;  // from there to the other phone's field
    float playbackDelay = 0.3f, maxPlaybackDelay = 1;
    float remoteGoalHold = 1.5f;  // a goal waits this long for its pictures

    explicit RemoteShotPlayback(MatchRunner& runner) : runner(runner) {}

    void Begin(const ShotCommand& command, bool fromPictures);
    void Forget() { shot = {}; }
    bool Active() const { return shot.active; }
    /// The pieces are moved by hand: they say nothing about whether the shot has settled.
    bool MovesPieces() const { return shot.glide || (shot.pictures && !shot.ownResolution); }
    /// True once the shot is over. `settled` tells whether everything on this pitch lies still.
    bool Advance(float dt, bool settled);
    /// What the other phone says the shot did; none when it was given up.
    std::optional<TurnResult> TakeResult();

    /// The other phone is silent: the shot ends on this phone's own field.
    void ForceOwnResolution() { shot.ownResolution = true; }
    bool EndsOnOwnField() const { return shot.ownResolution; }
    void ApplyGoal(int scoringSlot, int scorerPionId);
    float Delay() const;

private:
    struct Glide {
        TurnResult result;
        float time = 0, duration = 0;
    };
    struct Goal {
        int slot, scorer;
        float age = 0;
    };
    /// Forgotten when the shot is over.
    struct Shot {
        bool active = false;
        bool pictures = false;
        bool ownResolution = false;
        float waited = 0;
        float resultAge = -1;  // -1 while there is no result
        std::optional<Glide> glide;
        std::optional<Goal> goal;

        float clock = -1;  // on the pictures' time line
        TurnFrame startFrame;
        bool starving = false;  // nothing left to show
        float starvedAt = 0, starvedFor = 0;
    };

    void LearnDelay();
    bool CaughtUp() const;
    void ShowNextMoment(float dt);
    void NoteStarvation(float last, float dt);
    void ReplayFrames(float from, float to);
    void ReplayImpact(const FrameImpact& impact);
    void ShowFrames();
    void AwaitGoal(float dt);
    bool AwaitPlayedResult(float dt);
    bool AwaitSimulatedResult(float dt, bool settled);
    bool GaveUp(float dt, const char* warning);
    std::optional<TurnResult> ReceivedResult();
    void BeginGlide(TurnResult result, float seconds);
    bool AdvanceGlide(float dt);

    MatchRunner& runner;
    Shot shot;
    float learnedDelay = 0, longestStall = 0;  // carried from one shot to the next
};

}  // namespace Vorlane::Match::Runtime
