#include "online/OnlineRoom.h"

#include <algorithm>

#include "engine/TaskTools.h"
#include "engine/World.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "online/MatchCancelledWindow.h"
#include "online/OnlineLead.h"
#include "online/OnlinePlay.h"
#include "online/SearchWindow.h"
#include "online/UpdateWindow.h"
#include "online/VersionCheck.h"
#include "ui/Window.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain, Match::Runtime::Matches;

namespace {

/// Opens the search window, the match or a message when OnlinePlay needs it, whatever screen is open.
class OnlineNavigation : public Tracked {
public:
    OnlineNavigation() {
        auto& play = The<OnlinePlay>();
        play.Changed.Add(this, &OnlineNavigation::ShowSearch);
        The<LiveMatch>().Started.Add(this, &OnlineNavigation::EnterMatch);  // after OnlinePlay, which created it
        play.Cancelled.Add(this, &OnlineNavigation::ShowCancelled);
        The<VersionCheck>().UpdateNeeded.Add(
            this, [](const std::string& minimum) { Windows::Open(UpdateWindow::Name, minimum); });
        ResumeUnfinishedMatch();
    }

private:
    static bool IsAtHome() {
        return Scenes::Active().Name() == LoadingCurtain::HomeScene && !LoadingCurtain::IsVisible();
    }

    /// A match that waits for its player doesn't take them away from a purchase, a reward or a form: it opens when they
    /// are back on the home screen, on a page from which matches are played, or on one where they only look around.
    /// Gifts open by themselves after the game was restarted, so they don't count then.
    static bool MayResume() {
        if (!IsAtHome()) return false;
        const Window* top = Windows::Top();
        if (!top || !LiveMatch::UnfinishedWaits()) return true;
        const std::string& name = top->Name();
        constexpr const char* Pages[] = {"ranked", "local", "tournaments", "cup", "world_map", "collection", "ranking"};
        const bool restarted = The<LiveMatch>().StartedAt() == 0;
        return std::ranges::count(Pages, name) || (restarted && (name == "rewards" || name == "daily"));
    }

    /// Resumes an unfinished match as soon as the player is at home and the server is reachable.
    Task<> ResumeUnfinishedMatch() {
        while (true) {
            co_await Delay(0.5f);
            if (LiveMatch::Unfinished().empty() || !MayResume() || The<OnlinePlay>().InMatch()) continue;
            if (co_await The<LiveChannel>().ReconnectNow() && MayResume()) co_await The<OnlinePlay>().Resume();
        }
    }

    /// Whether a search window is open. One that is closing doesn't count; one that is still being built does, because
    /// it may have started the search itself.
    static bool SearchWindowIsOpen() {
        return std::ranges::any_of(Scenes::FindAll<SearchWindow>(Include::Inactive),
                                   [](const auto* window) { return !window->Closing(); });
    }

    void ShowSearch() {
        if (The<OnlinePlay>().WantsSearchWindow() && !SearchWindowIsOpen()) Windows::Open(SearchWindow::Name);
    }

    void EnterMatch() {
        const bool opponentIsShown = SearchWindowIsOpen() && !The<OnlinePlay>().Resumed();
        OnlineLead::Enter(opponentIsShown ? SearchWindow::OpponentSeconds : 0.5f);
    }

    /// After a cancelled match, or one that another phone has taken over. Before the match has loaded, the player is
    /// still at home and needn't leave anything.
    void ShowCancelled(const LiveMatch::CancelledMatch& match) {
        if (Matches::Expected() || Scenes::FindFirst<Match::Runtime::MatchRunner>()) Matches::Leave();
        ExplainCancelled(match);
    }

    /// Tells the player about the cancelled match as soon as the home scene is visible.
    static Task<> ExplainCancelled(LiveMatch::CancelledMatch match) {
        co_await Until(&IsAtHome);
        const bool ranked = match.start && OnlineResult{*match.start, {}}.Ranked();
        Windows::Open("match-cancelled", match.elsewhere
                                             ? "elsewhere"
                                             : std::string(ranked ? "ranked" : "") + (match.played ? " played" : ""));
    }
};

}  // namespace

void InstallOnlinePlay() {
    Windows::Register<SearchWindow>(SearchWindow::Name);
    Windows::Register<MatchCancelledWindow>("match-cancelled");
    Windows::Register<UpdateWindow>(UpdateWindow::Name);
    The<OnlineNavigation>();
}

}  // namespace Vorlane
