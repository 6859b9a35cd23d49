#include "match_hud/NoticeColumn.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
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

/// Finds the ball and the pieces of the side to play.
void NoticeColumn::FindWhatToShow() {
    constexpr float AroundBall = 70, AroundPiece = 50;
    toShow.clear();
    const Camera* camera = Camera::Main();
    if (!camera || !runner->arena) return;
    const Rect& column = *Get<Rect>();
    const auto add = [&](const Component& thing, float space) {
        if (const auto place = column.ToLocal(Vec2(camera->WorldToScreen(thing.Object().Position()))))
            toShow.push_back({{place->x - column.Local().Centre().x, place->y - column.Local().YMax()}, space});
    };
    if (const BallView* ball = runner->arena->Ball()) add(*ball, AroundBall);
    for (const PionView& pion : Living(runner->arena->pions))
        if (pion.ownerSlot == runner->State().activeSlot && pion.Object().Active()) add(pion, AroundPiece);
    std::ranges::sort(toShow, std::greater(), [](const Thing& thing) { return thing.place.y; });
}

bool NoticeColumn::Thing::IsCovered(Vec2 size, Vec2 notice) const {
    return std::abs(place.x - notice.x) < size.x / 2 + space && place.y < notice.y + space &&
           place.y > notice.y - size.y - space;
}

/// Where a notice that starts at `top` covers nothing that matters: beside it or, if it is too wide for that, below.
Vec2 NoticeColumn::ClearPlace(Vec2 size, float top) const {
    constexpr float Corner = 170;  // space for the menu's button
    Vec2 place{0, top};
    for (const Thing& thing : toShow) {  // from top to bottom
        if (!thing.IsCovered(size, place)) continue;
        const float reach = size.x / 2 + thing.space;
        const Vec2 aside{thing.place.x - std::copysign(reach, thing.place.x), place.y};
        const bool fits = std::abs(aside.x) + size.x / 2 + Corner <= Get<Rect>()->Size().x / 2;
        const auto isCovered = [&](const Thing& other) { return &other != &thing && other.IsCovered(size, aside); };
        if (fits && std::ranges::none_of(toShow, isCovered)) return aside;
        place.y = thing.place.y - thing.space;
    }
    return place;
}

/// Visible notices slide up when one above them disappears.
void NoticeColumn::OnLateFrame() {
    constexpr float Gap = 6, PerSecond = 900;
    if (runner->State().phase == MatchPhase::Aiming) FindWhatToShow();  // not while it moves: notices would follow it
    float below = 0;
    for (SceneObject* notice : Object().Children()) {
        Rect* row = notice->Get<Rect>();
        const auto* fade = notice->Get<CanvasGroup>();
        const bool seen = notice->ActiveSelf() && (!fade || fade->Alpha() > 0);
        for (const Space& space : reserved)
            if (seen && space.down > 0 && row->Size().x / 2 > space.reach) below = std::min(below, -space.down);
        const Vec2 now = row->Where().position, place = ClearPlace(row->Size(), below);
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
