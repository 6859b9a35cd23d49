#include "home/HomeScreen.h"

#include <algorithm>

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "backend/ServerLink.h"
#include "base/Texts.h"
#include "engine/TaskTools.h"
#include "match_scene/LoadingCurtain.h"
#include "online/OnlinePlay.h"
#include "player/AvatarService.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/GuideProgress.h"
#include "player/LuckyWheelService.h"
#include "player/NoticeService.h"
#include "player/RankedService.h"
#include "player/ResourceDownloads.h"
#include "player/RewardService.h"
#include "player/TournamentService.h"
#include "player/Wallet.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/PlayServices.h"
#include "ui/ScreenWake.h"
#include "ui/SoundManager.h"
#include "ui/Toast.h"
#include "ui/Window.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;

bool HomeScreen::CanOpen(const std::string& name) {
    return Windows::Exists(name) || Scenes::Exists(name);
}

void HomeScreen::Open(const std::string& name) {
    if (Windows::Exists(name))
        Windows::Open(name);
    else if (Scenes::Exists(name))
        LoadingCurtain::LoadScene(name);
    else
        Toast::Show(Texts::Get("Home_Soon", "Bientôt disponible !"));
}

void HomeScreen::OnStarted() {
    SoundManager::Here().PlayMusic("ambiance_menu", 1.2f);
    ScreenWake::Hold();
    loading = Load();
    LoadingCurtain::SceneReady = [task = loading] { return task.Done(); };
    The<ServerLink>().AvailabilityChanged.Add(this, &HomeScreen::HandleAvailability);
    The<BackendSession>().LoggedIn.Add(this, [this] { Refresh(0); });  // login may follow Load()'s timeout
}

/// The loading curtain opens when all requests have ended, successfully or not, or after the timeout: an unreachable
/// server must not keep anybody from playing.
Task<> HomeScreen::Load() {
    constexpr float longestWait = 3;  // seconds
    auto& data = The<DataManager>();
    if (!data.IsSaveLoaded()) co_await data.InitLocalAndCloud().Ended();
    co_await WhenAny(Refresh(15), Delay(longestWait));
    The<GameAnalytics>().NavigationReady();
    KeepGiftsFresh();
    RefreshUntilLoaded();
}

/// Loads everything that the home shows. A wallet that is at most `walletAge` seconds old isn't requested again.
Task<> HomeScreen::Refresh(double walletAge) {
    const auto collection = The<CollectionService>().EnsureLoaded();
    const auto wallet = The<Wallet>().RefreshIfOlderThan(walletAge);
    const auto account = The<AvatarService>().Refresh();
    const auto rewards = The<RewardService>().Refresh();
    co_await WhenAll(collection, wallet, account, rewards);
    // Not awaited: the home works without them.
    The<ResourceDownloads>().Refresh();
    if (Windows::Exists("ranked")) The<RankedService>().Refresh();
    if (Windows::Exists("tournaments")) The<TournamentService>().Refresh();
}

/// Retries with growing pauses until every service has loaded; otherwise the header would stay without the player's
/// money.
Task<> HomeScreen::RefreshUntilLoaded() {
    constexpr float longestPause = 300;  // seconds
    const auto loaded = [] {
        return The<Wallet>().Loaded() && The<CollectionService>().Loaded() && The<AvatarService>().Loaded() &&
               The<RewardService>().Loaded() && (The<RankedService>().Loaded() || !Windows::Exists("ranked")) &&
               (The<TournamentService>().Loaded() || !Windows::Exists("tournaments"));
    };
    for (float pause = 5; !loaded(); pause = std::min(2 * pause, longestPause)) {
        co_await Delay(pause);
        co_await Refresh(15);
    }
}

/// Refreshes wheel and gifts when the next free spin is due, and at least every 30 minutes.
Task<> HomeScreen::KeepGiftsFresh() {
    constexpr double soonest = 60, latest = 1800;  // seconds
    for (;;) {
        co_await The<LuckyWheelService>().EnsureFresh();
        co_await Delay(float(std::clamp(The<LuckyWheelService>().SecondsToNextSpin() + 5, soonest, latest)));
        The<RewardService>().Refresh();
    }
}

void HomeScreen::OnFrame() {
    // The first window opens together with the loading curtain, or the home would flash up before it.
    const bool opens = !seen && !LoadingCurtain::Covers(), covered = LoadingCurtain::IsVisible();
    seen = seen || opens;
    if ((covered && !opens) || !Ready() || Windows::Top() || The<GuideProgress>().explaining ||
        The<OnlinePlay>().EntersMatch())
        return;
    Windows::OpenOffered();
    if (!covered && !Windows::Top()) The<PlayReview>().TryRequest();
}

void HomeScreen::HandleAvailability(bool available) {
    if (!available) return Toast::Show(Texts::Get("Server_Lost", "Serveur injoignable. Nouvelle tentative…"));
    Toast::Show(Texts::Get("Server_Back", "Serveur de nouveau joignable."));
    Refresh(0);
    The<LuckyWheelService>().EnsureFresh();
}

void HomeScreen::OnDisabled() {
    ScreenWake::Release();
}

void HomeScreen::OnFocus(bool focused) {
    ScreenWake::OnApplicationFocus(focused, true);
    if (!focused || !Ready()) return;
    // Another phone may have changed this account.
    The<CollectionService>().ReadAgain();
    The<NoticeService>().ReadAgain();
    The<GameSave>().Sync();
    Refresh(0);
    The<LuckyWheelService>().EnsureFresh();
}

}  // namespace Vorlane
