#include "shop/CardRow.h"

#include <algorithm>
#include <cmath>

#include "shop/DrawnCardLook.h"
#include "ui/GameUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr float Gap = 38, LineHeight = 60, SmallGap = 20;

Place Between(const Place& a, const Place& b, float share) {
    return {a.anchorMin, a.anchorMax, a.pivot, Lerp(a.position, b.position, share), Lerp(a.size, b.size, share)};
}

}  // namespace

void CardRow::Tile::Shine(Color tone) const {
    glow->SetColor(tone);
    rim->SetColor(tone);
}

CardRow& CardRow::Add(Component& parent, Place place) {
    ScrollView& view = Ui::Scroll(parent, "Cartes", place, false);
    auto& row = view.AddSibling<CardRow>();
    row.scroll = view;
    for (int i = 0; i < Count; ++i) {
        Rect& root = Ui::Group(*view.content, "Carte " + std::to_string(i + 1));
        Tile& tile = row.tiles[size_t(i)];
        tile.root = root;
        tile.glow = Ui::Box(root, "Lueur", {.place = Share(-0.7f, -0.22f, 1.7f, 1.3f), .sprite = Ui::SoftGlow()});
        tile.rim = Ui::Box(root, "Liseré", {.place = Fill(-14, LineHeight - 22, -14, -14), .radius = 38});
        tile.Shine(Color::Clear);
        tile.card = Ui::Group(root, "Portrait", Fill(0, LineHeight, 0, 0));
        DrawnCardLook::AddBack(*tile.card);
        tile.line =
            GameUi::Text(root, "Conversion",
                         {.size = 38, .smallest = 26, .place = FromBottom(0, LineHeight - 18, -8), .tags = true});
        auto& button = Ui::Box(root, "Toucher", {.color = Color::Clear, .catchesTouches = true}).AddSibling<Button>();
        button.Clicked.Add(&row, [&row, i] { row.Touched(i); });
    }
    row.Arrange();
    return row;
}

void CardRow::Arrange() {
    const Vec2 room = Get<Rect>()->Size();
    if (!scroll || room.x <= 0) return;
    cardSize.y = std::max(60.0f, room.y - LineHeight - 24);
    cardSize.x = cardSize.y * 2 / 3;
    stride = cardSize.x + Gap;
    left = std::max(20.0f, (room.x - cardSize.x) / 2);
    const float whole = 2 * left + cardSize.x + stride * (Count - 1);
    scroll->content->SetWidth(whole + (room.x - whole) * spread);
    for (int i = 0; i < Count; ++i) tiles[size_t(i)].root->Set(Between(InRow(i), SideBySide(i), spread));
    if (following) MoveTo(PlaceFor(active));
}

Place CardRow::InRow(int index) const {
    return {{0, 0.5f},
            {0, 0.5f},
            {0.5f, 0.5f},
            {left + cardSize.x / 2 + stride * float(index), 0},
            {cardSize.x, cardSize.y + LineHeight}};
}

/// In one line or two, whichever shows them larger.
Place CardRow::SideBySide(int index) const {
    const Vec2 room = Get<Rect>()->Size();
    auto widthIn = [room](int rows) {
        const float columns = float(Count / rows);
        const float wide = (room.x - SmallGap * (columns + 1)) / columns;
        const float high = (room.y - SmallGap * float(rows - 1)) / float(rows) - LineHeight - 10;
        return std::min(wide, high * 2 / 3);
    };
    const int rows = widthIn(1) >= widthIn(2) ? 1 : 2, columns = Count / rows;
    const Vec2 size{widthIn(rows), widthIn(rows) * 1.5f + LineHeight};
    const Vec2 step = size + Vec2(SmallGap);
    const float x = room.x / 2 + step.x * (float(index % columns) - float(columns - 1) / 2);
    const float y = -step.y * (float(index / columns) - float(rows - 1) / 2);
    return {{0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, {x, y}, size};
}

float CardRow::PlaceFor(int index) const {
    const float hidden = scroll->content->Size().x - Get<Rect>()->Size().x;
    return std::clamp(-stride * float(index) * (1 - spread), std::min(0.0f, -hidden), 0.0f);
}

void CardRow::MoveTo(float x) {
    placed = x;
    scroll->content->SetPosition({x, scroll->content->Where().position.y});
}

void CardRow::OnLateFrame() {
    if (!following || !scroll || std::abs(scroll->content->Where().position.x - placed) < 2) return;
    following = false;
    ScrolledAway();
}

Routine CardRow::Follow(int index) {
    active = index;
    if (!following) co_return;
    scroll->StopMovement();
    const float from = placed, to = PlaceFor(index);
    if (std::abs(to - from) < 1) co_return;
    const float seconds = UiExperiencePreferences::ReducedMotion() ? 0 : 0.35f;
    co_await Animate(seconds, [this, from, to](float k) {
        if (following) MoveTo(SmoothStep(from, to, k));
    });
}

Routine CardRow::SpreadOut(float seconds) {
    scroll->StopMovement();
    following = true;
    const float from = scroll->content->Where().position.x;
    co_await Animate(seconds, [this, from](float k) {
        spread = SmoothStep(k);
        Arrange();
        MoveTo(from * (1 - spread));
    });
}

Vec2 CardRow::MiddleOf(int index) const {
    const Place& place = tiles[size_t(index)].root->Where();
    return {place.position.x + scroll->content->Where().position.x - Get<Rect>()->Size().x / 2,
            place.position.y + LineHeight / 2};
}

}  // namespace Vorlane
