#pragma once

#include "boot/LoadingPresentation.h"
#include "engine/Task.h"

namespace Vorlane {

/// Runs the start-up steps, then opens the home or the start screen. With a saved profile, the game starts without the
/// server. A new player needs it: a failed step waits until the server is back or the player taps "retry".
class LoadingManager : public Component {
public:
    /// The curtain hides the home until it has loaded.
    static void OpenHome(bool withCurtain = false);

private:
    using Attempt = Task<bool> (LoadingManager::*)();
    struct Step {
        const char *key, *fallback;
        float weight;  // share of the progress bar
        Attempt attempt;
    };
    static const std::vector<Step> PhoneSteps, AccountSteps;

    void OnStarted() override;
    void OnFrame() override;

    Task<> Run();
    Task<> RunStep(Step step);
    Task<> WaitForRetry(std::string reason);
    Task<> Finish();

    Task<bool> ReadSave();
    Task<bool> Continue();  // for steps that only show their text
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
