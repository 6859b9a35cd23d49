/*
 * Keeps one `Cell` per item but creates screen elements only for those near the visible area.
 * `SetCount` and size changes merely mark the layout as outdated; the next `OnLateFrame` arranges
 * the cells and then fills them. `Setup` must run before anything else, because the other methods
 * use the scroll view and the status group it creates.
 */
#include "ui/List.h"

#include <algorithm>
#include <utility>

#include "base/Texts.h"
#include "ui/Busy.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"
#include "ui/Toast.h"

namespace Vorlane {

void ListView::Setup(const ListOptions& wanted) {
    options = wanted;
    scroll = Ui::Scroll(*this, "Defilement");
    FadingListEdge::Add(*scroll);
    status = Ui::Group(*this, "Etat");
}

// Clears the old status first, so that spinner, error and empty text never pile up. For `Ready`,
// call `SetCount` before this: the empty text depends on the number of cells.
void ListView::Show(State state) {
    GameUi::Clear(*status);
    if (state == State::Loading)
        Spinner::Add(*status, 110);
    else if (state == State::Failed)
        ShowFailure();
    else if (cells.empty() && !options.empty.empty())
        GameUi::Text(*status, "Vide", {.text = options.empty, .place = Fill(60), .color = GameUi::Muted, .wrap = true});
}

void ListView::ShowFailure() {
    GameUi::Text(*status, "Message",
                 {.text = Texts::Get("UI_ListUnavailable", "Chargement impossible. Vérifie ta connexion."),
                  .place = Place{{0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}, {0, 80}, {-40, 120}},
                  .color = GameUi::Muted,
                  .wrap = true});
    auto& button = GameUi::Button(
        *status, "Réessayer",
        {.text = Texts::Get("UI_Retry", "RÉESSAYER"), .size = 46, .place = At(Anchor::Centre, {440, 130}, {0, -60})});
    button.Clicked.Add(this, &ListView::RetryForPlayer);
}

/// Without a network, the same text comes back at once: only the toast shows that the tap did something.
Task<> ListView::RetryForPlayer() {
    Toast::ShowFailure(co_await Retry());
}

// Drops all cells, even when the count is unchanged; `FillNear` recreates those needed from the
// new items.
void ListView::SetCount(int items, bool keepPlace) {
    for (Cell& cell : cells)
        if (cell.rect) cell.rect->Object().Destroy();
    cells.assign(size_t(items), {});
    arranged = false;
    refilled = keepPlace;
    if (!keepPlace) scroll->SetPosition({0, 1});
}

void ListView::Refresh(int index) {
    // An unfilled cell needs nothing: it reads the current item when it is filled.
    if (index < 0 || index >= int(cells.size()) || !cells[size_t(index)].filled) return;
    Cell& cell = cells[size_t(index)];
    GameUi::Clear(*cell.rect);
    FillCell(*cell.rect, index);
}

void ListView::OnLateFrame() {
    if (!arranged) Arrange();
    FillNear();
}

void ListView::Arrange() {
    const float width = Get<Rect>()->Size().x;
    // Without a width yet, `arranged` stays false and the next frame tries again.
    if (width <= 0) return;
    arranged = true;
    // The last column has no gap after it, hence the extra gap in the sum: with a width of 1000,
    // cells of 300 and gaps of 18, 1018 / 318 gives 3 columns.
    columns = options.columns > 0
                  ? options.columns
                  : std::max(1, int((width + options.gap.x) / std::max(1.0f, options.cell.x + options.gap.x)));
    const float share = (width - options.gap.x * float(columns - 1)) / float(columns);
    // A given cell width is an upper limit: cells shrink if the columns wouldn't fit otherwise.
    cellSize = {options.cell.x > 0 ? std::min(options.cell.x, share) : share, options.cell.y};
    // Rounds up: 7 items in 3 columns need 3 rows.
    const int rows = (int(cells.size()) + columns - 1) / columns;
    scroll->content->SetHeight(
        std::max(0.0f, float(rows) * (cellSize.y + options.gap.y) - options.gap.y + options.foot));
    for (size_t i = 0; i < cells.size(); ++i)
        if (cells[i].rect) cells[i].rect->Set(CellPlace(int(i)));
    // While the list is empty, `firstWanted` is kept for the first layout that has items; after
    // that it is used once, so later layouts don't scroll again.
    if (cells.empty() || firstWanted == 0) return;
    const int wanted = std::min(std::exchange(firstWanted, 0), int(cells.size()) - 1);
    scroll->content->SetPosition({0, -CellPlace(wanted).position.y});
}

Place ListView::CellPlace(int index) const {
    // Centres the full grid, so an incomplete last row still starts at the left: 3 columns of 300
    // with gaps of 18 are 936 wide, and their centres lie at -318, 0 and 318.
    const float wide = float(columns) * (cellSize.x + options.gap.x) - options.gap.x;
    const Vec2 at(float(index % columns) * (cellSize.x + options.gap.x) - wide / 2 + cellSize.x / 2,
                  -float(index / columns) * (cellSize.y + options.gap.y));
    return Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, at, cellSize};
}

float ListView::Visible(int index) const {
    if (index < 0 || index >= int(cells.size())) return 0;
    const float above = -CellPlace(index).position.y - scroll->content->Where().position.y;
    // The part covered by the foot counts as hidden: in a view of 1000 with a foot of 100, a cell
    // 200 high whose top is at 800 is half visible.
    const float high = Get<Rect>()->Size().y - options.foot;
    return Clamp01((std::min(above + cellSize.y, high) - std::max(above, 0.0f)) / std::max(1.0f, cellSize.y));
}

int ListView::FirstVisible() const {
    // A jump that is still pending counts as the current place, so it isn't lost if the place is
    // saved before the layout.
    if (firstWanted > 0) return firstWanted;
    // Rounds to the nearest row: with 148 units per row, scrolling by 80 already gives row 1.
    const int row = int(scroll->content->Where().position.y / std::max(1.0f, cellSize.y + options.gap.y) + 0.5f);
    return std::clamp(row * columns, 0, std::max(0, int(cells.size()) - 1));
}

/// Fills at most 8 cells a frame, of which at most 2 aren't visible yet, so that scrolling stays smooth. After a
/// refill, it fills all visible ones at once.
void ListView::FillNear() {
    constexpr int mostAFrame = 8, mostHidden = 2;
    const float viewHeight = Get<Rect>()->Size().y, scrolled = scroll->content->Where().position.y;
    int filled = 0, filledHidden = 0;
    for (size_t i = 0; i < cells.size(); ++i) {
        Cell& cell = cells[i];
        const float top = -CellPlace(int(i)).position.y - scrolled;           // below the view's upper edge
        const float outside = std::max(top - viewHeight, -top - cellSize.y);  // distance to the view; below 0: visible
        if (cell.filled) {
            // Cells are destroyed beyond two view heights but filled only within half of one, so
            // small movements don't destroy and rebuild the same cells.
            if (columns > 1 && outside > 2 * viewHeight) cell.filled = false, cell.rect->Object().Destroy();
            continue;
        }
        if (outside >= viewHeight / 2) continue;
        // Hidden cells over their limit are skipped before they count towards the total, which
        // leaves room for visible cells further on.
        if (outside >= 0 && ++filledHidden > mostHidden) continue;
        if (++filled > mostAFrame && !(refilled && outside < 0)) continue;
        cell.filled = true;
        cell.rect = Ui::Group(*scroll->content, "Case " + std::to_string(i + 1), CellPlace(int(i)));
        FillCell(*cell.rect, int(i));
    }
    refilled = false;
}

}  // namespace Vorlane
