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

static bool IsSeen(const SceneObject& notice) {
    const auto* fade = notice.Get<CanvasGroup>();
    return notice.ActiveSelf() && (!fade || fade->Alpha() > 0);
}

float NoticeColumn::DepthBeyond(float reach) const {
    float depth = 0;
    for (const SceneObject* notice : Object().Children()) {
        const Place& row = notice->Get<Rect>()->Where();
        if (IsSeen(*notice) && std::abs(row.position.x) + row.size.x / 2 > reach)
            depth = std::max(depth, UnderScoreboard + row.size.y - row.position.y);
    }
    return depth;
}

void NoticeColumn::FindBall() {
    const Camera* camera = Camera::Main();
    const BallView* view = runner->arena ? runner->arena->Ball() : nullptr;
    ball.reset();
    if (!camera || !view) return;
    const Rect& column = *Get<Rect>();
    if (const auto place = column.ToLocal(Vec2(camera->WorldToScreen(view->Object().Position()))))
        ball = {place->x - column.Local().Centre().x, place->y - column.Local().YMax()};
}

/// The place nearest to the row that starts at `top` where a notice leaves the ball visible: to one side or, if it is
/// too wide for that, below the ball.
Vec2 NoticeColumn::BesideBall(Vec2 size, float top) const {
    constexpr float Space = 45, Corner = 170;  // around the ball's centre; for the menu's button
    const float reach = size.x / 2 + Space;
    const bool covered = ball && std::abs(ball->x) < reach && ball->y < top + Space && ball->y > top - size.y - Space;
    if (!covered) return {0, top};
    const float aside = ball->x - std::copysign(reach, ball->x);
    const bool fits = std::abs(aside) + size.x / 2 + Corner <= Get<Rect>()->Size().x / 2;
    return fits ? Vec2{aside, top} : Vec2{0, ball->y - Space};
}

bool NoticeColumn::Lasts(const Rect& row) const {
    return std::ranges::find(lasting, &row, &Ref<const Rect>::Get) != lasting.end();
}

/// Puts a notice that appears into the highest free row at once.
void NoticeColumn::Insert(SceneObject& notice) {
    Rect& row = *notice.Get<Rect>();
    const float height = row.Size().y + Gap;
    float top = 0;
    int index = 0;
    for (; index < visible; ++index) {
        const Place& next = Object().Children()[size_t(index)]->Get<Rect>()->Where();
        if (next.position.y <= top - height) break;
        top = std::min(top, next.position.y - next.size.y - Gap);
    }
    notice.SetSiblingIndex(index);
    row.SetPosition(Lasts(row) ? BesideBall(row.Size(), top) : Vec2{0, top});
}

/// Short notices stay where they have appeared, because somebody reads them. Those that last slide up when one above
/// them disappears.
void NoticeColumn::OnLateFrame() {
    constexpr float PerSecond = 900;
    if (runner->State().phase == MatchPhase::Aiming) FindBall();  // not while it rolls: notices would follow it
    const int before = std::exchange(visible, 0);
    const auto notices = Object().Children();  // the visible ones first, from top to bottom
    for (int i = 0; i < int(notices.size()); ++i) {
        SceneObject& notice = *notices[size_t(i)];
        if (!IsSeen(notice)) continue;
        i < before ? notice.SetSiblingIndex(visible) : Insert(notice);
        ++visible;
    }
    float below = 0;
    for (SceneObject* notice : notices.first(size_t(visible))) {
        Rect* row = notice->Get<Rect>();
        const bool lasts = Lasts(*row);
        const Vec2 now = row->Where().position;
        const Vec2 place = lasts ? BesideBall(row->Size(), below) : Vec2{0, std::min(now.y, below)};
        const float step = PerSecond * Time::RealDelta();
        const Vec2 next{MoveTowards(now.x, place.x, step),
                        now.y < place.y ? MoveTowards(now.y, place.y, step) : place.y};
        row->SetPosition(next);
        below = next.y - row->Size().y - Gap;
    }
    for (SceneObject* notice : notices.subspan(size_t(visible)))  // one may still appear in this frame
        notice->Get<Rect>()->SetPosition({0, below});
    used = -below;
}

}  // namespace Vorlane::Match::Runtime
