/*
 * Takes the game from its first frame to the home or start screen, in weighted steps under a
 * progress bar. Run goes through two lists of steps; RunStep repeats each one until it succeeds or
 * the player must sign in, and pauses for a retry after a failure. Completed steps raise
 * completedShare, and OnFrame moves the visible bar after it. Finish waits for the bar and the
 * logo and then picks the scene.
 */
#include "boot/LoadingManager.h"

#include <algorithm>

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "boot/LogoFadeManager.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/UiWorld.h"
#include "match_scene/LoadingCurtain.h"
#include "player/AccountService.h"
#include "player/DataManager.h"
#include "player/LocalizationManager.h"
#include "telemetry/GameAnalytics.h"
#include "ui/SoundManager.h"

namespace Vorlane {
namespace {

// Real seconds.
constexpr float ShortestStep = 0.2f;  // long enough to read its text
// An attempt that takes longer counts as unsuccessful, and the player is offered a retry.
constexpr float LongestAttempt = 25;
constexpr float LongestWaitWithProfile = 3;  // the sign-in continues in the background
constexpr float BarSmoothing = 0.25f, LongestBarWait = 2;

}  // namespace

// The weights of both lists add up to 1: 0.15 here and 0.85 below. A new step must take its share
// from the others, or the bar is full too early.
const std::vector<LoadingManager::Step> LoadingManager::PhoneSteps{
    {"INIT_SAVELOCAL_LAUNCH", "Lecture de la sauvegarde...", 0.05f, &LoadingManager::ReadSave},
    {"INIT_LANG_LAUNCH", "Initialisation des langues...", 0.05f, &LoadingManager::Continue},
    {"INIT_BACKEND_LAUNCH", "Connexion au serveur...", 0.05f, &LoadingManager::Continue}};
const std::vector<LoadingManager::Step> LoadingManager::AccountSteps{
    {"INIT_CHECKUSER_LAUNCH", "Connexion du joueur...", 0.4f, &LoadingManager::ConnectPlayer},
    {"INIT_SAVE_LAUNCH", "Chargement des sauvegardes...", 0.35f, &LoadingManager::LoadSaves},
    {"INIT_AUDIO_LAUNCH", "Initialisation du son...", 0.05f, &LoadingManager::PrepareSounds},
    {"INIT_UI_LAUNCH", "Chargement de l'interface...", 0.05f, &LoadingManager::FinishInterface}};

void LoadingManager::OpenHome(bool withCurtain) {
    using Match::Runtime::LoadingCurtain;
    The<GameAnalytics>().StartupMilestone("profile_ready", 10);
    if (withCurtain)
        LoadingCurtain::LoadScene(LoadingCurtain::HomeScene, Texts::Get("LOADING_READY", "C'est prêt !"), 0);
    else
        Scenes::Load(LoadingCurtain::HomeScene);
}

void LoadingManager::OnStarted() {
    // Only good news counts: with |=, a report that the server is gone doesn't take back a request
    // already made.
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) { retryRequested |= available; });
    The<BackendSession>().LoggedIn.Add(this, [this] { retryRequested = true; });
    Run();
}

// The order matters: the texts need their language before the screen shows any, and the screen
// must exist before a step reports to it.
Task<> LoadingManager::Run() {
    co_await NextFrame();  // shows the logo before any slow work
    The<LocalizationManager>().Init();
    screen = LoadingPresentation::Install();
    screen->Retried.Add(this, [this] { retryRequested = true; });
    // Not awaited here, so it goes on beside the steps; FinishInterface waits for its end.
    interface = PrepareInterface();
    for (const Step& step : PhoneSteps) co_await RunStep(step);
    for (const Step& step : AccountSteps)
        if (!AccountSessionState::RequiresSignIn()) co_await RunStep(step);
    co_await Finish();
}

Task<> LoadingManager::RunStep(Step step) {
    auto& analytics = The<GameAnalytics>();
    analytics.StartupStepStarted(step.key);
    const double stepStart = Time::RealNow();
    double duration = 0;
    for (;;) {
        screen->SetFeedback(Texts::Get(step.key, step.fallback));
        const double attemptStart = Time::RealNow();
        const auto attempt = (this->*step.attempt)();
        // A step that is done at once skips the wait.
        if (!attempt.Done()) co_await WhenAny(attempt, Delay(LongestAttempt));
        if (attempt.Failed()) {
            LogWarning("[LoadingManager] Échec : " + attempt.FailureMessage());
            analytics.Log("startup_error", {{"reason", "pipeline_exception"}});
        }
        duration = Time::RealNow() - stepStart;  // without the pause for reading
        // An attempt that took 0.05 seconds waits another 0.15, so its text doesn't just flash by.
        if (const double left = ShortestStep - (Time::RealNow() - attemptStart); left > 0) co_await Delay(float(left));
        // A step can fail in two ways: by an exception, or by returning false. Both lead to the
        // retry below, with different messages.
        if (attempt.Succeeded() && attempt.Result()) break;
        if (AccountSessionState::RequiresSignIn()) break;  // signed out by another phone: continue to the start screen
        analytics.StartupRetry(false);
        co_await WaitForRetry(
            attempt.Failed() ? Texts::Get("LOADING_ERROR", "Une erreur est survenue.")
                             : AccountService::WhyNotSignedIn(Texts::Get("LOADING_OFFLINE", "Connexion impossible.")));
        analytics.StartupRetry(true);
    }
    analytics.StartupStepCompleted(step.key, duration * 1000);
    // Rounding could carry the sum just past 1.
    completedShare = std::min(1.0f, completedShare + step.weight);
}

Task<> LoadingManager::WaitForRetry(std::string reason) {
    // Cleared first, so that an older request doesn't end the pause before the player has seen the
    // reason. The retry button, a login or the server's return can set it again.
    retryRequested = false;
    screen->SetFeedback(reason);
    screen->ShowRetry(true);
    co_await Until([this] { return retryRequested; });
    screen->ShowRetry(false);
}

// --- the steps ---

Task<bool> LoadingManager::Continue() {
    co_return true;
}

/// After a sign-out, the game may have been killed before the save was cleared.
Task<bool> LoadingManager::ReadSave() {
    auto& save = The<GameSave>();
    if (AccountSessionState::RequiresSignIn() && !save.Data().signedOut) save.ForgetAccount();
    co_return true;
}

// Without a saved profile, the result of the sign-in decides. With one, the step succeeds after at
// most 3 seconds, whether or not the sign-in did, so that a player who is offline isn't held up.
Task<bool> LoadingManager::ConnectPlayer() {
    const auto connecting = The<BackendSession>().ConnectWithDevice(false);
    if (!The<GameSave>().Data().savedProfiles) co_return co_await connecting;
    co_await WhenAny(connecting, Delay(LongestWaitWithProfile));
    co_return true;
}

Task<bool> LoadingManager::LoadSaves() {
    // Without a saved profile the server matters more, so its state is checked anew before the
    // read.
    if (!The<GameSave>().Data().savedProfiles) co_await The<ServerLink>().CheckNow();
    co_return bool(co_await The<DataManager>().InitLocalAndCloud());
}

Task<bool> LoadingManager::PrepareSounds() {
    SoundManager::Here();
    co_return true;
}

Task<bool> LoadingManager::FinishInterface() {
    co_await interface.Ended();
    co_return true;
}

/// Prepares the interface's graphics in small parts while other steps wait, so that the animation stays smooth.
Task<> LoadingManager::PrepareInterface() {
    constexpr float between = 0.08f;
    // Goes on until PrepareDrawing reports that nothing is left. The pauses give frames to the
    // animation.
    for (int step = 0; UiWorld::PrepareDrawing(step); ++step) co_await Delay(between);
}

Task<> LoadingManager::Finish() {
    // Fills the bar even when steps were left out for a player who must sign in.
    completedShare = 1;
    screen->SetFeedback(Texts::Get("LOADING_READY", "C'est prêt !"));
    const double giveUp = Time::RealNow() + LongestBarWait;
    if (!LogoFadeManager::FadeToNextScene())
        co_await Until([this, giveUp] { return displayedShare >= 0.995f || Time::RealNow() >= giveUp; });
    // A scene change during the logo's animation would cut it short.
    co_await Until([] { return !LogoFadeManager::IsPlaying(); });
    if (The<DataManager>().HasClub())
        OpenHome();
    else
        Scenes::Load("Start");
}

void LoadingManager::OnFrame() {
    // There is no screen until Run has installed it, after the first frame.
    if (!screen) return;
    const float next = SmoothDamp(displayedShare, completedShare, barVelocity, BarSmoothing, Time::RealDelta());
    displayedShare = std::max(displayedShare, next);  // the bar never goes back
    screen->SetProgress(displayedShare);
}

}  // namespace Vorlane
