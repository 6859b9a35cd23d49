#include "online/Online.h"

#include "engine/TaskTools.h"
#include "engine/World.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "online/MatchCancelledWindow.h"
#include "online/OnlineLead.h"
#include "online/OnlinePlay.h"
#include "online/SearchWindow.h"
#include "online/UpdateWindow.h"
#include "online/VersionCheck.h"
#include "ui/Window.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;

namespace {

/// Brings up what a wish to play leads to, whichever screen it came from.
class OnlineUsher : public Tracked {
public:
    OnlineUsher() {
        auto& play = The<OnlinePlay>();
        play.Changed.Add(this, &OnlineUsher::Lead);
        play.Cancelled.Add(this, [](bool ranked) {
            Match::Runtime::Matches::Leave();
            Windows::Offer("match-cancelled", ranked ? "ranked" : "");
        });
        The<VersionCheck>().UpdateNeeded.Add(
            this, [](const std::string& minimum) { Windows::Open(UpdateWindow::Name, minimum); });
        ReturnToMatches();
    }

private:
    /// A game that was killed in a match goes back there as soon as it is at home and has a line.
    Task<> ReturnToMatches() {
        const auto possible = [] {
            return !LiveMatch::Unfinished().empty() && The<LiveChannel>().IsOpen() &&
                   Scenes::Active().Name() == LoadingCurtain::HomeScene && !LoadingCurtain::IsVisible();
        };
        for (;;) {
            if (possible()) co_await The<OnlinePlay>().Resume();
            co_await Delay(0.5f);
        }
    }

    void Lead() {
        const auto& play = The<OnlinePlay>();
        if (Scenes::FindFirst<SearchWindow>(Include::Inactive)) return;  // it follows by itself
        if (play.OnStage()) Windows::Open(SearchWindow::Name);
        if (play.InMatch()) OnlineLead::Enter(0.5f);  // an accepted challenge has no stage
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
