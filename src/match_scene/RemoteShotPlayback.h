#pragma once
// Shows the other phone's shot. Either its frames are played back with a small delay, so that the next one has usually
// arrived, or the shot is simulated here. Both end by sliding everything to the result that the other phone sends. A
// goal ends the shot instead, once the frames before it were shown.
//
// The runner calls `Advance` every frame of such a shot, and closes the shot when it returns true.

#include <optional>

#include "match/ShotCommand.h"
#include "match/TurnFrame.h"
#include "match/TurnResult.h"
#include "protocol/MatchTimes.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class RemoteShotPlayback {
public:
    // Seconds.
    /// Then this phone keeps the field it shows. The server gives up before.
    float remoteResultTimeout = MatchTimes::ResultTimeout + MatchTimes::OtherPhoneTimeout + 3;
    float remoteResultBlend = 1.2f;     // a result waits this long for the simulated shot to settle
    float remoteGlideDuration = 0.45f;  // duration of the slide to the other phone's field
    float playbackDelay = 0.3f, maxPlaybackDelay = 1;
    float remoteGoalHold = 1.5f;  // a goal waits at most this long for its frames

    explicit RemoteShotPlayback(MatchRunner& runner) : runner(runner) {}

    void Begin(const ShotCommand& command, bool showFrames);
    void Reset() { shot = {}; }
    bool Active() const { return shot.active; }
    /// Pieces are moved by frames or a glide, not by physics: their speed doesn't tell whether the shot is over.
    bool MovesPieces() const { return shot.glide || (shot.showsFrames && !shot.ownResolution); }
    /// The shot has begun, but none of its frames is shown yet.
    bool Rests() const { return MovesPieces() && !shot.glide && shot.clock < 0; }
    /// True once the shot is over. `settled` tells whether everything on this pitch lies still.
    bool Advance(float dt, bool settled);
    /// The result that the other phone sent; none if it never arrived.
    std::optional<TurnResult> TakeResult();

    /// No answer from the other phone: the shot ends with this phone's own field.
    void ForceOwnResolution() { shot.ownResolution = true; }
    bool EndsOnOwnField() const { return shot.ownResolution; }
    void ApplyGoal(int scoringSlot, int scorerPionId);
    /// Gives the pieces back to physics as fast as the frames moved them: the ball rolls on into the net.
    void LetPiecesRollOn();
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
    /// Reset after each shot.
    struct Shot {
        bool active = false;
        bool showsFrames = false;
        bool ownResolution = false;
        float waited = 0;
        float resultAge = -1;  // -1 while there is no result
        std::optional<Glide> glide;
        std::optional<Goal> goal;

        static constexpr float NotBegun = -1;
        float clock = NotBegun;  // playback position in seconds since the shot began; below 0, the pieces still rest
        TurnFrame startFrame;
        bool stalled = false;  // waiting for the next frame
        float stalledAt = 0, stalledFor = 0;
    };

    void LearnDelay();
    bool CaughtUp() const;
    void AdvanceFrames(float dt);
    void MeasureStall(float last, float dt);
    void ReplayFrames(float from, float to);
    void ReplayImpact(const FrameImpact& impact);
    struct Moment {
        const TurnFrame *from, *to;
        float blend;
    };
    Moment FramesAt(float clock) const;
    void ShowFrames();
    void AwaitGoal(float dt);
    bool AwaitPlayedResult(float dt);
    bool AwaitSimulatedResult(float dt, bool settled);
    bool TimedOut(float dt, const char* warning);
    std::optional<TurnResult> ReceivedResult();
    void BeginGlide(TurnResult result, float seconds);
    bool AdvanceGlide(float dt);

    MatchRunner& runner;
    Shot shot;
    float learnedDelay = 0, longestStall = 0;  // carried from one shot to the next
};

}  // namespace Vorlane::Match::Runtime
