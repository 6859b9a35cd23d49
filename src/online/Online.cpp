#include "online/Online.h"

#include "engine/World.h"
#include "match_scene/Matches.h"
#include "online/MatchCancelledWindow.h"
#include "online/OnlineLead.h"
#include "online/OnlinePlay.h"
#include "online/SearchWindow.h"
#include "online/UpdateWindow.h"
#include "online/VersionCheck.h"
#include "ui/Window.h"

namespace Vorlane {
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
    }

private:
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
