#include "home/HomeScreen.h"

#include <algorithm>

#include "backend/BackendSession.h"
#include "backend/ServerLink.h"
#include "base/Texts.h"
#include "engine/Renderers.h"
#include "engine/TaskTools.h"
#include "home/HomeHeader.h"
#include "home/HomeRoom.h"
#include "home/HomeTabBar.h"
#include "home/PlayPage.h"
#include "match_scene/LoadingCurtain.h"
#include "player/AvatarService.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/GuideProgress.h"
#include "player/LuckyWheelService.h"
#include "player/RankedService.h"
#include "player/ResourceDownloads.h"
#include "player/RewardService.h"
#include "player/TournamentService.h"
#include "player/Wallet.h"
#include "telemetry/GameAnalytics.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/ScreenWake.h"
#include "ui/SoundManager.h"
#include "ui/StadiumGround.h"
#include "ui/Toast.h"
#include "ui/Window.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;
namespace {

/// Adds a component on its own canvas, within the safe area.
template <class T>
T& AddLayer(const char* name, int order) {
    Rect& safe = Ui::Group(Ui::Root(name, order), "Zone sure");
    safe.AddSibling<SafeAreaFitter>();
    return Ui::Group(safe, "Contenu").AddSibling<T>();
}

}  // namespace

void BuildNavigation(Scene& scene) {
    scene.Add("Camera").Add<Camera>().background = GameUi::Background;
    Canvas& canvas = Ui::Root("Accueil", 0);
    StadiumGround::Add(canvas);
    AddLayer<PlayPage>("Page jouer", Layers::Page - 10);
    AddLayer<HomeTabBar>("Barre des onglets", Layers::Tabs);
    AddLayer<HomeHeader>("Entete", Layers::Header);
    canvas.AddSibling<HomeScreen>();
}

bool HomeScreen::Leads(const std::string& place) {
    return Windows::Exists(place) || Scenes::Exists(place);
}

void HomeScreen::Go(const std::string& place) {
    if (Windows::Exists(place))
        Windows::Open(place);
    else if (Scenes::Exists(place))
        LoadingCurtain::LoadScene(place);
    else
        Toast::Show(Texts::Get("Home_Soon", "Bientôt disponible !"));
}

void HomeScreen::OnStarted() {
    SoundManager::Here().PlayMusic("ambiance_menu", 1.2f);
    ScreenWake::Hold();
    loading = Load();
    LoadingCurtain::SceneReady = [task = loading] { return task.Done(); };
    The<ServerLink>().AvailabilityChanged.Add(this, &HomeScreen::HearOfServer);
    The<BackendSession>().LoggedIn.Add(this, [this] { AskServer(0); });  // login may follow Load()'s timeout
}

/// The loading curtain opens when all requests have ended, successfully or not, or after the timeout: an unreachable
/// server must not keep anybody from playing.
Task<> HomeScreen::Load() {
    constexpr float longestWait = 3;  // seconds
    auto& data = The<DataManager>();
    if (!data.IsSaveLoaded()) co_await data.InitLocalAndCloud().Ended();
    co_await WhenAny(AskServer(15), Delay(longestWait));
    The<GameAnalytics>().NavigationReady();
    FollowGifts();
    AskUntilAnswered();
}

/// Loads everything that the home shows. A wallet that is at most `walletAge` seconds old isn't requested again.
Task<> HomeScreen::AskServer(double walletAge) {
    const auto collection = The<CollectionService>().EnsureLoaded();
    const auto wallet = The<Wallet>().RefreshIfOlderThan(walletAge);
    const auto account = The<AvatarService>().Refresh();
    const auto rewards = The<RewardService>().Refresh();
    co_await WhenAll(collection, wallet, account, rewards);
    The<ResourceDownloads>().Refresh();
    // Not awaited: the home works without them.
    if (Windows::Exists("ranked")) The<RankedService>().Refresh();
    if (Windows::Exists("tournaments")) The<TournamentService>().Refresh();
}

/// Retries with growing pauses until every service has loaded; otherwise the header would stay without the player's
/// money.
Task<> HomeScreen::AskUntilAnswered() {
    constexpr float longestPause = 300;  // seconds
    const auto answered = [] {
        return The<Wallet>().Loaded() && The<CollectionService>().Loaded() && The<AvatarService>().Loaded() &&
               The<RewardService>().Loaded() && (The<RankedService>().Loaded() || !Windows::Exists("ranked")) &&
               (The<TournamentService>().Loaded() || !Windows::Exists("tournaments"));
    };
    for (float pause = 5; !answered(); pause = std::min(2 * pause, longestPause)) {
        co_await Delay(pause);
        co_await AskServer(15);
    }
}

/// Refreshes wheel and gifts when the next free spin is due, and at least every 30 minutes.
Task<> HomeScreen::FollowGifts() {
    constexpr double soonest = 60, latest = 1800;  // seconds
    for (;;) {
        co_await The<LuckyWheelService>().EnsureFresh();
        co_await Delay(float(std::clamp(The<LuckyWheelService>().SecondsToNextSpin() + 5, soonest, latest)));
        The<RewardService>().Refresh();
    }
}

void HomeScreen::OnFrame() {
    if (Ready() && !Windows::Top() && !LoadingCurtain::IsVisible() && !The<GuideProgress>().explaining)
        Windows::OpenOffered();
}

void HomeScreen::HearOfServer(bool available) {
    if (!available) return Toast::Show(Texts::Get("Server_Lost", "Serveur injoignable. Nouvelle tentative…"));
    Toast::Show(Texts::Get("Server_Back", "Serveur de nouveau joignable."));
    AskServer(0);
    The<LuckyWheelService>().EnsureFresh();
}

void HomeScreen::OnDisabled() {
    ScreenWake::Release();
}

void HomeScreen::OnFocus(bool focused) {
    ScreenWake::OnApplicationFocus(focused, true);
    if (!focused || !Ready()) return;
    The<CollectionService>().ReadAgain();  // another phone may have changed this account
    AskServer(0);
    The<LuckyWheelService>().EnsureFresh();
}

}  // namespace Vorlane
