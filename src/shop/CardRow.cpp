/*
 * Builds ten face-down cards in a scroll view and computes where each one stands. Arrange() blends
 * a row and a grid by `spread`; once ArrangeAroundBest() has set flightTime to 0, ArrangeFlights()
 * takes over for good, since nothing sets it below 0 again. ScrollTo() records each position it
 * sets in scrolledTo, and OnLateFrame() compares the real position with it to tell the player's
 * scrolling from the row's own.
 */
#include "shop/CardRow.h"

#include <algorithm>
#include <cmath>

#include "ui/CollectibleCardView.h"

namespace Vorlane {
namespace {

constexpr float Gap = 38, SmallGap = 20;
constexpr float Head = 0.11f, Foot = 0.06f;  // space for what extends above and below a card, as a share of its width
// Height of a card with the space around it, per unit of width: 1.5 + 0.11 + 0.06 = 1.67, so a
// card 300 wide needs 501.
constexpr float Shape = 1.5f, Whole = Shape + Head + Foot;
constexpr float FlightSeconds = 0.35f, FlightStagger = 0.03f;

// Anchors and pivot are taken from `a` alone, so both places must share them, as those of all
// three layouts do.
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
    if (auto* mask = view.Get<RectMask>()) mask->Destroy();  // don't clip: cards continue beside a notch
    auto& row = view.AddSibling<CardRow>();
    row.scroll = view;
    for (int i = 0; i < Count; ++i) {
        Rect& root = Ui::Group(*view.content, "Carte " + std::to_string(i + 1));
        Tile& tile = row.tiles[size_t(i)];
        tile.root = root;
        tile.glow = Ui::Box(root, "Lueur", {.place = Share(-0.7f, -0.22f, 1.7f, 1.3f), .sprite = Ui::SoftGlow()});
        tile.rim = Ui::Box(root, "Liseré", {.place = Fill(-14), .radius = 38});
        tile.Shine(Color::Clear);
        tile.card = Ui::Group(root, "Portrait");
        CollectibleCardView::CreateBack(*tile.card);
        auto& button = Ui::Box(root, "Toucher", {.color = Color::Clear, .catchesTouches = true}).AddSibling<Button>();
        button.Clicked.Add(&row, [&row, i] { row.Touched(i); });
    }
    row.Arrange();
    return row;
}

void CardRow::Arrange() {
    const Vec2 room = Get<Rect>()->Size();
    // A rect change leads here too, so the scroll view may not be set yet, and without a width the
    // sizes below would be meaningless.
    if (!scroll || room.x <= 0) return;
    if (flightTime >= 0) return ArrangeFlights();
    const float threeWhole = (room.x - 4 * Gap) / 3;  // three cards fit: the one being turned and its neighbours
    cardSize.x = std::max(40.0f, std::min(room.y / Whole, threeWhole));
    cardSize.y = Shape * cardSize.x;
    stride = cardSize.x + Gap;
    // Centres the first card at scroll 0. In a room 1352 wide with enough height, cards are 400
    // wide, `left` is 476 and `stride` 438. The same margin on the right lets the last card reach
    // the middle at the end of the scroll range.
    left = std::max(20.0f, (room.x - cardSize.x) / 2);
    const float whole = 2 * left + cardSize.x + stride * (Count - 1);
    scroll->content->SetWidth(whole + (room.x - whole) * spread);
    for (int i = 0; i < Count; ++i) tiles[size_t(i)].root->Set(Between(RowPlace(i), GridPlace(i), spread));
    if (following) ScrollTo(ScrollFor(active));
}

Place CardRow::RowPlace(int index) const {
    return {{0, 0.5f},
            {0, 0.5f},
            {0.5f, 0.5f},
            {left + cardSize.x / 2 + stride * float(index), (Foot - Head) / 2 * cardSize.x},
            cardSize};
}

/// In one row or two, whichever gives larger cards.
Place CardRow::GridPlace(int index) const {
    // Both counts of rows are tried. In a room of 1352 × 668, one row allows a width of 113 and
    // two rows allow min(246, 194) = 194, so two rows win. A tie goes to one row.
    const Vec2 room = Get<Rect>()->Size();
    auto widthIn = [room](int rows) {
        const float columns = float(Count / rows);
        const float wide = (room.x - SmallGap * (columns + 1)) / columns;
        const float high = (room.y - SmallGap * float(rows - 1)) / float(rows);
        return std::min(wide, high / Whole);
    };
    const int rows = widthIn(1) >= widthIn(2) ? 1 : 2, columns = Count / rows;
    const Vec2 size = widthIn(rows) * Vec2(1, Shape), step = widthIn(rows) * Vec2(1, Whole) + Vec2(SmallGap);
    const float x = room.x / 2 + step.x * (float(index % columns) - float(columns - 1) / 2);
    const float y = -step.y * (float(index / columns) - float(rows - 1) / 2);
    return {{0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, {x, y}, size};
}

float CardRow::ScrollFor(int index) const {
    const float hidden = scroll->content->Size().x - Get<Rect>()->Size().x;
    // The inner min keeps the lower bound from exceeding 0 when the content is narrower than the
    // view, as std::clamp requires. At spread 1 the result is 0.
    return std::clamp(-stride * float(index) * (1 - spread), std::min(0.0f, -hidden), 0.0f);
}

void CardRow::ScrollTo(float x) {
    scrolledTo = x;
    scroll->content->SetPosition({x, scroll->content->Where().position.y});
}

void CardRow::OnLateFrame() {
    // Less than 2 units of difference doesn't count as scrolling. `following` is cleared before
    // the event, so it is raised once until something turns following on again.
    if (!following || !scroll || std::abs(scroll->content->Where().position.x - scrolledTo) < 2) return;
    following = false;
    ScrolledAway();
}

Routine CardRow::Follow(int index) {
    // Stored even when not following, so that Recentre() knows where to go.
    active = index;
    if (!following) co_return;
    scroll->StopMovement();
    const float from = scrolledTo, to = ScrollFor(index);
    if (std::abs(to - from) < 1) co_return;
    co_await Animate(0.35f, [this, index, from, to](float k) {
        // Tested at each step: an animation that the player or a later Follow() has overtaken
        // keeps running but moves nothing.
        if (following && active == index) ScrollTo(SmoothStep(from, to, k));
    });
}

void CardRow::Recentre() {
    following = true;
    // Accepts where the player has scrolled to. With the old value, OnLateFrame() would take the
    // difference for new scrolling and stop following again.
    scrolledTo = scroll->content->Where().position.x;
    Follow(active);
}

Routine CardRow::SpreadOut(float seconds) {
    scroll->StopMovement();
    following = true;
    const float from = scroll->content->Where().position.x;
    co_await Animate(seconds, [this, from](float k) {
        spread = SmoothStep(k);
        Arrange();
        // Must come after Arrange(), which scrolls to the active card while following. This fades
        // out the real starting position instead: from -1314 it is -657 at spread 0.5.
        ScrollTo(from * (1 - spread));
    });
}

Routine CardRow::ArrangeAroundBest(std::array<int, Count> bestFirst, Place place, bool immediately) {
    scroll->StopMovement();
    // Read before anything is moved. The scroll goes to 0 and the row to its new place, so adding
    // both shifts to the starting positions keeps the cards where they are on screen: one at 1990
    // with a scroll of -1314 starts from 676.
    const Vec2 moved(scroll->content->Where().position.x, Get<Rect>()->Where().position.y - place.position.y);
    for (int rank = 0; rank < Count; ++rank) {
        const int index = bestFirst[size_t(rank)];
        const Ref<Rect>& root = tiles[size_t(index)].root;
        flights[size_t(index)] = {rank, root->Where()};
        flights[size_t(index)].from.position += moved;
        root->Object().SetSiblingIndex(0);  // so that the large ones are drawn on top
    }
    // Set before the new place, because a rect change calls Arrange(), which must already choose
    // the flights.
    flightTime = 0;
    Get<Rect>()->Set(place);
    ArrangeFlights();
    const float seconds = FlightSeconds + FlightStagger * (Count - 1);
    co_await Animate(immediately ? 0 : seconds, [this, seconds](float k) {
        flightTime = k * seconds;
        ArrangeFlights();
    });
}

void CardRow::ArrangeFlights() {
    scroll->content->SetWidth(Get<Rect>()->Size().x);
    ScrollTo(0);
    for (int i = 0; i < Count; ++i) {
        const Flight& flight = flights[size_t(i)];
        // Rank 9 starts at 0 s and rank 0 at 9 × 0.03 = 0.27 s, landing at 0.62 s, the whole
        // length of the animation.
        const float since = flightTime - FlightStagger * float(Count - 1 - flight.rank);
        const float way = SmoothStep(Clamp01(since / FlightSeconds));
        tiles[size_t(i)].root->Set(Between(flight.from, OverviewPlace(flight.rank), way));
    }
}

/// Two large cards in the middle and four small ones on each side of them; on a tall screen the small ones are in one
/// row below.
Place CardRow::OverviewPlace(int rank) const {
    const Vec2 room = Get<Rect>()->Size();
    const bool tall = room.x < 1.9f * room.y, large = rank < 2;
    // Positions and widths below are in units of a room of 1920 × 1140 if tall, else 2050 × 770.
    // The smaller ratio makes them fit both ways.
    const float scale = tall ? std::min(room.x / 1920, room.y / 1140) : std::min(room.x / 2050, room.y / 770);
    // Negative for the two large cards, which don't use it. On a wide screen ranks 2 to 5 fill the
    // upper row from left to right and 6 to 9 the lower one.
    const int small = rank - 2;
    Vec2 at;
    if (large)
        at = tall ? Vec2(rank ? 227 : -227, 190) : Vec2(rank ? 243 : -243, -12);
    else if (tall)
        at = {234 * (float(small) - 3.5f), -374};
    else
        at = {std::array{-888, -632, 632, 888}[size_t(small % 4)], small < 4 ? 176 : -188};
    const float wide = large ? (tall ? 424 : 456) : (tall ? 218 : 216);
    return {{0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, Vec2(room.x / 2, 0) + scale * at, scale * wide * Vec2(1, Shape)};
}

Vec2 CardRow::MiddleOf(int index) const {
    const Place& place = tiles[size_t(index)].root->Where();
    return {place.position.x + scroll->content->Where().position.x - Get<Rect>()->Size().x / 2, place.position.y};
}

}  // namespace Vorlane
