/*
 * Puts a podium next to a tabbed list, with the player's own row at the foot of the board. Build
 * lays these out and ends in Choose, which draws the entries that the service already knows and
 * starts a load. Known and loaded entries both pass through ShowEntries, which keeps them in
 * `shown`, redraws what depends on them and returns the list's part. LoadBoard uses `chosen` to
 * ignore a late reply for the other tab, and OnFrame uses `shown` and `firstListed` to find the
 * player's row.
 */
#include "ranked/RankingWindow.h"

#include <algorithm>
#include <ranges>

#include "backend/ServerLink.h"
#include "base/Easing.h"
#include "base/Texts.h"
#include "ranked/BoardRow.h"
#include "ui/ClubDisc.h"
#include "ui/MotionAndSound.h"
#include "ui/Tabs.h"

namespace Vorlane {
namespace {

constexpr int Shown = 50, OnPodium = 3;
constexpr float StepGap = 8, OwnHeight = 118, Head = 148, Foot = 20;

struct Step {
    int column;  // from the left
    float high, tallHigh, disc, number;
    Color top, bottom, edge;
};
// Indexed by place, not by column: entry 0 is the first place, whose column 1 is in the middle.
constexpr Step Steps[] = {{1, 410, 537, 232, 170, Color::Hex(0xFFD84F), Color::Hex(0xE88A1C), Color::Hex(0xA9500F)},
                          {0, 330, 396, 194, 150, Color::Hex(0xE9EFF5), Color::Hex(0x8FA4BA), Color::Hex(0x5A6E84)},
                          {2, 268, 284, 194, 100, Color::Hex(0xF0A873), Color::Hex(0xB0662F), Color::Hex(0x6E3B16)}};

}  // namespace

void RankingWindow::OnStarted() {
    The<RankedService>().Changed.Add(this, &RankingWindow::ShowOwn);
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        if (available) list->Reload();
    });
    The<RankedService>().Refresh();
}

void RankingWindow::Build(Rect& page) {
    const Vec2 room = page.Size();
    const bool tall = room.y > 900;
    // On a page 2200 wide and 800 high, the podium takes 3 × 300 + 2 × 8 = 916 from 27 to 943, and
    // the board starts at 916 + 50 = 966.
    const float step = room.x > 2100 ? 300 : 270, wide = 3 * step + 2 * StepGap;
    podium = Ui::Group(page, "Podium", Place{{0, 0}, {0, 0}, {0, 0}, {tall ? 5.0f : 27.0f, 18}, {wide, room.y - 18}});
    AddBoard(page, wide + (tall ? 40 : 50));
    Choose(chosen);
}

void RankingWindow::AddBoard(Rect& page, float left) {
    Plate& panel = GameUi::Panel(page, "Classement", Fill(left, 10, 2, 3), {.radius = 40, .depth = 14});
    board = panel.GetRect();
    panel.SetCatchesTouches(true);
    GameUi::Fabric(panel);
    auto& boards =
        Ui::Tabs(panel, {Texts::Get("Leaderboard_Everyone", "TOUS"), Texts::Get("Leaderboard_Friends", "MES AMIS")},
                 FromTop(23, 112, 22));
    // Done before the handler is added, so that it can't run Choose while `list` and `own` are not
    // yet made.
    boards.Choose(chosen);
    boards.Chosen.Add(this, &RankingWindow::Choose);
    list = Ui::List<RankedEntry>(panel,
                                 {.place = Fill(24, Foot, 24, Head),
                                  .cell = {0, BoardRow::Height},
                                  .gap = {0, BoardRow::Gap},
                                  .foot = OwnHeight},
                                 [](Rect& row, const RankedEntry& entry) { BoardRow::Add(row, entry); });
    own = Ui::Group(panel, "Joueur", FromBottom(18, OwnHeight, 16));
}

void RankingWindow::Choose(int board) {
    chosen = board;
    const auto& service = The<RankedService>();
    const auto known = board == 0 ? service.LastTop(Shown) : service.LastFriends();
    // Having no known entries doesn't mean that the board is empty, so the notice waits until
    // ShowEntries gets a loaded reply.
    list->SetEmpty("");
    list->Load([this, board] { return LoadBoard(board); }, ShowEntries(known, false));
}

Task<Reply<std::vector<RankedEntry>>> RankingWindow::LoadBoard(int board) {
    auto& service = The<RankedService>();
    auto reply = co_await (board == 0 ? service.LoadTop(Shown) : service.LoadFriends());
    // The tab may have changed during the wait: a reply for the other board must not touch the
    // podium or `shown`. A failed reply is passed on as it is.
    if (reply && board == chosen) reply.value = ShowEntries(*reply, true);
    co_return reply;
}

std::vector<RankedEntry> RankingWindow::ShowEntries(const std::vector<RankedEntry>& entries, bool loaded) {
    // Has to be compared before `shown` is overwritten. A podium without children is drawn even if
    // the players are the same.
    const bool samePodium =
        !podium->Object().Children().empty() &&
        std::ranges::equal(shown | std::views::take(OnPodium), entries | std::views::take(OnPodium));
    shown = entries;
    if (loaded && entries.empty())
        list->SetEmpty(chosen == 0 ? Texts::Get("Home_Leaderboard_Empty", "Aucun joueur classé pour le moment.")
                                   : Texts::Get("Home_Leaderboard_NoFriends",
                                                "Aucun de tes amis n'a encore joué de match classé."));
    // With 3 entries the list repeats them all from index 0; with 4 it starts at index 3 and has a
    // single row.
    firstListed = int(entries.size()) > OnPodium ? OnPodium : 0;
    if (!samePodium) ShowPodium(entries);  // it may still be rising
    ShowOwn();
    FitBoard();
    return {entries.begin() + firstListed, entries.end()};
}

/// With few players, the board ends below the last row.
void RankingWindow::FitBoard() {
    constexpr float Above = 3, Below = 10;
    const float page = board->ParentRect()->Size().y, row = BoardRow::Height + BoardRow::Gap;
    const bool few = !shown.empty() && firstListed == 0;
    // With two entries, rows of 100 including the gap and a page 1000 high, the board needs 148 +
    // 200 + 118 + 20 = 486, so its lower edge moves up to 1000 - 3 - 486 = 511. `Above` and
    // `Below` must match the margins that AddBoard gives the panel.
    const float high = Head + row * float(shown.size()) + OwnHeight + Foot;
    board->SetOffsets({board->OffsetMin().x, few ? std::max(Below, page - Above - high) : Below}, board->OffsetMax());
}

// --- the podium ---

/// The steps rise from the third place to the first.
void RankingWindow::ShowPodium(const std::vector<RankedEntry>& entries) {
    GameUi::Clear(*podium);
    if (!entries.empty())
        Ui::Box(*podium, "Lumiere",
                {.place = Around({0.5f, 0}, Vec2(900), {0, podium->Size().y > 900 ? 640.0f : 500.0f}),
                 .color = Color::Hex(0xFFF0B0, 0.55f),
                 .sprite = Ui::SoftGlow()});
    // Only the first podium with players rises. An empty one leaves `risen` false, so that entries
    // loaded later still do, and a change of tab doesn't repeat it.
    const bool rises = !risen && !entries.empty();
    risen = risen || rises;
    for (int place : {2, 1, 0}) {
        const RankedEntry* entry = place < int(entries.size()) ? &entries[size_t(place)] : nullptr;
        Rect& step = AddStep(place, entry);
        if (rises) Rise(step, 0.12f * float(2 - place), step.Size().y + 200);
    }
}

Rect& RankingWindow::AddStep(int place, const RankedEntry* entry) {
    const Step& look = Steps[place];
    const Vec2 room = podium->Size();
    const float wide = (room.x - 2 * StepGap) / 3, high = room.y > 900 ? look.tallHigh : look.high;
    const float x = float(look.column) * (wide + StepGap), disc = look.disc * (wide < 300 ? 0.91f : 1);
    Rect& holder =
        Ui::Group(*podium, "Marche " + std::to_string(place + 1), Place{{0, 0}, {0, 0}, {0, 0}, {x, 0}, {wide, high}});
    Plate& block = GameUi::Panel(
        holder, "Bloc", Fill(), {.top = look.top, .bottom = look.bottom, .edge = look.edge, .radius = 22, .depth = 16});
    const float foot = 16, label = entry ? 142 : 20;
    GameUi::Title(block, "Place",
                  {.text = std::to_string(place + 1), .size = look.number, .place = Fill(10, foot, 10, label)});
    if (!entry) return holder;

    AddClubDisc(holder, entry->teamId, entry->username, entry->own ? ClubSide::Player : ClubSide::Others,
                Around({0.5f, 1}, Vec2(disc), {0, 0.38f * disc}));
    Plate& sign = GameUi::Hollow(block, "Nom", FromTop(27, 113, 8), 24);
    GameUi::Text(sign, "Joueur",
                 {.text = entry->username,
                  .size = 40,
                  .smallest = 24,
                  .place = FromTop(8, 50, 4),
                  .color = entry->own ? GameUi::Gold : Color::White,
                  .ellipsis = true});
    GameUi::Title(sign, "Score",
                  {.text = std::to_string(entry->rating),
                   .size = 46,
                   .place = FromBottom(8, 50, 12),
                   .color = Division::ColorOf(entry->division)});
    return holder;
}

Routine RankingWindow::Rise(Ref<Rect> step, float delay, float high) {
    if (ReducedMotion()) co_return;
    const Vec2 home = step->Where().position;
    step->SetPosition(home - Vec2(0, high));
    co_await RealSeconds(delay);
    co_await Animate(0.35f, [&](float k) {
        // ShowPodium may clear the podium during the animation, and the step is gone then.
        if (step) step->SetPosition(home - Vec2(0, high * (1 - Overshoot(k, 0.8f))));
    });
}

// --- the player's own row ---

void RankingWindow::ShowOwn() {
    if (!own) return;
    GameUi::Clear(*own);
    const auto mine = std::ranges::find(shown, true, &RankedEntry::own);
    // For a player outside the entries, the row stays empty until the service has loaded the
    // profile.
    if (mine == shown.end() && !The<RankedService>().Loaded()) return;
    RankedEntry entry = mine == shown.end() ? BoardRow::OwnEntry() : *mine;
    if (chosen == 1 && mine == shown.end()) entry.rank = 0;  // the global rank doesn't belong on the friends' board
    BoardRow::Add(*own, entry);
}

/// Shows the player's row at the bottom while the one in the list is out of sight.
void RankingWindow::OnFrame() {
    RebuildOnResize();
    const auto mine = std::ranges::find(shown, true, &RankedEntry::own);
    const int place = mine == shown.end() ? -1 : int(mine - shown.begin());
    // The podium counts as seen without asking the list. Index 7 in `shown` is row 7 - 3 = 4 of
    // the list, and more than 0.6 of it has to be visible.
    const bool seen = place >= 0 && (place < OnPodium || list->Visible(place - firstListed) > 0.6f);
    own->Object().SetActive(!seen);
}

}  // namespace Vorlane
