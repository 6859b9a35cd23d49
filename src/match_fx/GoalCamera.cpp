/*
 * Zooms towards the net and slows the game down when a goal is scored, then eases back. ZoomToGoal
 * only sets the target and two countdowns; OnLateFrame runs them down in real time, as the slow
 * motion would otherwise prolong itself.
 */
#include "match_fx/GoalCamera.h"

#include <algorithm>
#include <cmath>

#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchRunner.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void GoalCamera::OnStarted() {
    camera = Get<Camera>();
    runner = Scenes::FindFirst<MatchRunner>();
    runner->Simulation().GoalScored.Add(this, [this](int slot, int) { ZoomToGoal(slot); });
}

void GoalCamera::ZoomToGoal(int scoringSlot) {
    if (!UiExperiencePreferences::CameraShake()) return;
    constexpr float TowardsMiddle = 1.25f;  // above 1, so that the net also moves towards the middle of the picture
    const Vec3 goal = runner->arena->GoalOf(scoringSlot)->Object().Position();
    camera->zoomCentre = camera->PlaceInPicture(goal) * TowardsMiddle;
    slow = TimeScale::Hold(this, 0.25f);
    slowLeft = SlowSeconds;
    // The push ends early enough to leave 0.7 s for the way back: a celebration of 2 s pushes for
    // 1.3 s. A very short one still pushes as long as the slow motion lasts.
    pushLeft = std::max(runner->Config().goalCelebrationDuration - BackSeconds, SlowSeconds);
}

void GoalCamera::OnLateFrame() {
    if (slow.Active() && (slowLeft -= Time::RealDelta()) <= 0) slow.Release();
    constexpr float Zoom = 1.3f, PushTime = 0.22f;  // seconds to get nearly there, and back
    pushLeft = std::max(0.0f, pushLeft - Time::RealDelta());
    const bool cheers = runner->State().phase == MatchPhase::Goal && UiExperiencePreferences::CameraShake();
    const float wanted = cheers && pushLeft > 0 ? Zoom : 1;
    // An exact comparison works because the end of this method assigns the wanted value itself,
    // not something close to it.
    if (camera->zoom == wanted) return;
    camera->zoom = SmoothDamp(camera->zoom, wanted, velocity, PushTime, Time::RealDelta());
    const bool nearly = std::abs(camera->zoom - wanted) <= 2e-4f;  // less than a pixel
    if (!nearly && runner->State().phase != MatchPhase::Aiming) return;
    camera->zoom = wanted;  // the picture must stand still for aiming
    velocity = 0;
}

}  // namespace Vorlane::Match::Runtime
