/*
 * Drives the telemetry services from one step per frame. Each step runs waiting callbacks, follows
 * the focus and then compares the time with several deadlines, starting network work without
 * waiting for it. Setting a deadline to zero makes that work due at the next check, which is how a
 * login or a return to the game forces a refresh.
 */
#include "telemetry/MobileServicesRuntime.h"

#include "backend/BackendSession.h"
#include "backend/ServerLink.h"
#include "engine/Input.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/GameCrashReports.h"
#include "telemetry/MonetizationService.h"
#include "telemetry/PlayServices.h"
#include "telemetry/RewardedAdsService.h"
#include "telemetry/ServiceCallbacks.h"

namespace Vorlane {
namespace {

// RefreshEvery stays below the 300 seconds for which MonetizationService accepts a configuration,
// so a regular refresh can arrive before the old one expires.
constexpr double RefreshEvery = 240, RefreshSoon = 30, PreloadEvery = 30, StateEvery = 0.25;  // seconds
constexpr std::string_view Home = "Navigation";

}  // namespace

MobileServicesRuntime::MobileServicesRuntime() {
    The<BackendSession>().LoggedIn.Add(this, [this] { nextRefresh = nextPreload = 0; });
    Scenes::Loaded().Add(this, &MobileServicesRuntime::FollowScene);
}

// GameAnalytics comes first because its constructor logs the launch.
void MobileServicesRuntime::Begin() {
    The<GameAnalytics>();
    The<GameCrashReports>().Begin();
    PlayServices::UseThisDevice();
    PlayUpdates::Resume();
    Run();
}

// Listeners of Ending may still log events; SendNow comes last so that these are saved too.
void MobileServicesRuntime::End() {
    auto& analytics = The<GameAnalytics>();
    analytics.StartupInterrupted();
    Ending();
    analytics.SendNow();
}

Task<> MobileServicesRuntime::Run() {
    for (;;) {
        co_await NextFrame();
        Step();
    }
}

void MobileServicesRuntime::Step() {
    The<ServiceCallbacks>().Run();
    FollowFocus();
    const double now = Time::RealNow();
    auto& money = The<MonetizationService>();
    if (now >= nextRefresh && The<BackendSession>().IsLoggedIn() && The<ServerLink>().Available()) {
        // Moved ahead before the call, or every frame would ask again until the answer came.
        nextRefresh = now + RefreshEvery;
        RefreshConfiguration();
    }
    if (now >= nextState) {
        nextState = now + StateEvery;
        The<RewardedAdsService>().RefreshAvailability();
    }
    // Even when no video is left today: the privacy settings depend on it.
    if (money.Enabled() && !std::exchange(consentRequested, true)) The<RewardedAdsService>().UpdateConsent();
    // Loading may open the consent form, so not during a match.
    if (now >= nextPreload && Scenes::Active().Name() == Home && money.Enabled()) {
        nextPreload = now + PreloadEvery;
        The<RewardedAdsService>().Preload();
    }
}

// A request at 100 s sets the next to 340; if it fails at 105, that becomes 135. The minimum keeps
// an earlier deadline, such as the zero set by a login.
Task<> MobileServicesRuntime::RefreshConfiguration() {
    const bool received = co_await The<MonetizationService>().Refresh();
    if (!received) nextRefresh = std::min(nextRefresh, Time::RealNow() + RefreshSoon);
}

/// Sends when the game loses focus: the phone may kill it in the background.
void MobileServicesRuntime::FollowFocus() {
    if (std::exchange(focused, Input::Focused()) == focused) return;
    if (!focused) return The<GameAnalytics>().SendNow();
    // Step looks at this deadline right after FollowFocus, so the refresh can start in the same
    // frame.
    nextRefresh = 0;
    PlayUpdates::Resume();
}

// The crash context changes before anything is logged for the new scene. The milestones have no
// effect after the startup, so later visits to these scenes don't repeat them.
void MobileServicesRuntime::FollowScene(Scene& scene) {
    auto& analytics = The<GameAnalytics>();
    The<GameCrashReports>().SetScene(scene.Name());
    analytics.Screen(scene.Name());
    if (scene.Name() == "Start") analytics.StartupMilestone("start_screen", 9);
    if (scene.Name() != Home) return;
    analytics.StartupMilestone("navigation_loaded", 11);
}

}  // namespace Vorlane
