#pragma once

#include "boot/LoadingPresentation.h"
#include "engine/Task.h"

namespace Vorlane {

/// Brings the game from its launch to its first real scene, step by step. Whoever has played on this phone gets in with
/// or without a server. A new player needs one: then a failed step waits until the server is back or the player tries
/// again.
class LoadingManager : public Component {
public:
    /// Home, or whatever stands in for it.
    static void OpenHome();

private:
    using Attempt = Task<bool> (LoadingManager::*)();
    struct Step {
        const char *key, *fallback;
        float weight;  // of the bar
        Attempt attempt;
    };
    static const std::vector<Step> StepsOfThePhone, StepsOfTheAccount;

    void OnStarted() override;
    void OnFrame() override;

    Task<> Run();
    Task<> RunStep(Step step);
    Task<> WaitForRetry(std::string reason);
    Task<> Finish();

    Task<bool> ReadSave();
    Task<bool> ReadLanguage();
    Task<bool> Continue();  // what needs no work of its own here
    Task<bool> ConnectPlayer();
    Task<bool> LoadSaves();
    Task<bool> PrepareSounds();
    Task<bool> FinishInterface();
    Task<> PrepareInterface();

    Ref<LoadingPresentation> screen;
    Task<> interface;
    float completedShare = 0, displayedShare = 0, barVelocity = 0;
    bool retryRequested = false;
};

}  // namespace Vorlane
