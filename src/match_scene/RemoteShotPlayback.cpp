/*
 * Plays the other phone's shot from its frames or follows a simulation here, then slides the pitch
 * to the received result. Begin resets the shot's state; after that, Advance continues a running
 * glide first, then looks at frames, a waiting goal and the result, in this order. A playback
 * clock runs behind the newest frame, and poses and impacts are shown as it passes them. Once the
 * shot is over, TakeResult hands over the result.
 */
#include "match_scene/RemoteShotPlayback.h"

#include <algorithm>

#include "base/Log.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/RemoteShotSource.h"

namespace Vorlane::Match::Runtime {

static constexpr float SameMoment = 0.0001f;

void RemoteShotPlayback::Begin(const ShotCommand& command, bool showFrames) {
    shot = {};
    shot.active = true;
    if (!showFrames) return;
    LearnDelay();
    shot.showsFrames = true;
    runner.Remote().Inbox().KeepFramesOf(command.turnIndex, command.shotIndex);
    shot.startFrame = runner.arena->CaptureFrame(command.turnIndex, 0);
    runner.arena->Freeze();
}

bool RemoteShotPlayback::Advance(float dt, bool settled) {
    if (shot.glide) return AdvanceGlide(dt);
    // Without a source no result can arrive, so the shot ends once this pitch has settled.
    if (!runner.Remote().Source()) shot.ownResolution = true;
    if (shot.showsFrames && !shot.ownResolution) AdvanceFrames(dt);
    if (shot.goal) {
        AwaitGoal(dt);
        return false;
    }
    if (shot.ownResolution) return settled;
    return shot.showsFrames ? AwaitPlayedResult(dt) : AwaitSimulatedResult(dt, settled);
}

// ---- Frames

float RemoteShotPlayback::Delay() const {
    // The inner max keeps the upper bound from falling below the lower one, which std::clamp
    // doesn't allow. The initial 0 becomes 0.3 with the default values.
    return std::clamp(learnedDelay, playbackDelay, std::max(playbackDelay, maxPlaybackDelay));
}

/// Each smooth shot shortens the delay a little; one that had to wait for frames lengthens it by that wait.
void RemoteShotPlayback::LearnDelay() {
    constexpr float Smooth = 0.05f;
    const float stall = std::exchange(longestStall, 0.0f);
    if (stall > Smooth) runner.Remote().PlaybackStalled(stall);
    // From a delay of 0.3, a stall of 0.2 gives 0.5, and a smooth shot after it 0.45. A value
    // outside the limits may be stored, since Delay clamps it when read.
    learnedDelay = Delay() + (stall > Smooth ? stall : -Smooth);
}

bool RemoteShotPlayback::CaughtUp() const {
    if (!runner.Remote().Source()) return true;
    const auto& frames = runner.Remote().Inbox().Frames();
    return frames.empty() || shot.clock >= frames.back().t - SameMoment;
}

void RemoteShotPlayback::AdvanceFrames(float dt) {
    const auto& frames = runner.Remote().Inbox().Frames();
    if (!runner.arena || frames.empty()) return;
    constexpr float CatchUp = 1.5f;
    const bool first = shot.clock == Shot::NotBegun;
    // By default the start is no lower than -0.3, so the next call can't take the clock for
    // NotBegun, which is -1.
    if (first) shot.clock = std::max(frames.front().t - Delay(), -playbackDelay);
    const float before = shot.clock, last = frames.back().t;
    // With a delay of 0.3, playback runs at one and a half times the speed while more than 0.6
    // seconds are in store.
    const float pace = last - before > 2 * Delay() ? CatchUp : 1;
    shot.clock = std::min(before + pace * dt, last);
    MeasureStall(last, dt);
    ReplayFrames(first ? -1 : before, shot.clock);  // -1 includes impacts at time 0
    if (shot.clock >= 0) ShowFrames();
}

// A stall begins when the clock reaches the newest frame and is recorded when a later one arrives.
// The wait after a shot's final frame therefore doesn't lengthen the delay.
void RemoteShotPlayback::MeasureStall(float last, float dt) {
    if (shot.stalled && last > shot.stalledAt) {
        shot.stalled = false;
        longestStall = std::max(longestStall, shot.stalledFor);
    }
    if (shot.clock < last - SameMoment) return;
    if (shot.stalled) {
        shot.stalledFor += dt;
    } else {
        shot.stalled = true;
        shot.stalledAt = last;
        shot.stalledFor = 0;
    }
}

/// Frames don't tell what the ball has hit. If it was a piece, that piece reports the same contact.
static bool HitScenery(const FrameImpact& impact, const std::vector<FrameImpact>& all) {
    return impact.pieceId == TurnResult::BallId && std::ranges::none_of(all, [&](const FrameImpact& other) {
               return other.pieceId != TurnResult::BallId && other.t == impact.t && other.px == impact.px &&
                      other.pz == impact.pz;
           });
}

/// Replays the impacts and power effects after `from`, up to and including `to`.
void RemoteShotPlayback::ReplayFrames(float from, float to) {
    // Consecutive calls share a border: after 1.0 to 1.1 comes 1.1 to 1.2, and an impact at 1.1
    // belongs to the first, so it isn't replayed twice.
    auto passed = [=](float t) { return from < t && t <= to; };
    for (const TurnFrame& frame : runner.Remote().Inbox().Frames()) {
        if (passed(frame.t)) {
            auto ball = std::ranges::find(frame.poses, TurnResult::BallId, &PiecePose::pieceId);
            if (frame.rockSphereBroken && ball != frame.poses.end())
                runner.Shot().ReportSphereBroken({ball->x, ball->y, ball->z});
            runner.Shot().ReplayCounters(frame.moabiTriggeredMask, frame.sanctuaryBrokenMask);
        }
        for (FrameImpact impact : frame.impacts) {
            if (!passed(impact.t)) continue;
            impact.involvesScenery = HitScenery(impact, frame.impacts);
            ReplayImpact(impact);
        }
    }
}

// Needs at least one frame. Between frames at 1.0 and 1.1, a clock of 1.025 gives a blend of 0.25.
// Past the last frame there is nothing to blend with, so that frame is shown as it is.
RemoteShotPlayback::Moment RemoteShotPlayback::FramesAt(float clock) const {
    const auto& frames = runner.Remote().Inbox().Frames();
    const auto to = std::ranges::find_if(frames, [&](const TurnFrame& f) { return f.t >= clock; });
    if (to == frames.end()) return {nullptr, &frames.back(), 1};
    const TurnFrame& from = to == frames.begin() ? shot.startFrame : *std::prev(to);
    const float gap = to->t - from.t;
    return {&from, &*to, gap > 0 ? (clock - from.t) / gap : 1};
}

void RemoteShotPlayback::ShowFrames() {
    const auto [from, to, blend] = FramesAt(shot.clock);
    runner.arena->ApplyFrames(from, *to, blend);
}

void RemoteShotPlayback::ReplayImpact(const FrameImpact& impact) {
    const ArenaSetup& arena = *runner.arena;
    const Vec3 point{impact.px, impact.py, impact.pz}, normal{impact.nx, impact.ny, impact.nz};
    if (impact.pieceId == TurnResult::BallId) {
        if (arena.Ball()) arena.Ball()->ReplayImpact(normal, impact.strength);
        // A contact with a piece is reported by that piece's own impact; reporting it here too
        // would double it.
        if (impact.involvesScenery)
            runner.Shot().ReportImpact({.point = point,
                                        .strength = impact.strength,
                                        .involvesBall = impact.involvesBall,
                                        .involvesScenery = true});
    } else if (PionView* pion = arena.FindPion(impact.pieceId)) {
        pion->BounceFromImpact(normal, impact.strength);
        if (impact.involvesBall) runner.Shot().ReplayTouch(*pion);
        runner.Shot().ReportImpact(
            {.point = point, .strength = impact.strength, .pion = pion, .involvesBall = impact.involvesBall});
    }
}

// ---- Goals

void RemoteShotPlayback::ApplyGoal(int scoringSlot, int scorerPionId) {
    // The goal can arrive before the frames that lead to it have been shown. It then waits, and
    // Advance registers it through AwaitGoal.
    if (shot.showsFrames && !shot.ownResolution && !CaughtUp())
        shot.goal = {scoringSlot, scorerPionId};
    else
        runner.Remote().RegisterGoal(scoringSlot, scorerPionId);
}

void RemoteShotPlayback::AwaitGoal(float dt) {
    shot.goal->age += dt;
    if (CaughtUp() || shot.ownResolution || shot.goal->age >= remoteGoalHold)
        runner.Remote().RegisterGoal(shot.goal->slot, shot.goal->scorer);
}

void RemoteShotPlayback::LetPiecesRollOn() {
    constexpr float Recently = 0.03f;  // over a longer time, pieces that were just stopped would slide on
    if (!runner.arena) return;
    runner.arena->Unfreeze();
    if (!shot.showsFrames || shot.ownResolution || shot.clock < Recently) return;
    // The speed comes from the way covered in the last 0.03 seconds: 0.06 units make 2 a second.
    const auto [from, to, blend] = FramesAt(shot.clock - Recently);
    runner.arena->MoveOn(from, *to, blend, Recently);
}

// ---- Results

bool RemoteShotPlayback::AwaitPlayedResult(float dt) {
    constexpr float LastStep = 0.2f;  // seconds from the last frame to the result
    // The result is asked for once playback has caught up, since a glide before that would cut off
    // frames still to be shown.
    if (auto result = CaughtUp() ? ReceivedResult() : std::nullopt) {
        BeginGlide(std::move(*result), LastStep);
        return false;
    }
    return TimedOut(dt,
                    "[MatchRunner] Trajectoire de l'adversaire incomplète : ce téléphone garde le terrain affiché.");
}

bool RemoteShotPlayback::AwaitSimulatedResult(float dt, bool settled) {
    const MatchSimulation& match = runner.Simulation();
    // Looks without taking, so that ReceivedResult still finds the result below. It needs a source
    // too, and Advance doesn't come here without one.
    if (runner.Remote().Inbox().HasTurnResult(match.State().turnIndex, match.ShotIndex())) {
        // The age starts at 0 when the result is first seen. By default the glide begins after
        // about 1.2 seconds at the latest, even if pieces still roll.
        shot.resultAge = shot.resultAge < 0 ? 0 : shot.resultAge + dt;
        if (settled || shot.resultAge >= remoteResultBlend) BeginGlide(*ReceivedResult(), remoteGlideDuration);
        return false;
    }
    // Through the &&, time counts towards the timeout only while the pitch lies still.
    return settled && TimedOut(dt, "[MatchRunner] Terrain de l'adversaire jamais reçu : ce téléphone garde le sien.");
}

bool RemoteShotPlayback::TimedOut(float dt, const char* warning) {
    shot.waited += dt;
    if (shot.waited < remoteResultTimeout) return false;
    LogWarning(warning);
    return true;
}

std::optional<TurnResult> RemoteShotPlayback::ReceivedResult() {
    const MatchSimulation& match = runner.Simulation();
    TurnResult result;
    if (runner.Remote().Source() &&
        runner.Remote().Inbox().TryTakeTurnResult(match.State().turnIndex, match.ShotIndex(), result))
        return result;
    return {};
}

std::optional<TurnResult> RemoteShotPlayback::TakeResult() {
    // BeginGlide was given the result after it was taken from the inbox, so it has to come from
    // the glide, which is cleared with this.
    if (shot.glide) return std::move(std::exchange(shot.glide, {})->result);
    return ReceivedResult();
}

void RemoteShotPlayback::BeginGlide(TurnResult result, float seconds) {
    if (runner.arena) runner.arena->BeginGlide(result);
    // The arena has to read the result before it is moved away. Without an arena the duration is
    // 0, and the next Advance ends the shot.
    shot.glide = {std::move(result), 0, runner.arena ? seconds : 0};
}

bool RemoteShotPlayback::AdvanceGlide(float dt) {
    Glide& glide = *shot.glide;
    glide.time += dt;
    const float progress = glide.duration > 0 ? glide.time / glide.duration : 1;
    if (runner.arena) runner.arena->UpdateGlide(progress);
    return progress >= 1;
}

}  // namespace Vorlane::Match::Runtime
