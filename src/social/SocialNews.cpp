/*
 * Reacts to each change of the notices: it updates the badge, then looks for an open challenge
 * that it hasn't handled yet. Such a challenge starts a task that waits for a free moment before
 * it opens the window. The id in lastChallenge ties both together, as a task gives up once it no
 * longer matches.
 */
#include "social/SocialNews.h"

#include <algorithm>

#include "engine/TaskTools.h"
#include "match_scene/LoadingCurtain.h"
#include "online/OnlinePlay.h"
#include "player/NoticeService.h"
#include "ui/Badges.h"
#include "ui/Busy.h"
#include "ui/Window.h"

namespace Vorlane {

SocialNews::SocialNews() {
    The<NoticeService>().Changed.Add(this, &SocialNews::HandleNotices);
    // Clearing the id also ends a task that still waits for the former account's challenge.
    The<BackendSession>().AccountChanged.Add(this, [this](bool) { lastChallenge.clear(); });
    // The server has deleted the challenges that the match answers.
    The<LiveMatch>().Started.Add(this, [] { The<NoticeService>().ReadAgain(); });
}

void SocialNews::HandleNotices() {
    constexpr int most = 99;
    const auto& service = The<NoticeService>();
    const int unseen = std::min(service.Unseen(), most);
    Badges::Set("notifications", unseen > 0 ? std::to_string(unseen) : "");

    const auto& notices = service.Current().notices;
    const auto open = std::ranges::find_if(notices, [&](const Notice& notice) { return service.IsOpen(notice); });
    // Notices can change while the same challenge is open. Without this test, each change would
    // start another waiting task.
    if (open == notices.end() || open->id == lastChallenge) return;
    lastChallenge = open->id;
    OpenWhenFree(open->content);
}

/// Not during a match, a reveal or a payment. A search for any opponent may be interrupted.
bool SocialNews::MayInterrupt() {
    const auto& online = The<OnlinePlay>();
    const Window* top = Windows::Top();
    const bool idle = !online.Waiting() && !online.InMatch() && !(top && top->DelaysNotices());
    return (idle || online.MayBeInterrupted()) && !Busy::Anywhere() && Scenes::Active().Name() == "Navigation" &&
           !Match::Runtime::LoadingCurtain::IsVisible();
}

Task<> SocialNews::OpenWhenFree(std::string challenge) {
    // Copied, because lastChallenge may change during the waits below.
    const std::string id = lastChallenge;
    const auto& service = The<NoticeService>();
    const auto isOpen = [&] {
        return std::ranges::any_of(service.Current().notices,
                                   [&](const Notice& notice) { return notice.id == id && service.IsOpen(notice); });
    };
    while (!MayInterrupt()) {
        co_await Delay(0.2f);
        // Checked after each wait: the challenge may have been replaced or closed meanwhile.
        if (id != lastChallenge || !isOpen()) co_return;
    }
    Windows::Open("challenge", challenge);
}

}  // namespace Vorlane
