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

/// Opens the search window, the match or a message when the state of OnlinePlay changes, whichever screen is open.
class OnlineUsher : public Tracked {
public:
    OnlineUsher() {
        auto& play = The<OnlinePlay>();
        play.Changed.Add(this, &OnlineUsher::Lead);
        play.Cancelled.Add(this, &OnlineUsher::ComeBack);
        The<VersionCheck>().UpdateNeeded.Add(
            this, [](const std::string& minimum) { Windows::Open(UpdateWindow::Name, minimum); });
        ReturnToMatches();
    }

private:
    /// Resumes an unfinished match as soon as the player is at home and the server is reachable.
    Task<> ReturnToMatches() {
        const auto isAtHome = [] {
            return Scenes::Active().Name() == LoadingCurtain::HomeScene && !LoadingCurtain::IsVisible();
        };
        for (;; co_await Delay(0.5f))
            if (!LiveMatch::Unfinished().empty() && isAtHome() && !The<OnlinePlay>().InMatch() &&
                co_await The<LiveChannel>().Need() && isAtHome())
                co_await The<OnlinePlay>().Resume();
    }

    /// Whether a search window is open. One that is closing doesn't count; one that is still being built does, because
    /// it may have started the search itself.
    static bool StageStands() {
        return std::ranges::any_of(Scenes::FindAll<SearchWindow>(Include::Inactive),
                                   [](const auto* stage) { return !stage->Closing(); });
    }

    void Lead() {
        const auto& play = The<OnlinePlay>();
        const bool staged = StageStands();
        if (play.OnStage() && !staged) Windows::Open(SearchWindow::Name);
        const bool reveals = staged && !play.Resumed();
        if (play.InMatch()) OnlineLead::Enter(reveals ? SearchWindow::RevealSeconds : 0.5f);
    }

    /// After a cancelled match. Before the match has loaded, the player is still at home and needn't leave anything.
    void ComeBack(bool ranked) {
        if (Matches::Expected() || Scenes::FindFirst<Match::Runtime::MatchRunner>()) Matches::Leave();
        Explain(ranked);
    }

    /// Tells the player about the cancelled match as soon as the home scene is visible.
    static Task<> Explain(bool ranked) {
        co_await Until(
            [] { return Scenes::Active().Name() == LoadingCurtain::HomeScene && !LoadingCurtain::IsVisible(); });
        Windows::Open("match-cancelled", ranked ? "ranked" : "");
    }
};

}  // namespace

void InstallOnlinePlay() {
    Windows::Register<SearchWindow>(SearchWindow::Name);
    Windows::Register<MatchCancelledWindow>("match-cancelled");
    Windows::Register<UpdateWindow>(UpdateWindow::Name);
    The<OnlineUsher>();
}

}  // namespace Vorlane
