/*
 * Carries the settings of a match across a scene change in static state. Set and Repeat mark the
 * last launch as pending and watch for the next scene. TryApply uses up that mark but keeps the
 * launch for Repeat, while the watch places the way back independently of it.
 */
#include "match_scene/MatchLaunchRequest.h"

#include <algorithm>
#include <utility>

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

/// Owns the wait for the next scene, so that it can be called off.
static EventOwner& SceneWatch() {
    static EventOwner watch;
    return watch;
}

static std::string ModeFor(OpponentKind opponent) {
    switch (opponent) {
        case OpponentKind::Ai: return "ai";
        case OpponentKind::LocalHotSeat: return "local_multiplayer";
        default: return "unknown";
    }
}

void MatchLaunchRequest::Set(MatchLaunch launch) {
    if (launch.gameMode.empty()) launch.gameMode = ModeFor(launch.opponent);
    // Everything but 1 becomes slot 0, so 2 gives 0 here.
    launch.localSlot = launch.localSlot == 1 ? 1 : 0;
    launch.returnDelay = std::max(launch.returnDelay, 0.0f);
    last = std::move(launch);
    pending = hasLast = true;
    AwaitScene();
}

bool MatchLaunchRequest::TryApply(MatchContext& context) {
    // The mark is cleared as it is read, so a second call returns false and leaves its context
    // untouched.
    if (!std::exchange(pending, false)) return false;
    context.localSlot = last.localSlot;
    context.opponentKind = last.opponent;
    context.gameMode = last.gameMode;
    context.serverManaged = last.serverManaged;
    context.teamIdSlot0 = last.teamIdSlot0;
    context.teamIdSlot1 = last.teamIdSlot1;
    context.teamNameSlot0 = last.teamNameSlot0;
    context.teamNameSlot1 = last.teamNameSlot1;
    context.playerNameSlot0 = last.playerNameSlot0;
    context.playerNameSlot1 = last.playerNameSlot1;
    return true;
}

bool MatchLaunchRequest::Repeat() {
    if (!hasLast) return false;
    pending = true;
    AwaitScene();
    return true;
}

void MatchLaunchRequest::CancelPending() {
    pending = hasLast = false;
    if (World::Exists()) Scenes::Loaded().Remove(&SceneWatch());
}

bool MatchLaunchRequest::TakeQueueRanked() {
    return std::exchange(QueueRankedOnReturn, false);
}

void MatchLaunchRequest::AwaitScene() {
    if (!World::Exists()) return;
    // Set or Repeat may run again before a scene loads; dropping the earlier subscription first
    // keeps the way back from being placed twice.
    Scenes::Loaded().Remove(&SceneWatch());
    Scenes::Loaded().Add(&SceneWatch(), [](Scene& scene) { PlaceReturn(scene); });
}

void MatchLaunchRequest::PlaceReturn(Scene& scene) {
    // The watch ends with the first scene that loads, even when no way back is placed there.
    Scenes::Loaded().Remove(&SceneWatch());
    if (!last.returnScene.empty() && PlaceWayBack) PlaceWayBack(scene, last);
}

}  // namespace Vorlane::Match::Runtime
