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
    The<NoticeService>().Changed.Add(this, &SocialNews::Follow);
}

void SocialNews::Follow() {
    constexpr int most = 99;
    const auto& service = The<NoticeService>();
    const int unseen = std::min(service.Unseen(), most);
    Badges::Set("notifications", unseen > 0 ? std::to_string(unseen) : "");

    const auto& notices = service.Current().notices;
    const auto open = std::ranges::find_if(notices, [&](const Notice& notice) { return service.IsOpen(notice); });
    if (open == notices.end() || open->id == newest) return;
    newest = open->id;
    Bring(open->content);
}

/// A challenge waits behind the bell during a match, a reveal or a payment. It may interrupt a search for any opponent.
bool SocialNews::MayDisturb() {
    const auto& online = The<OnlinePlay>();
    const Window* top = Windows::Top();
    const bool shows = top && top->IsShow();
    const bool free = online.MayBeCalledAway() || (!shows && !online.Waiting() && !online.InMatch());
    return Scenes::Active().Name() == "Navigation" && !Match::Runtime::LoadingCurtain::IsVisible() && free &&
           !Busy::Anywhere();
}

Task<> SocialNews::Bring(std::string challenge) {
    const std::string mine = newest;
    const auto& service = The<NoticeService>();
    const auto isOpen = [&] {
        return std::ranges::any_of(service.Current().notices,
                                   [&](const Notice& notice) { return notice.id == mine && service.IsOpen(notice); });
    };
    while (!MayDisturb()) {
        co_await Delay(0.2f);
        if (mine != newest || !isOpen()) co_return;
    }
    Windows::Open("challenge", challenge);
}

}  // namespace Vorlane
