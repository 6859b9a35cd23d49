#pragma once
#include "engine/Task.h"

namespace Vorlane {

class Scene;

/// Runs statistics, crash reports and rewarded videos in the background: `The<MobileServicesRuntime>()`. No frame ever
/// waits for them.
class MobileServicesRuntime : public Tracked {
public:
    MobileServicesRuntime();

    /// Logs the launch, so call it before anything else logs.
    void Begin();
    /// The game is closing: starts to send the last events without waiting for them.
    void End();
    Event<> Ending;

private:
    Task<> Run();
    void Step();
    void FollowFocus();
    void FollowScene(Scene& scene);
    Task<> RefreshConfiguration();

    double nextRefresh = 0, nextPreload = 0, nextState = 0;  // by Time::RealNow
    bool focused = true, consentRequested = false;
};

}  // namespace Vorlane
