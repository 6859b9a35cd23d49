#pragma once
#include "engine/Task.h"

namespace Vorlane {

class Scene;

/// Keeps statistics, crash notes and videos going, beside the game: `The<MobileServicesRuntime>()`. A few comparisons a
/// frame; whatever answers slowly or never is waited for by nobody.
class MobileServicesRuntime : public Tracked {
public:
    MobileServicesRuntime();

    /// Notes the launch, before anything else is told.
    void Begin();
    /// The player closes the game. What can still be told goes out, but nobody waits for it.
    void End();
    Event<> Ending;

private:
    Task<> Run();
    void Step();
    void FollowFocus();
    void FollowScene(Scene& scene);
    Task<> RefreshConfiguration();

    double nextRefresh = 0, nextPreload = 0, nextState = 0;  // by Time::SinceStart
    bool focused = true, consentRequested = false;
};

}  // namespace Vorlane
