#pragma once
// The full-screen curtain behind which the game changes scene. Before a match it shows the briefing as a poster, waits
// for the pictures that the match needs and opens once the new scene has everybody in place. It never waits without an
// end: whatever fails leads on to the scene without it, to another try, or home.
//
//     LoadingCurtain::LoadScene("MatchSandbox");

#include <array>
#include <functional>
#include <memory>
#include <string>

#include "engine/Routine.h"
#include "engine/Task.h"
#include "engine/World.h"
#include "engine/ui/Canvas.h"

namespace Vorlane::Match::Runtime {

class BriefingPoster;

class LoadingCurtain : public Component {
public:
    static constexpr int Order = 6200;  // above everything else
    static constexpr float FadeInSeconds = 0.25f, MinimumSeconds = 2, HoldSeconds = 0.4f, FadeOutSeconds = 0.5f;
    static constexpr const char* HomeScene = "Navigation";

    /// An empty message stands for the usual one; a negative minimum for MinimumSeconds.
    static void LoadScene(const std::string& scene, const std::string& message = "", float minimumSeconds = -1);
    /// Covers or is about to cover the screen: pop-ups had better wait.
    static bool IsVisible();
    /// Gives up whatever is being prepared and shows the current scene at once.
    static void AbortPreparation();
    static void Show(const std::string& message = "");
    static void Hide(float seconds = -1);

    // --- filled by the meta game; an empty slot has a neutral meaning ---
    static inline std::function<bool()> SceneReady;  // the new scene may be seen; emptied before every load
    static inline std::function<Task<void>()> PrepareMedia;
    static inline std::function<bool(const std::string& key)> MediaReady;
    static inline std::function<void()> CancelMediaPreparation, ReleaseMedia;
    // An online match gives up after a time and some tries, since another player is waiting.
    static inline std::function<bool()> OnlinePreparation;
    static inline std::function<float()> OnlinePreparationStarted;  // real time
    static inline std::function<void(const std::string& reason)> PreparationFailed;
};

}  // namespace Vorlane::Match::Runtime
