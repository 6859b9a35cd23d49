#include "online/Online.h"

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

/// Brings up what a wish to play leads to, whichever screen it came from.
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
    /// A game that was killed in a match goes back there as soon as it is at home and has a line.
    Task<> ReturnToMatches() {
        const auto isAtHome = [] {
            return Scenes::Active().Name() == LoadingCurtain::HomeScene && !LoadingCurtain::IsVisible();
        };
        for (;; co_await Delay(0.5f))
            if (!LiveMatch::Unfinished().empty() && isAtHome() && !The<OnlinePlay>().InMatch() &&
                co_await The<LiveChannel>().Need() && isAtHome())
                co_await The<OnlinePlay>().Resume();
    }

    /// One that is on its way out, as when the player leaves a search for a friend, counts as gone; one that begins
    /// the search itself is still being built.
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

    /// From a match that is off. As long as it was only announced, the player never left home.
    void ComeBack(bool ranked) {
        if (Matches::Expected() || Scenes::FindFirst<Match::Runtime::MatchRunner>()) Matches::Leave();
        Explain(ranked);
    }

    /// At once, over whichever page the player comes back to.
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
