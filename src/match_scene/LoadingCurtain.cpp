#include "match_scene/LoadingCurtain.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/VersusStage.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {

namespace {

/// A coroutine, so that an exception in PrepareMedia becomes a failed task.
Task<void> StartMedia() {
    if (!LoadingCurtain::PrepareMedia) co_return;
    if (const Task<void> media = LoadingCurtain::PrepareMedia(); media.Valid()) co_await media;
}

std::string Explain(const Task<void>& media) {
    const std::string why = media.Failed() ? media.FailureMessage() : "";
    return why.empty() ? Texts::Get("Loading_Interrupted", "Téléchargement interrompu.") : why;
}

bool ReadyToReveal() {
    if (LoadingCurtain::SceneReady && !LoadingCurtain::SceneReady()) return false;
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner) return true;
    const Task<>& lead = Matches::Preparation();
    return runner->PresentationReady() && (!lead.Valid() || lead.Done());
}

/// While an online match's lead waits for the other phone, its own timeout applies.
bool LeadAwaitsOpponent() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    const Task<>& lead = Matches::Preparation();
    return runner && Matches::Lead().AwaitedSince() && lead.Valid() && !lead.Done();
}

bool LeadFailed() {
    return Scenes::FindFirst<MatchRunner>() && Matches::Preparation().Failed();
}

}  // namespace

// ---- Called from outside

LoadingCurtain* LoadingCurtain::Instance() {
    return World::Exists() ? Scenes::FindFirst<LoadingCurtain>() : nullptr;
}

LoadingCurtain& LoadingCurtain::Ensure() {
    if (auto* curtain = Instance()) return *curtain;
    SceneObject& object = Ui::Root("Rideau de chargement", Layers::Curtain).Object();
    object.KeepAcrossScenes();
    return object.Add<LoadingCurtain>();
}

void LoadingCurtain::LoadScene(const std::string& scene, const std::string& message, float minimumSeconds) {
    if (scene.empty()) return LogWarning("[LoadingCurtain] Aucune scène à charger.");
    const bool briefed = scene != HomeScene && Matches::Plan().poster;
    const float usual = briefed ? MinimumSeconds : PlainSeconds;
    Ensure().Begin(scene, message, minimumSeconds < 0 ? usual : minimumSeconds);
}

bool LoadingCurtain::IsVisible() {
    const auto* curtain = Instance();
    return curtain && curtain->group->Alpha() > 0.001f;
}

bool LoadingCurtain::Covers() {
    const auto* curtain = Instance();
    return curtain && curtain->group->Alpha() >= 1;
}

void LoadingCurtain::AbortPreparation() {
    if (CancelMediaPreparation) CancelMediaPreparation();
    if (ReleaseMedia) ReleaseMedia();
    SceneReady = nullptr;
    Matches::TakeDownPoster();
    auto* curtain = Instance();
    if (!curtain) return;
    curtain->running.Stop();
    curtain->ShowQuestion(false);
    curtain->SetOpacity(0);
}

void LoadingCurtain::Show(const std::string& message) {
    auto& curtain = Ensure();
    curtain.running.Stop();
    curtain.message = message;
    curtain.RefreshContent();
    curtain.group->SetBlocksTouches(true);
    curtain.SetOpacity(1);
}

void LoadingCurtain::Hide(float seconds) {
    auto* curtain = Instance();
    if (!curtain) return;
    curtain->running.Stop();
    curtain->running = curtain->FadeOut(seconds < 0 ? FadeOutSeconds : seconds);
}

// ---- The way to the new scene

void LoadingCurtain::Begin(const std::string& toScene, const std::string& withMessage, float atLeast) {
    running.Stop();
    ShowQuestion(false);
    scene = toScene;
    message = withMessage;
    minimum = atLeast;
    const bool again = scene == Scenes::Active().Name() && Scenes::FindFirst<MatchRunner>();
    toMatch = again || Matches::Expected();
    started = Time::RealNow();
    shown = 0;
    running = ChangeScene();
}

Routine LoadingCurtain::ChangeScene() {
    RefreshContent();
    SetProgress(0);
    group->SetBlocksTouches(true);
    // Starts slightly visible. A curtain that is already up doesn't get lighter, and a poster that replaces the
    // search's doesn't fade in.
    const bool stands = Matches::Plan().poster && poster->Continues();
    const float from = stands ? 1 : std::max(group->Alpha(), 0.01f);
    co_await Animate(FadeInSeconds, [this, from](float k) { SetOpacity(std::max(from, k)); });

    co_await LoadMedia();
    co_await EnterScene();
    if (!succeeded) {
        if (StopFailedPreparation("presentation_failed")) co_return;
        GoHome();
        co_await EnterScene();
        if (!succeeded) co_return AbortPreparation();
    }
    co_await Open();
}

bool LoadingCurtain::Stuck() {
    const float now = PreparationProgress ? PreparationProgress() : 0;
    if (std::exchange(progress, now) != now) NoteProgress();
    return Time::RealNow() - lastProgress > LongestWait;
}

/// Loads the pictures that the match needs. Online, time and attempts are limited, since an opponent waits: then the
/// match begins without the missing ones. Otherwise the player may retry forever. A retry keeps waiting for a download
/// that is still running.
Routine LoadingCurtain::LoadMedia() {
    preparationStarted = toMatch ? Matches::Lead().AwaitedSince().value_or(Time::RealNow()) : Time::RealNow();
    answer = Answer::None;
    Task<void> media;
    for (int attempt = 1;; ++attempt) {
        if (!media.Valid() || media.Done()) media = StartMedia();
        NoteProgress();
        while (!media.Done() && !OnlineTimeIsUp() && !Stuck() && answer != Answer::Back) {
            SetProgress(0.08f);
            co_await NextFrame();
        }
        if (media.Succeeded()) co_return;
        if (OnlineTimeIsUp() || (Online() && attempt == OnlineAttempts)) break;
        Ask(answer == Answer::Back ? "" : Explain(media), Online() ? OnlineAttempts - attempt : -1);
        co_await Until([&] { return answer != Answer::None || OnlineTimeIsUp() || media.Succeeded(); });
        ShowQuestion(false);
        if (media.Succeeded()) co_return;
        if (answer != Answer::Retry) break;
        RefreshContent();
    }
    media.Error();  // marks the error as handled, also if the task fails later
    if (CancelMediaPreparation) CancelMediaPreparation();
    if (answer == Answer::Back) GoHome();
}

Routine LoadingCurtain::EnterScene() {
    succeeded = false;
    RefreshContent();  // after GoHome, it shows the way home
    SceneReady = nullptr;
    if (!Scenes::Exists(scene)) co_return LogWarning("[LoadingCurtain] Scène inconnue : " + scene);
    const SceneLoad load = Scenes::LoadAsync(scene);
    while (!load.Done()) {
        SetProgress(std::min(load.Progress() / 0.9f, MinimumShare()));
        co_await NextFrame();
    }
    if (load.Failed()) co_return;
    co_await NextFrame();
    NoteProgress();
    while (!ReadyToReveal()) {
        if (LeadFailed()) co_return;
        if (Stuck() && !LeadAwaitsOpponent()) {
            LogError("[LoadingCurtain] " + scene + " : jamais prête.");
            if (scene == HomeScene) break;  // there is nowhere else to go
            co_return;
        }
        SetProgress(0.94f);
        ShowWaitingForOpponent();
        co_await NextFrame();
    }
    Succeed();
}

/// After a few seconds without progress, tells the player that the opponent isn't ready.
void LoadingCurtain::ShowWaitingForOpponent() {
    constexpr float Unexplained = 3;
    if (Time::RealNow() - lastProgress > Unexplained && LeadAwaitsOpponent())
        SetStatus(Texts::Get("Online_WaitingOpponent", "En attente de l'adversaire…"));
}

Routine LoadingCurtain::Open() {
    // Pause until the pitch is visible, so that nobody loses time of their turn. Online, the server's clock runs on.
    const auto* match = Scenes::FindFirst<MatchRunner>();
    TimeScale::Holder pause;
    if (match && Matches::Lead().Pauses()) pause = TimeScale::Hold(this, 0);
    while (MinimumShare() < 1) {
        SetProgress(MinimumShare());
        co_await NextFrame();
    }
    SetProgress(1);
    co_await RealSeconds(HoldSeconds);
    pause.Release();
    co_await FadeOut(FadeOutSeconds);
    Matches::TakeDownPoster();
}

Routine LoadingCurtain::FadeOut(float seconds) {
    group->SetBlocksTouches(false);
    const float from = group->Alpha();
    co_await Animate(seconds, [this, from](float k) { SetOpacity(from * (1 - k)); });
}

float LoadingCurtain::MinimumShare() const {
    return minimum > 0 ? Clamp01(float(Time::RealNow() - started) / minimum) : 1;
}

// ---- When something fails

/// Whether another player waits for this phone.
bool LoadingCurtain::Online() const {
    return toMatch && Matches::Lead().AwaitedSince();
}

bool LoadingCurtain::OnlineTimeIsUp() const {
    return Online() && Time::RealNow() - preparationStarted >= LongestWait;
}

/// Cancels the match. Without a home scene, the current one is loaded again, since it may have shut down already.
void LoadingCurtain::GoHome() {
    if (ReleaseMedia) ReleaseMedia();
    Matches::Forget();
    message.clear();
    toMatch = false;
    scene = Scenes::Exists(HomeScene) ? HomeScene : Scenes::Active().Name();
}

/// In an online match, the lead decides what happens next; returns false in any other.
bool LoadingCurtain::StopFailedPreparation(const std::string& reason) {
    if (!Online()) return false;
    if (CancelMediaPreparation) CancelMediaPreparation();
    ShowQuestion(false);
    SetStatus(Texts::Get("Loading_Cancelled", "Chargement impossible. Annulation du match…"));
    running = {};  // LoadingFailed may load another scene
    Matches::Lead().LoadingFailed(reason);
    return true;
}

}  // namespace Vorlane::Match::Runtime
