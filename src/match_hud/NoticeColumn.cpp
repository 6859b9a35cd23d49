#include "match_hud/NoticeColumn.h"

#include <algorithm>
#include <cmath>

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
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

std::optional<Vec2> NoticeColumn::BallPlace() const {
    const Camera* camera = Camera::Main();
    const BallView* rolling = runner->arena ? runner->arena->Ball() : nullptr;
    if (!camera || !rolling) return {};
    const Rect& column = *Get<Rect>();
    const auto place = column.ToLocal(Vec2(camera->WorldToScreen(rolling->Object().Position())));
    if (!place) return {};
    return Vec2(place->x - column.Local().Centre().x, place->y - column.Local().YMax());
}

/// Where a notice that starts at `top` leaves the ball free: beside it or, if it is too wide for that, below.
Vec2 NoticeColumn::OffBall(Vec2 size, float top) const {
    constexpr float Clear = 70, Corner = 170;  // space around the ball, and for the menu's button
    const float reach = size.x / 2 + Clear;
    if (!ball || std::abs(ball->x) >= reach || ball->y > top + Clear || ball->y < top - size.y - Clear) return {0, top};
    const float aside = ball->x - std::copysign(reach, ball->x);
    const bool fits = std::abs(aside) + size.x / 2 + Corner <= Get<Rect>()->Size().x / 2;
    return fits ? Vec2(aside, top) : Vec2(0, ball->y - Clear);
}

/// Visible notices slide up when one above them disappears.
void NoticeColumn::OnLateFrame() {
    constexpr float Gap = 6, PerSecond = 900;
    if (runner->State().phase == MatchPhase::Aiming) ball = BallPlace();  // not while it rolls: they would follow it
    float below = 0;
    for (SceneObject* notice : Object().Children()) {
        Rect* row = notice->Get<Rect>();
        const auto* fade = notice->Get<CanvasGroup>();
        const bool seen = notice->ActiveSelf() && (!fade || fade->Alpha() > 0);
        for (const Space& space : reserved)
            if (seen && space.down > 0 && row->Size().x / 2 > space.reach) below = std::min(below, -space.down);
        const Vec2 now = row->Where().position, place = OffBall(row->Size(), below);
        const float step = PerSecond * Time::RealDelta();
        const Vec2 next = seen ? Vec2(MoveTowards(now.x, place.x, step),
                                      now.y < place.y ? MoveTowards(now.y, place.y, step) : place.y)
                               : place;
        if (next != now) row->SetPosition(next);
        if (seen) below = next.y - row->Size().y - Gap;
    }
    used = -below;
}

}  // namespace Vorlane::Match::Runtime
