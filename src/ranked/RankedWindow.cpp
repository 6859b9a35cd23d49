/*
 * Shows the player's rank on a large card with the search button, and the best players on a board
 * beside it. Build makes both panels and draws the rank from what the service already knows. Later
 * changes of the rank or of the connection lead back to ShowRank, which clears the rank group and
 * fills it again in one of three layouts: unknown, wide or tall. Just the position of the rolling
 * ball is carried over from one drawing to the next.
 */
#include "ranked/RankedWindow.h"

#include <algorithm>

#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/ui/QuickTaps.h"
#include "online/OnlinePlay.h"
#include "ranked/BoardRow.h"
#include "ui/BallRail.h"
#include "ui/MotionAndSound.h"

namespace Vorlane {
namespace {

constexpr int Shown = 20;

/// `from` counts from the middle of the card's upper edge, y downwards.
Place FromCardTop(Vec2 from, Vec2 size) {
    // Positions count upwards from the anchor, hence the minus: {0, 330} lies 330 units below the
    // card's edge.
    return Around({0.5f, 1}, size, {from.x, -from.y});
}

}  // namespace

void RankedWindow::OnStarted() {
    // Subscribed before Refresh is called, so that its answer can't be missed.
    The<RankedService>().Changed.Add(this, &RankedWindow::ShowRank);
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        // When the link is lost, the rank is drawn again, since an unknown rank then reads
        // "offline" instead of "loading". When it returns, rank and board are both asked for anew.
        if (!available) return ShowRank();
        The<RankedService>().Refresh();
        board->Reload();
    });
    The<RankedService>().Refresh();
    if (Subject() == "search") The<OnlinePlay>().Search();
}

void RankedWindow::Build(Rect& page) {
    const Vec2 room = page.Size();
    // `tall` means less than twice as wide as high. A page of 2400 by 1080 is not, and gets the
    // widest board, 852; one of 2000 by 900 gets 620.
    const bool tall = room.x < 2 * room.y;
    const float boardWidth = tall ? 708 : room.x > 2200 ? 852 : 620;
    AddCard(page, boardWidth);
    AddBoard(page, boardWidth);
    const Vec2 corner = tall ? Vec2(58, -75) : Vec2(58, -110);
    GameUi::BackButton(page, Around({0, 1}, {116, 116}, corner)).Clicked.Add(this, &Window::Close);
}

void RankedWindow::AddCard(Rect& page, float boardWidth) {
    // Must be the same test as in Build, which has chosen the board's width by it.
    const bool tall = page.Size().x < 2 * page.Size().y;
    // The right inset is the board's width plus 36. The board itself stands 2 from the page's
    // edge, so 34 units remain between the panels.
    Plate& plate = GameUi::Panel(page, "Carte", Fill(tall ? 25 : 152, 16, boardWidth + 36, 52),
                                 {.top = Color::Hex(0x36A9BD),
                                  .bottom = Color::Hex(0x12436B),
                                  .edge = Color::Hex(0x0A2440),
                                  .radius = 46,
                                  .depth = 14,
                                  .golden = true});
    plate.SetCatchesTouches(true);
    card = plate.GetRect();
    Rect& window = Ui::Group(plate, "Rayons", Fill(20, 32, 20, 20));
    // Cuts the fan of rays, 2600 units wide, to the inside of the card.
    window.AddSibling<RectMask>();
    const Place fan = tall ? Around({0.5f, 0.76f}, Vec2(2600)) : Around({0.15f, 0.65f}, Vec2(2600));
    auto& rays = Ui::Group(window, "Eventail", fan).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, 0.3f));
    GameUi::Fabric(plate, 0.05f);
    // A group of its own, so that ShowRank can clear the rank and leave the ribbon and the button
    // alone.
    rank = Ui::Group(plate, "Rang", Place{{0, 0}, {1, 1}, {0.5f, 1}, {0, 0}, {0, 0}});
    GameUi::Ribbon(plate, Texts::Get("Ranked_Title", "MATCH CLASSÉ"), tall ? 700 : 800);

    // Leaves at least 62 units on either side of the button.
    const float width = std::min(1050.0f, card->Size().x - 124);
    auto& search = GameUi::Button(plate, "Bouton Chercher",
                                  {.text = Texts::Get("Ranked_Search", "CHERCHER UN ADVERSAIRE"),
                                   .size = 76,
                                   .tone = Tone::Gold,
                                   .place = At(Anchor::Bottom, {width, 138}, {0, tall ? 44 : 40})});
    GameUi::Caption(search).GetRect().Set(Fill(24, 0, 24, 0));
    search.AddSibling<DeliberateTaps>();
    search.Clicked.Add(this, [] { The<OnlinePlay>().Search(); });
    // The last known rank, or the unknown state, shows at once, without waiting for the server.
    ShowRank();
}

void RankedWindow::AddBoard(Rect& page, float width) {
    // Spans the page's height less 68, moved down by 18. That leaves 52 units above and 16 below,
    // the same as for the card.
    Plate& panel = GameUi::Panel(page, "Meilleurs", Place{{1, 0}, {1, 1}, {1, 0.5f}, {-2, -18}, {width, -68}},
                                 {.radius = 40, .depth = 14});
    panel.SetCatchesTouches(true);
    GameUi::Fabric(panel);
    GameUi::Title(panel, "Titre",
                  {.text = Texts::Get("Ranked_Best", "MEILLEURS JOUEURS"),
                   .size = 52,
                   .place = FromTop(14, 72, 40),
                   .color = GameUi::Gold});
    // Of the three widths that Build picks, only 852 leaves room for emblems in the rows.
    const bool withEmblem = width > 800;
    board = Ui::List<RankedEntry>(
        panel,
        {.place = Fill(18, 14, 18, 88),
         .cell = {0, BoardRow::Height - 10},  // low enough for five whole rows on a phone
         .gap = {0, 7},
         .empty = Texts::Get("Ranked_Empty", "Personne n'est encore classé. Sois le premier !")},
        [withEmblem](Rect& row, const RankedEntry& entry) { BoardRow::Add(row, entry, withEmblem); });
    // The list gets the entries already known along with the call that fetches new ones. Both use
    // the same count.
    board->Load([] { return The<RankedService>().LoadTop(Shown); }, The<RankedService>().LastTop(Shown));
}

// --- the player's rank ---

void RankedWindow::ShowRank() {
    // The service may report a change before Build has made the group.
    if (!rank) return;
    GameUi::Clear(*rank);
    const auto& service = The<RankedService>();
    RankedProfile mine = service.Current();
    // Derived from the rating, so that the emblem, the name and the rail's thresholds can't
    // contradict each other.
    mine.division = DivisionOf(mine.rating);
    // Goes by the card's height here, not by the page's shape. AddTexts uses the same limit of
    // 800, and the two must agree.
    const bool tall = card->Size().y > 800;
    if (!service.Loaded())
        ShowUnknown(tall ? 330 : 190);
    else if (tall)
        ShowTall(mine);
    else
        ShowWide(mine);
}

/// Until the server has sent the rank, no division is shown.
void RankedWindow::ShowUnknown(float from) {
    Ui::Box(
        *rank, "Image",
        {.place = FromCardTop({0, from}, Vec2(300)), .sprite = MatchUi::Art("Home/mode_ranked"), .keepAspect = true});
    const std::string state = The<ServerLink>().Available()
                                  ? Texts::Get("Ranked_ProfileLoading", "Chargement du profil…")
                                  : Texts::Get("Home_Strip_Offline", "Hors ligne");
    GameUi::Title(*rank, "Etat",
                  {.text = ToUpper(state), .size = 71, .place = FromCardTop({0, from + 204}, {900, 80})});
}

void RankedWindow::ShowWide(const RankedProfile& mine) {
    // A card 1100 wide gives half 550, side 390 and emblems of 230; one 1300 wide gives side 445
    // and emblems of 290.
    const float half = card->Size().x / 2, side = std::min(445.0f, half - 160), size = half > 600 ? 290 : 230;
    const int next = Division::NextFloor(mine.rating);
    AddEmblem(mine.division, {-side, 228}, size);
    AddEmblem(next < 0 ? "" : DivisionOf(next), {side, 228}, 0.92f * size);
    AddTexts(mine, {0, 114});
    // Fits the rail between the two emblems: 2 * 390 - 230 - 20 = 530 units on the card 1100 wide.
    AddRail(mine, {0, 291}, std::min(577.0f, 2 * side - size - 20));
    AddBadges(mine, {0, 424});
}

void RankedWindow::ShowTall(const RankedProfile& mine) {
    const int next = Division::NextFloor(mine.rating);
    AddEmblem(mine.division, {0, 236}, 300);
    AddTexts(mine, {0, 440});
    // Moved left to make room for the next emblem: the rail ends at 279, and the emblem starts at
    // 284.
    AddRail(mine, {-60, 624}, 678);
    AddEmblem(next < 0 ? "" : DivisionOf(next), {374, 617}, 180);
    AddBadges(mine, {0, 752});
}

/// An empty `division` is the one above the highest: shows the tournaments' emblem.
void RankedWindow::AddEmblem(const std::string& division, Vec2 from, float size) {
    Ui::Box(*rank, "Lueur",
            {.place = FromCardTop(from, Vec2(1.7f * size)),
             .color = Color::Hex(0xFFF3C0, 0.35f),
             .sprite = Ui::SoftGlow()});
    Ui::Box(*rank, "Embleme",
            {.place = FromCardTop(from, Vec2(size)),
             .sprite = division.empty() ? MatchUi::Art("Home/mode_tournament")
                                        : Resources::Load<Sprite>(Division::Icon(division)),
             .keepAspect = true});
}

void RankedWindow::AddTexts(const RankedProfile& mine, Vec2 from) {
    const float width = card->Size().y > 800 ? 900 : std::min(600.0f, card->Size().x - 560);
    GameUi::Title(*rank, "Division",
                  {.text = ToUpper(Division::Name(mine.division)),
                   .size = 122,
                   .smallest = 60,
                   .place = FromCardTop(from, {width, 130}),
                   .color = Division::ColorOf(mine.division)});
    GameUi::Title(*rank, "Elo",
                  {.text = ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {mine.rating})),
                   .size = 71,
                   .place = FromCardTop(from + Vec2(0, 94), {width, 80})});
}

void RankedWindow::AddRail(const RankedProfile& mine, Vec2 from, float width) {
    const int floor = Division::Floor(mine.rating), next = Division::NextFloor(mine.rating);
    auto& rail = Ui::BallRail(*rank, FromCardTop(from, {width, 50}));
    // With a floor of 1000 and the next at 1200, a rating of 1050 gives 0.25. In the highest
    // division, where `next` is negative, the rail is full. The max() rules out a division by
    // zero.
    const float share = next < 0 ? 1 : Clamp01(float(mine.rating - floor) / float(std::max(1, next - floor)));
    // ShowRank has cleared the rail that an earlier roll was moving. Two rolls at once would also
    // both write `rolledTo`.
    rolling.Stop();
    rolling = Roll(rail, share);
    const auto threshold = [&](const char* name, std::string text, Align align, Color color) {
        GameUi::Text(*rank, name,
                     {.text = std::move(text),
                      .size = 38,
                      .place = FromCardTop(from + Vec2(0, 59), {width - 20, 46}),
                      .color = color,
                      .align = align});
    };
    threshold("Palier bas", std::to_string(floor), Align::Left, Color::White);
    if (next < 0)
        threshold("Palier haut", Texts::Get("Progress_Top", "Sommet atteint"), Align::Right, GameUi::Gold);
    else
        threshold("Palier haut", std::to_string(next), Align::Right, Division::ColorOf(DivisionOf(next)));
}

/// Rolls from the last position to `share`, slowing down.
Routine RankedWindow::Roll(Ref<BallRail> rail, float share) {
    const float from = rolledTo;
    rail->Fill(from);
    if (share != from && !ReducedMotion())
        co_await Animate(0.9f, [&](float k) {
            // Kept up to date during the roll, so that one cut short by a redraw goes on from
            // where the ball was. Halfway through the time, 0.875 of the way is done: from 0.2 to
            // 0.6, the ball is at 0.55.
            rolledTo = glm::mix(from, share, 1 - (1 - k) * (1 - k) * (1 - k));
            // The rail may have been cleared away while the roll was waiting.
            if (rail) rail->Fill(rolledTo);
        });
    rolledTo = share;
    if (rail) rail->Fill(share);
}

void RankedWindow::AddBadges(const RankedProfile& mine, Vec2 from) {
    // A rank of 0 or less means there is none: the text then depends on whether a match has been
    // played.
    const std::string place = mine.rank > 0    ? Texts::Get("Ranked_Rank", "Rang #{0}", {mine.rank})
                              : mine.games > 0 ? Texts::Get("Ranked_RankUnavailable", "Rang indisponible")
                                               : Texts::Get("Ranked_FirstMatch", "Premier match à jouer");
    constexpr float gap = 20, margin = 84;
    std::vector<std::pair<Plate*, float>> badges;  // with their widths
    // Starts at minus one gap, since each badge adds a gap and there is one fewer between them.
    // Widths of 300 and 400 give 720.
    float wide = -gap;
    const auto add = [&](const char* name, const std::string& text, Color color) {
        Plate& plate = GameUi::Hollow(*rank, name, FromCardTop(from, {400, 70}));
        Label& label =
            GameUi::Text(plate, "Texte", {.text = text, .size = 40, .place = Fill(12, 0, 12, 0), .color = color});
        // The label has to exist before it can be measured, so the plate starts with a width of
        // 400 and gets its real one in the loop below.
        badges.emplace_back(&plate, label.PreferredSize().x + margin);
        wide += badges.back().second + gap;
    };
    add("Rang", place, GameUi::Gold);
    if (mine.games > 0)
        add("Bilan", Texts::Get("Ranked_Record", "{0} V · {1} N · {2} D", {mine.wins, mine.draws, mine.losses}),
            Color::White);
    // Badges that are too wide for the card shrink together, gaps included. With 576 units free
    // for 720, the factor is 0.8, and the widths become 240 and 320 with a gap of 16.
    const float shrink = std::min(1.0f, (card->Size().x - 80) / wide);
    float x = from.x - wide * shrink / 2;
    for (auto& [plate, width] : badges) {
        // Places are given by their middle, while `x` is the left edge. In the same example the
        // badges start at -288 and -32, with middles at -168 and 128.
        plate->GetRect().Set(FromCardTop({x + width * shrink / 2, from.y}, {width * shrink, 70}));
        x += (width + gap) * shrink;
    }
}

}  // namespace Vorlane
