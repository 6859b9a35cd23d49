#include "match_hud/NoticeColumn.h"

#include <algorithm>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "ui/MatchUi.h"
#include "ui/SafeAreaFitter.h"

namespace Vorlane::Match::Runtime {

NoticeColumn& NoticeColumn::Here() {
    if (auto* column = Scenes::FindFirst<NoticeColumn>(Include::Inactive)) return *column;
    Rect& safe = Ui::Group(MatchUi::Hud(), "Zone sure des avis");
    safe.AddSibling<SafeAreaFitter>();  // like the scoreboard above it
    return Ui::Group(safe, "Avis", Fill(0, 0, 0, UnderScoreboard)).AddSibling<NoticeColumn>();
}

void NoticeColumn::OnStarted() {
    runner = Scenes::FindFirst<MatchRunner>();
    group = AddSibling<CanvasGroup>();
    group->SetBlocksTouches(false);
}

void NoticeColumn::OnFrame() {
    constexpr float Translucent = 0.35f, PerSecond = 5;
    const auto* touch = runner->localSource.Get();
    const float wanted = touch && touch->Selected() ? Translucent : 1;
    group->SetAlpha(MoveTowards(group->Alpha(), wanted, PerSecond * Time::RealDelta()));
}

void NoticeColumn::ReserveSpace(int slot, float reach, float down) {
    reserved[size_t(slot)] = {reach, down};
}

/// Visible notices slide up when one above them disappears.
void NoticeColumn::OnLateFrame() {
    constexpr float Gap = 6, PerSecond = 900;
    float below = 0;
    for (SceneObject* notice : Object().Children()) {
        Rect* row = notice->Get<Rect>();
        const auto* fade = notice->Get<CanvasGroup>();
        const bool seen = notice->ActiveSelf() && (!fade || fade->Alpha() > 0);
        for (const Space& space : reserved)
            if (seen && space.down > 0 && row->Size().x / 2 > space.reach) below = std::min(below, -space.down);
        const float now = row->Where().position.y;
        const float y = seen && now < below ? MoveTowards(now, below, PerSecond * Time::RealDelta()) : below;
        if (y != now) row->SetPosition({row->Where().position.x, y});
        if (seen) below = y - row->Size().y - Gap;
    }
    used = -below;
}

}  // namespace Vorlane::Match::Runtime
