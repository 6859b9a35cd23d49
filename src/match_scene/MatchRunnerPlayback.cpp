// A match between two phones: sends this phone's shots as pictures and shows the other phone's.

#include <algorithm>

#include "base/Log.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/RemoteShotSource.h"

namespace Vorlane::Match::Runtime {

// While a shot made here runs, impacts collect between pictures and leave with the next one, at
// most one picture per frameInterval. For a received shot, BeginPlayback freezes the arena and a
// clock then runs through the pictures: events are replayed as the clock passes them, and poses
// are blended between neighbours. Once the clock reaches the last picture the result is taken, and
// a glide leads to CompleteResolution. A remote shot can also be simulated here, and then ends in
// the same glide. The playback state belongs to one shot, while learnedDelay and longestStall
// outlive it.
static constexpr float SameMoment = 0.0001f;

// ---- A shot of this phone

bool MatchRunner::Streams() const {
    return arena && !playback.remoteShot && LocalFrameCaptured.Any();
}

void MatchRunner::StreamLocalShot(float dt) {
    if (!Streams()) return;
    frameTimer += dt;
    if (frameTimer < frameInterval) return;
    // The surplus is dropped, not carried over: with an interval of 0.05 and steps of 0.03, a
    // picture leaves at 0.06 and the next one at 0.12.
    frameTimer = 0;
    LocalFrameCaptured(CaptureLocalFrame());
}

TurnFrame MatchRunner::CaptureLocalFrame() {
    TurnFrame frame = arena->CaptureFrame(State().turnIndex, shot.elapsed);
    frame.shotIndex = simulation.ShotIndex();
    // Emptying the list here sends each impact with one picture and gives RecordImpact its full
    // room again.
    frame.impacts = std::exchange(recordedImpacts, {});
    frame.sanctuaryBrokenMask = shot.sanctuaryMask;
    frame.moabiTriggeredMask = shot.moabiMask;
    if (BallView* ball = arena->Ball()) {
        frame.rockSphere = ball->RockSphereActive();
        frame.rockSphereBroken = ball->TakeRockSphereBreak();
    }
    return frame;
}

void MatchRunner::RecordImpact(int pieceId, Vec3 point, Vec3 normal, float strength, bool involvesBall,
                               bool involvesScenery) {
    // Once MaxImpactsPerFrame impacts are waiting, further ones are dropped until the next picture
    // takes the list away.
    if (!Streams() || State().phase != MatchPhase::Resolving || recordedImpacts.size() >= MaxImpactsPerFrame) return;
    recordedImpacts.push_back({pieceId, shot.elapsed, point.x, point.y, point.z, normal.x, normal.y, normal.z, strength,
                               involvesBall, involvesScenery});
}

// ---- A shot of the other phone, played back from its pictures

float MatchRunner::PlaybackDelay() const {
    // The inner max keeps the upper limit from falling below the lower one, for which std::clamp
    // has no defined result.
    return std::clamp(learnedDelay, playbackDelay, std::max(playbackDelay, maxPlaybackDelay));
}

void MatchRunner::BeginPlayback(const ShotCommand& command) {
    essence.passBonus.erase(command.pionId);
    LearnPlaybackDelay();
    playback.playing = true;
    remoteSource->KeepFramesOf(command.turnIndex, command.shotIndex);
    // Stands in as the picture before the first received one, so ShowFrames can blend from the
    // field as it lay here.
    playback.startFrame = arena->CaptureFrame(command.turnIndex, 0);
    arena->Freeze();
}

/// Every smooth shot shortens the delay a little; one that had to wait for pictures lengthens it by that wait.
void MatchRunner::LearnPlaybackDelay() {
    constexpr float Smooth = 0.05f;
    const float stall = std::exchange(longestStall, 0.0f);
    if (stall > Smooth) PlaybackStalled(stall);
    // With a delay of 0.20, a stall of 0.12 gives 0.32, while a stall of 0.05 or less gives 0.15.
    // The next line brings the sum back within the limits of PlaybackDelay.
    learnedDelay = PlaybackDelay() + (stall > Smooth ? stall : -Smooth);
    learnedDelay = PlaybackDelay();
}

bool MatchRunner::PlaybackCaughtUp() const {
    if (!remoteSource) return true;
    const auto& frames = remoteSource->Frames();
    // Without pictures there is nothing to wait for, so a goal or result may be shown at once.
    return frames.empty() || playback.clock >= frames.back().t - SameMoment;
}

void MatchRunner::ResolvePlayedShot(float dt) {
    if (!remoteSource) return ForceOwnResolution();
    AdvancePlayback(dt);
    if (playback.goal) {
        playback.goal->age += dt;
        // The goal waits until its pictures have been shown, but no longer than remoteGoalHold.
        // Slot and scorer must be passed by value, because RegisterRemoteGoal clears the playback
        // that holds them.
        if (PlaybackCaughtUp() || playback.goal->age >= remoteGoalHold)
            RegisterRemoteGoal(playback.goal->slot, playback.goal->scorer);
        return;
    }
    constexpr float LastStep = 0.2f;  // from the last picture to the result
    if (PlaybackCaughtUp())
        if (auto result = TakeRemoteResult()) return BeginRemoteGlide(std::move(*result), LastStep);
    // This also grows while pictures are still being shown, so remoteResultTimeout covers playing
    // time as well as waiting. Frames with a pending goal return earlier and don't count.
    playback.waited += dt;
    if (playback.waited < remoteResultTimeout) return;
    LogWarning("[MatchRunner] Trajectoire de l'adversaire incomplète : ce téléphone garde le terrain affiché.");
    CompleteResolution();
}

void MatchRunner::AdvancePlayback(float dt) {
    const auto& frames = remoteSource->Frames();
    if (!arena || frames.empty()) return;
    const float last = frames.back().t, delay = PlaybackDelay();
    const bool first = playback.clock < 0;
    // A negative clock means that playback hasn't begun, hence the floor of 0. With a delay of
    // 0.2, a first picture at 0.5 starts the clock at 0.3, one at 0.05 starts it at 0.
    if (first) playback.clock = std::max(frames.front().t - delay, 0.0f);
    // A stall counts once a newer picture ends it. The wait after the very last picture therefore
    // doesn't lengthen the delay of later shots.
    if (playback.starving && last > playback.starvedAt) {
        playback.starving = false;
        longestStall = std::max(longestStall, playback.starvedFor);
    }

    constexpr float CatchUp = 1.5f;
    const float before = playback.clock;
    // More than two delays behind, the clock runs faster: with a delay of 0.2 and 0.5 left to
    // show, a step of 0.02 advances it by 0.03.
    const float pace = last - before > 2 * delay ? CatchUp : 1;
    playback.clock = std::min(before + pace * dt, last);
    if (playback.clock < last - SameMoment) {
        // there is more to show
    } else if (playback.starving) {
        playback.starvedFor += dt;
    } else {
        playback.starving = true;
        playback.starvedAt = last;
        playback.starvedFor = 0;
    }
    ReplayFrames(first ? -1 : before, playback.clock);  // a shot may hit something at its very first moment
    ShowFrames();
}

/// Everything that happened between two moments of the other phone's shot.
void MatchRunner::ReplayFrames(float from, float to) {
    // The start is excluded and the end included, so a moment on the border of two steps is
    // replayed once.
    auto passed = [=](float t) { return from < t && t <= to; };
    for (const TurnFrame& frame : remoteSource->Frames()) {
        if (passed(frame.t)) {
            auto ball = std::ranges::find(frame.poses, TurnResult::BallId, &PiecePose::pieceId);
            if (frame.rockSphereBroken && ball != frame.poses.end()) ReportPowerCounter({ball->x, ball->y, ball->z});
            ReplaySanctuaryBreaks(frame.sanctuaryBrokenMask);
            ReplayMoabi(frame.moabiTriggeredMask);
        }
        // Impacts carry their own time and are tested apart from their picture: one at 0.26 inside
        // the picture of 0.30 plays when the clock passes 0.26.
        for (const FrameImpact& impact : frame.impacts)
            if (passed(impact.t)) ReplayImpact(impact);
    }
}

void MatchRunner::ShowFrames() {
    const auto& frames = remoteSource->Frames();
    const auto to = std::ranges::find_if(frames, [&](const TurnFrame& f) { return f.t >= playback.clock; });
    if (to == frames.end()) return arena->ApplyFrames(nullptr, frames.back(), 1);
    const TurnFrame& from = to == frames.begin() ? playback.startFrame : *std::prev(to);
    const float gap = to->t - from.t;
    // Between pictures at 0.40 and 0.50, a clock of 0.425 gives a share of 0.25. Two pictures of
    // the same time would divide by zero, so the later one is shown whole.
    arena->ApplyFrames(&from, *to, gap > 0 ? (playback.clock - from.t) / gap : 1);
}

void MatchRunner::ReplayImpact(const FrameImpact& impact) {
    const Vec3 point{impact.px, impact.py, impact.pz}, normal{impact.nx, impact.ny, impact.nz};
    if (impact.pieceId == TurnResult::BallId) {
        if (arena->Ball()) arena->Ball()->ReplayImpact(normal, impact.strength);
        if (impact.involvesScenery) Impacted(MatchImpact{point, impact.strength, nullptr, impact.involvesBall, true});
    } else if (PionView* pion = Piece(impact.pieceId)) {
        pion->BounceFromImpact(normal, impact.strength);
        Impacted(MatchImpact{point, impact.strength, pion, impact.involvesBall, false});
    }
}

// ---- A shot of the other phone, simulated here

void MatchRunner::ResolveSimulatedRemoteShot(float dt, bool settled) {
    if (remoteSource && remoteSource->HasTurnResult(State().turnIndex, simulation.ShotIndex())) {
        // A negative age means that no result was seen yet. From its arrival the simulation may
        // run on for remoteResultBlend, unless everything settles sooner.
        playback.resultAge = playback.resultAge < 0 ? 0 : playback.resultAge + dt;
        if (settled || playback.resultAge >= remoteResultBlend)
            BeginRemoteGlide(*TakeRemoteResult(), remoteGlideDuration);
        return;
    }
    if (!settled) return;
    playback.waited += dt;
    if (playback.waited < remoteResultTimeout) return;
    LogWarning("[MatchRunner] Terrain de l'adversaire jamais reçu : ce téléphone garde le sien.");
    CompleteResolution();
}

void MatchRunner::ForceOwnResolution() {
    playback.ownResolution = true;
}

// ---- The end of the other phone's shot

/// The result of the shot being resolved; older ones that came too late are dropped.
std::optional<TurnResult> MatchRunner::TakeRemoteResult() {
    TurnResult result;
    if (remoteSource && remoteSource->TryTakeTurnResult(State().turnIndex, simulation.ShotIndex(), result))
        return result;
    return {};
}

void MatchRunner::BeginRemoteGlide(TurnResult result, float seconds) {
    // The arena must read the result before the next line moves it away.
    if (arena) arena->BeginGlide(result);
    playback.glideResult = std::move(result);
    playback.glideTime = 0;
    playback.glideDuration = seconds;
    if (!arena) CompleteResolution();
}

void MatchRunner::AdvanceGlide(float dt) {
    playback.glideTime += dt;
    // A duration of zero ends the glide in its first step. The arena needs no check here, since
    // BeginRemoteGlide completes the shot itself when there is none.
    const float progress = playback.glideDuration > 0 ? playback.glideTime / playback.glideDuration : 1;
    arena->UpdateGlide(progress);
    if (progress >= 1) CompleteResolution();
}

void MatchRunner::ApplyRemoteGoal(int scoringSlot, int scorerPionId, int foulSlot) {
    simulation.RegisterFoul(foulSlot);
    // The foul is registered at once, but a goal that arrives ahead of its pictures is kept for
    // ResolvePlayedShot, so it isn't announced before it is seen.
    if (playback.playing && !PlaybackCaughtUp())
        playback.goal = {scoringSlot, scorerPionId};
    else
        RegisterRemoteGoal(scoringSlot, scorerPionId);
}

void MatchRunner::RegisterRemoteGoal(int scoringSlot, int scorerPionId) {
    // The phase must be read before RegisterGoal, which may change it. A goal that arrives in
    // another phase leaves goalScorerId alone.
    const bool inPlay = State().phase == MatchPhase::Aiming || State().phase == MatchPhase::Resolving;
    if (inPlay) goalScorerId = scorerPionId;
    if (arena) arena->Unfreeze();
    playback = {};
    simulation.RegisterGoal(scoringSlot, scorerPionId);
}

}  // namespace Vorlane::Match::Runtime
