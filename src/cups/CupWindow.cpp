/*
 * Shows one joined cup and rebuilds the page when its data change. Build makes the frame and an
 * empty content area; ShowAll fills that area, called by Build and by the Changed signals of the
 * tournament service and the wallet. It puts the stages on top and, below them, either the group
 * table beside the next match or the panel of a finished cup. The two lower layouts each store
 * their large button in mainButton, which Play and Restart lock while they wait for a service. The
 * page itself changes no cup data.
 */
#include "cups/CupWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cups/CupLook.h"
#include "cups/TournamentTexts.h"
#include "engine/Resources.h"
#include "engine/ui/QuickTaps.h"
#include "online/OnlinePlay.h"
#include "online/VersionCheck.h"
#include "player/GameContentText.h"
#include "player/TournamentService.h"
#include "player/Wallet.h"
#include "ui/Busy.h"
#include "ui/PopIn.h"
#include "ui/Sparks.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

constexpr Color Silver = Color::Hex(0xB4C8CE);

// The group keeps its full name from the service. Any stage other than the three tested here, not
// just the last match, gets the final's label.
std::string ShortName(const std::string& stage) {
    if (stage == "group") return TournamentService::StageName(stage);
    if (stage == "quarter") return "1/4";
    if (stage == "semi") return "1/2";
    return Texts::Get("Cup_FinalShort", "FINALE");
}

/// Coins that the day's limit leaves for repeated prizes. First prizes are paid in full.
int LeftToday() {
    return The<Wallet>().PiecesPerDay() - The<Wallet>().Current().pieces_today;
}

/// Whether winning the run's stages up to this one uses up the day's limit, so that this repeated prize is cut.
bool ReachesLimit(const Tournament& cup, size_t index) {
    // A prize counts as repeated when it was claimed before but its stage is not completed yet.
    // Completed stages are left out of the sum below, since it looks at what is still to come.
    const auto isRepeated = [](const StageReward& reward) { return reward.claimed && !reward.completed; };
    if (!isRepeated(cup.reward_history[index]) || TournamentTexts::IsCupOver(cup)) return false;
    int left = LeftToday();
    // The prize at `index` is part of the sum. With 300 left and repeated prizes of 100 and 200,
    // the first stage leaves 200 and returns false; the second leaves 0, which counts as reached.
    for (size_t i = 0; i <= index; ++i)
        if (isRepeated(cup.reward_history[i])) left -= cup.reward_history[i].pieces;
    return left <= 0;
}

std::string LimitReached() {
    return Texts::Get("Progress_CoinsCapped", "plafond du jour atteint");
}

// `share` is the centre of the fan as a fraction of the panel. The fan is 1900 across, larger than
// its window, so the RectMask has to cut it off inside the panel's rim.
void AddRays(Component& panel, Vec2 share, Color color) {
    Rect& window = Ui::Group(panel, "Rayons", Fill(18, 26, 18, 18));
    window.AddSibling<RectMask>();
    auto& rays = Ui::Group(window, "Eventail", Around(share, Vec2(1900))).AddSibling<Rays>();
    rays.SetColor(color);
}

void AddEndPicture(Rect& panel, bool champion, bool wide) {
    // These centres match the room that AddEnd leaves free: its words begin at 38.5% of the width
    // on a wide page and fill the lower 57% on a narrow one.
    const Vec2 art = wide ? Vec2(0.19f, 0.5f) : Vec2(0.5f, 0.8f);
    AddRays(panel, art, champion ? Color(1, 0.82f, 0.4f, 0.42f) : Color(1, 1, 1, 0.13f));
    Rect& picture = Ui::Group(panel, "Image", Around(art, Vec2(wide ? 440 : 340)));
    Ui::Box(picture, "Dessin",
            {.sprite = champion ? MatchUi::Art("Tournaments/icon_cup") : Resources::Load<Sprite>("Emotes/tristesse"),
             .keepAspect = true});
    if (champion) {
        picture.AddSibling<CanvasGroup>();
        picture.AddSibling<PopIn>().fromScale = 1.4f;
        auto& sparks = Ui::Group(picture, "Eclats").AddSibling<Sparks>();
        sparks.Drift(0.5f, GameUi::Gold);
    }
}

/// What the player can win by playing the cup again.
void AddReplayGains(const Tournament& cup, Rect& words, Place place, bool wide) {
    Plate& gains = GameUi::Hollow(words, "Gains", place, 28);
    Rect& line = Ui::Group(gains, "Ligne", wide ? At(Anchor::Left, {100, 90}, {34, 0}) : At(Anchor::Centre, {100, 90}));
    Label& title = GameUi::Text(line, "Gain titre",
                                {.text = Texts::Get("Cup_ReplayGains", "GAINS MAXIMUM AU REJEU"),
                                 .size = 38,
                                 .smallest = 28,
                                 .place = At(Anchor::Left, {560, 90}),
                                 .color = Color::Hex(0xC9E9E4),
                                 .align = Align::Left});
    // `width` is the running length of the line. The title counts with at most 560, the width of
    // its box, because a longer text shrinks to fit. A title of 400 puts the first amount at 438;
    // if that is 150 wide, the line is 588 long and the second amount starts at 626.
    float width = std::min(560.0f, title.PreferredSize().x);
    title.GetRect().SetWidth(width);
    const auto add = [&](Currency currency, int amount) {
        width += 38;
        width += CupLook::AddMoney(line, currency, amount, 58, At(Anchor::Left, {200, 90}, {width, 0}));
    };
    add(Currency::Pieces, cup.available_pieces);
    if (cup.available_billets > 0) add(Currency::Billets, cup.available_billets);
    // Must come last, when both amounts are counted: on a narrow page the line is anchored at its
    // centre, and the final width is what centres it.
    line.SetWidth(width);
}

}  // namespace

void CupWindow::OnStarted() {
    // Subscribes before asking for new data, so a change raised by either refresh already reaches
    // ShowAll.
    The<TournamentService>().Changed.Add(this, &CupWindow::ShowAll);
    The<Wallet>().Changed.Add(this, &CupWindow::ShowAll);
    The<TournamentService>().Refresh();
    The<Wallet>().Refresh();
}

void CupWindow::Build(Rect& page) {
    // Build runs again when the window is resized. The new content area is empty, so the old
    // snapshot must go, or ShowAll would find equal data and return without drawing anything.
    shownState.clear();
    title = CupLook::AddFrame(*this, page, "");
    content = Ui::Group(page, "Ma coupe");
    ShowAll();
}

void CupWindow::ShowAll() {
    // Changed can arrive before Build has made the content area.
    if (!content) return;
    const Tournament* cup = The<TournamentService>().Find(Subject());
    // A cup that is missing or not joined closes the window only once the list is loaded. Until
    // then a spinner is shown, added just once because later calls find the content no longer
    // empty.
    if (!cup || !cup->joined) {
        if (The<TournamentService>().Loaded()) return Close();
        if (content->Object().Children().empty()) Spinner::Add(*content, 110);
        return;
    }
    // The rest of the day's limit belongs to the snapshot because the stage tiles and the end
    // panel depend on it and it comes from the wallet, not from the cup. Equal data return early,
    // which keeps the present buttons, including one that Play or Restart has locked. Anything new
    // that the page displays from elsewhere has to be added here too.
    const std::string state = ToJson(*cup) + std::to_string(LeftToday());
    if (state == shownState) return;
    shownState = state;
    GameUi::Clear(*content);
    const bool wide = CupLook::IsWide(*content);
    const float side = CupLook::SideMargin(*content);
    ShowTitle(*cup);
    AddStages(*cup, *content);
    // The top inset clears the stages, which AddStages puts from 170 to 360 on a wide page and
    // from 190 to 380 on a narrow one. Move both together.
    const Place lower = Fill(side, wide ? 36 : 92, side, wide ? 402 : 450);
    if (TournamentTexts::IsCupOver(*cup)) return AddEnd(*cup, *content, lower);
    Rect& panels = Ui::Group(*content, "Etat", lower);
    Place left = Share(0, 0, wide ? 0.48f : 0.485f, 1), right = Share(left.anchorMax.x, 0, 1, 1);
    // Being 34 narrower and shifted by 17, the right panel keeps its outer edge and leaves a gap
    // of 34 beside the left one.
    right.size.x = -34, right.position.x = 17;
    AddGroup(*cup, GameUi::Panel(panels, "Poule", left, {.radius = 42}).GetRect());
    AddNext(*cup, GameUi::Panel(panels, "Suite", right,
                                {.top = Color::Hex(0x37AABE),
                                 .bottom = Color::Hex(0x12436B),
                                 .edge = Color::Hex(0x0A2440),
                                 .radius = 46,
                                 .golden = true})
                      .GetRect());
}

/// The current stage is beside the close button; the cup's name gets the remaining width.
void CupWindow::ShowTitle(const Tournament& cup) {
    const float side = CupLook::SideMargin(*content), right = side + CupLook::CrossSize + 46;
    // The badge has to be built before the title is resized, since its width depends on the
    // stage's name. On a page 2400 wide the side is 96 and `right` is 258; a badge of 250 then
    // leaves the title 2400 - 96 - 258 - 250 - 30 = 1766.
    const Plate& stage = CupLook::AddBadge(*content, TournamentService::StageName(cup.stage),
                                           At(Anchor::TopRight, {100, 58}, {-right, -42}),
                                           CupLook::BadgeLook(Tone::Gold), Color::Hex(0x4A2408));
    // The title belongs to the frame, not to `content`, so it outlives the clearing in ShowAll and
    // is updated in place, whereas the badge is made anew.
    title->SetText(ToUpper(TournamentService::Title(cup)));
    title->GetRect().SetWidth(content->Size().x - side - right - stage.GetRect().Size().x - 30);
}

// --- stages ---

void CupWindow::AddStages(const Tournament& cup, Rect& page) {
    const bool wide = CupLook::IsWide(page);
    const float side = CupLook::SideMargin(page);
    Rect& path = Ui::Group(page, "Parcours", FromTop(wide ? 170 : 190, 190, side));
    for (size_t i = 0; i < cup.reward_history.size(); ++i) AddStage(cup, path, i);
}

// Divides the strip evenly among the stages. With a strip of 2000, four stages and a gap of 72,
// each tile is (2000 - 216) / 4 = 446 wide and the third one begins at 2 * 518 = 1036. AddStages
// calls this once per entry of reward_history, so `count` is at least 1.
void CupWindow::AddStage(const Tournament& cup, Rect& path, size_t index) {
    const StageReward& reward = cup.reward_history[index];
    const float count = float(cup.reward_history.size()), gap = CupLook::IsWide(*content) ? 72 : 32;
    const float width = (path.Size().x - gap * (count - 1)) / count, left = float(index) * (width + gap);
    // A rope leads to the next stage, so the last one has none. It is 24 longer than the gap and
    // starts 12 inside this tile; MoveFirst puts it behind the tiles, which hide both ends.
    if (index + 1 < cup.reward_history.size()) {
        Image& rope = Ui::Box(
            path, "Corde", {.place = At(Anchor::Left, {gap + 24, 30}, {left + width - 12, 0}), .color = GameUi::Line});
        Ui::Box(rope, "Brin",
                {.place = Fill(0, 6, 0, 6), .color = reward.completed ? Color::Hex(0xFFC23C) : Color::Hex(0x0F2C36)});
        rope.Object().MoveFirst();
    }
    const bool now = cup.stage == reward.stage;
    PlateLook look = GameUi::Look(now ? Tone::Teal : Tone::Dark);
    // Applied after the look was chosen, so a completed stage is green even if it is the current
    // one; the golden rim still marks the latter.
    if (reward.completed)
        look.top = Color::Hex(0x2FAE98), look.bottom = Color::Hex(0x17695F), look.edge = Color::Hex(0x0B3F3E);
    look.golden = now;
    look.shadow = 0.4f;
    // The current tile grows by 8 on each side: 16 more in width and height, and 8 further left,
    // so its centre stays put. The text offsets below subtract `swell` again to keep its lines
    // level with those of the other tiles.
    const float swell = now ? 8 : 0;
    Rect& tile = GameUi::Panel(path, "Etape " + reward.stage,
                               At(Anchor::Left, {width + 2 * swell, 190 + 2 * swell}, {left - swell, 0}), look)
                     .GetRect();

    const bool group = reward.stage == "group", bright = group || reward.completed || now;
    // Later stages get larger cups: 122 at index 1, 136 at index 2 and 150 at index 3. The group
    // shows the teams icon at a fixed size and is in full colour even before it is completed.
    const float cupSize = group ? 110 : 108 + 14 * float(index);
    const bool narrow = width < 460;
    const float middle = narrow ? 88 : 96, text = narrow ? 170 : 186;
    Ui::Box(tile, "Trophee",
            {.place = Place{{0, 0.5f}, {0, 0.5f}, Vec2(0.5f), {middle, 4}, Vec2(cupSize)},
             .color = bright ? Color::White : Color(0.55f, 0.6f, 0.64f),
             .sprite = MatchUi::Art(group ? "Tournaments/icon_teams" : "Tournaments/icon_cup"),
             .keepAspect = true});
    const Color ink = reward.completed || now ? GameUi::Gold : Silver;
    const float right = reward.completed ? 50 : now ? 28 : 14;  // room for the tick or the golden rim
    const Place line{{0, 1}, {1, 1}, {0, 1}, {text, -12 - swell}, {-text - swell - right, 54}};
    GameUi::Title(tile, "Etape",
                  {.text = ShortName(reward.stage), .size = 48, .place = line, .color = ink, .align = Align::Left});
    CupLook::AddMoney(tile, Currency::Pieces, reward.pieces, 40, At(Anchor::TopLeft, {120, 50}, {text, -70 - swell}));
    if (reward.billets > 0)
        CupLook::AddMoney(tile, Currency::Billets, reward.billets, 40,
                          At(Anchor::TopLeft, {120, 50}, {text, -120 - swell}));
    if (ReachesLimit(cup, index))  // a repeated prize has no tickets, so there is room
        GameUi::Text(tile, "Plafond",
                     {.text = LimitReached(),
                      .size = 32,
                      .smallest = 26,
                      .place = Place{{0, 1}, {1, 1}, {0, 1}, {text, -114 - swell}, {-text - swell - 14, 66}},
                      .align = Align::Left,
                      .wrap = true});
    if (reward.completed) GameUi::CheckMark(tile, {-12, -14});
}

// --- the group ---

void CupWindow::AddGroup(const Tournament& cup, Rect& panel) {
    // The rows share the height left between Head and Foot. In a panel 700 high, four teams get
    // (700 - 72 - 24 - 36) / 4 = 142 each, at 72, 226, 380 and 534, and the last ends at 676, just
    // above Foot.
    constexpr float Head = 72, Gap = 12, Foot = 24, Inset = 26;
    GameUi::Fabric(panel);
    GameUi::Text(panel, "Poule titre",
                 {.text = Texts::Get("Cup_GroupShort", "POULE · TOP 2 QUALIFIÉS"),
                  .size = 40,
                  .place = FromTop(14, 54, 24),
                  .color = GameUi::Gold});
    // At least 1, so that an empty table does not divide by zero.
    const float count = float(std::max<size_t>(1, cup.standings.size()));
    const float high = (panel.Size().y - Head - Foot - Gap * (count - 1)) / count;
    for (size_t i = 0; i < cup.standings.size(); ++i) {
        const TournamentStanding& team = cup.standings[i];
        PlateLook look = GameUi::Look(Tone::Dark);
        if (team.mine) look.top = Color::Hex(0x2F9490), look.bottom = Color::Hex(0x1D6468);
        look.radius = 26, look.depth = 8;
        const float top = Head + float(i) * (high + Gap);
        AddTeam(
            team,
            GameUi::Panel(panel, "Classement " + std::to_string(team.rank), FromTop(top, high, Inset), look).GetRect());
        // The dashed line follows the second row by position, not by `rank`, so the standings have
        // to come in ranking order. It is 10 high in a gap of 12, which leaves 1 above and below.
        // With fewer than two teams there is no line.
        if (i != 1) continue;
        Rect& line = Ui::Group(panel, "Limite", FromTop(top + high + Gap / 2 - 5, 10, Inset + 14));
        constexpr int Dashes = 16;  // teams below this line are eliminated
        // Each dash fills 62% of its sixteenth, so the line ends a little before the right edge.
        for (int dash = 0; dash < Dashes; ++dash)
            Ui::Box(line, "Trait",
                    {.place = Share(float(dash) / Dashes, 0, (float(dash) + 0.62f) / Dashes, 1),
                     .color = Color::Hex(0xFFD15C)});
    }
}

void CupWindow::AddTeam(const TournamentStanding& team, Rect& row) {
    // The crest shrinks with the row: 112 in a row of 142, but 94 in a row of 120. The texts start
    // after it, at 92 + crest + 24, and leave 160 on the right for the points and their unit.
    const float crest = std::min(112.0f, row.Size().y - 26);
    GameUi::Title(row, "Place",
                  {.text = std::to_string(team.rank),
                   .size = 54,
                   .place = At(Anchor::Left, {66, 70}, {14, 4}),
                   .color = team.rank <= 2 ? GameUi::Gold : Silver});
    // The player's own row passes 0, which CupLook::Crest turns into the club's crest whatever
    // `team_id` holds.
    Ui::Box(row, "Blason",
            {.place = At(Anchor::Left, Vec2(crest), {92, 4}),
             .sprite = CupLook::Crest(team.mine ? 0 : team.team_id),
             .keepAspect = true});
    const float left = 92 + crest + 24;
    const auto line = [&](float up) {
        return Place{{0, 0.5f}, {1, 0.5f}, {0, 0.5f}, {left, 4 + up}, {-left - 160, 48}};
    };
    GameUi::Text(row, "Equipe",
                 {.text = GameContentText::Team(team.team_id, team.name),
                  .size = 42,
                  .smallest = 30,
                  .place = line(21),
                  .color = team.mine ? GameUi::Gold : Color::White,
                  .align = Align::Left});
    GameUi::Text(row, "Buts",
                 {.text = Texts::ChoosePlural(
                      Texts::Get("Cup_GroupStats", "{0} match(s) · {1}-{2} buts", {team.played, team.gf, team.ga})),
                  .size = 34,
                  .smallest = 26,
                  .place = line(-22),
                  .color = GameUi::Muted,
                  .align = Align::Left});
    GameUi::Text(row, "Unite",
                 {.text = Texts::ChoosePlural(Texts::Get("Cup_PointsUnit", "pt(s)"), team.points),
                  .size = 36,
                  .smallest = 28,
                  .place = At(Anchor::Right, {60, 60}, {-26, 0}),
                  .color = GameUi::Muted,
                  .align = Align::Left});
    // Right-aligned and ending 96 from the edge, the number stops 10 before its unit, which takes
    // the space from 86 to 26. More digits therefore grow to the left, away from the unit.
    GameUi::Title(row, "Points",
                  {.text = std::to_string(team.points),
                   .size = 54,
                   .place = At(Anchor::Right, {90, 70}, {-96, 4}),
                   .align = Align::Right});
}

// --- the next match ---

void CupWindow::AddNext(const Tournament& cup, Rect& panel) {
    const bool wide = CupLook::IsWide(*content);
    AddRays(panel, {0.5f, wide ? 0.5f : 0.62f}, Color(1, 1, 1, 0.13f));
    AddOpponent(cup, panel, wide);
    // Formation and match can be used only while the cup's phase is "open"; the bracket stays
    // available in the other phases.
    const bool open = cup.phase == "open";
    // The large button occupies 44 to 190 from the bottom, so this row at 206 sits 16 above it.
    Rect& row = Ui::Group(panel, "Boutons", FromBottom(206, wide ? 128 : 140, 40));
    Place left = Share(0, 0, 0.5f, 1), right = Share(0.5f, 0, 1, 1);
    // Each half gives up 12 and moves 6 outwards, which opens a gap of 24 in the middle and keeps
    // the outer edges in place.
    left.size.x = right.size.x = -12;
    left.position.x = -6, right.position.x = 6;
    auto& formation =
        GameUi::Button(row, "Formation", {.text = Texts::Get("Cup_Formation", "FORMATION"), .size = 48, .place = left});
    formation.SetInteractable(open);
    formation.Clicked.Add(this, [this] { Windows::Open("cup_formation", Subject()); });
    AddBracketButton(row, right);
    mainButton = GameUi::Button(panel, "Match suivant",
                                {.text = Texts::Get("Cup_NextMatch", "MATCH SUIVANT"),
                                 .size = 76,
                                 .tone = Tone::Gold,
                                 .place = FromBottom(44, 146, 40)});
    mainButton->SetInteractable(open);
    mainButton->AddSibling<DeliberateTaps>();
    mainButton->Clicked.Add(this, [this] { Play(); });
}

// Puts the two crests and the versus sign at equal steps. On a wide page they start at the left
// edge and the texts follow beside them; on a narrow one they are measured from the centre, at
// -252, 0 and 252, with the texts beneath. `tight` is the wide layout in a panel under 1000, with
// smaller crests and steps.
void CupWindow::AddOpponent(const Tournament& cup, Rect& panel, bool wide) {
    const int opponent = TournamentService::OpponentOf(cup);
    const bool tight = wide && panel.Size().x < 1000;
    const float size = tight ? 124 : wide ? 150 : 198, step = tight ? 152 : wide ? 200 : 252, y = wide ? -116 : -152;
    const Vec2 anchor = wide ? Vec2(0, 1) : Vec2(0.5f, 1);
    const float first = tight ? 104 : wide ? 142 : -step;
    const auto spot = [&](float x, float across) { return Place{anchor, anchor, Vec2(0.5f), {x, y}, Vec2(across)}; };
    Ui::Box(panel, "Blason", {.place = spot(first, size), .sprite = CupLook::Crest(0), .keepAspect = true});
    GameUi::Versus(panel, spot(first + step, 0.9f * size));
    // With no opponent yet the number is 0, which Crest would show as the player's own club, so
    // the teams icon takes its place.
    Ui::Box(panel, "Adversaire blason",
            {.place = spot(first + 2 * step, size),
             .sprite = opponent ? CupLook::Crest(opponent) : MatchUi::Art("Tournaments/icon_teams"),
             .keepAspect = true});

    // The texts begin after the second crest's right edge: 104 + 2 * 152 + 62 + 24 = 494 in the
    // tight layout and 142 + 2 * 200 + 75 + 44 = 661 in the normal wide one.
    const float left = wide ? first + 2 * step + size / 2 + (tight ? 24 : 44) : 40;
    const Align align = wide ? Align::Left : Align::Centre;
    const auto line = [left](float down, float high) {
        return Place{{0, 1}, {1, 1}, {0, 1}, {left, -down}, {-left - 40, high}};
    };
    // The sentence is filled with an empty name and trimmed, leaving just its lead-in; the name
    // gets a larger line of its own below.
    GameUi::Text(panel, "Annonce",
                 {.text = Trim(Texts::Get("Cup_NextOpponent", "Prochain adversaire : {0}", {""})),
                  .size = 36,
                  .smallest = 24,
                  .place = line(wide ? 46 : 276, 48),
                  .color = Color::Hex(0xCFEBF0),
                  .align = align,
                  .ellipsis = true});
    GameUi::Text(panel, "Adversaire",
                 {.text = cup.opponent_name.empty() ? "—" : GameContentText::Team(opponent, cup.opponent_name),
                  .size = wide ? 52.0f : 58.0f,
                  .smallest = 34,
                  .place = line(wide ? 98 : 322, 74),
                  .align = align});

    const bool group = cup.stage == "group";
    Rect& chips =
        Ui::Group(panel, "Regles", Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {0, wide ? -212.0f : -424.0f}, {100, 76}});
    // `width` is where the next chip starts: after a first chip of 200 the second one is at 222.
    // SetWidth at the end gives the group its real length, which centres the row, as the group
    // hangs from the middle of the panel.
    float width = CupLook::AddChip(chips, "formation", "1 + 3", {0, 0}) + 22;
    width += group ? CupLook::AddChip(chips, "teams",
                                      Texts::Get("Cup_GroupTime", "POULES  {0}", {TournamentTexts::Length(cup.rules)}),
                                      {width, 0})
                   : CupLook::AddChip(chips, "cup", Texts::Get("Cup_GoldenGoal", "1er BUT"), {width, 0});
    chips.SetWidth(width);
}

void CupWindow::AddBracketButton(Component& parent, Place place) {
    GameUi::Button(parent, "Tableau final",
                   {.text = Texts::Get("Cup_Bracket", "TABLEAU FINAL"), .size = 48, .place = place})
        .Clicked.Add(this, [this] { Windows::Open("cup_bracket", Subject()); });
}

// --- after the last match ---

void CupWindow::AddEnd(const Tournament& cup, Rect& page, Place place) {
    const bool champion = cup.stage == "champion", wide = CupLook::IsWide(page);
    PlateLook look{.radius = 46, .golden = champion};
    if (champion)
        look.top = Color::Hex(0x7B50C4), look.bottom = Color::Hex(0x43308C), look.edge = Color::Hex(0x241650);
    else
        look.top = Color::Hex(0x3F7290), look.bottom = Color::Hex(0x28506A), look.edge = Color::Hex(0x10293A);
    Rect& panel = GameUi::Panel(page, "Fin", place, look).GetRect();
    GameUi::Fabric(panel);
    AddEndPicture(panel, champion, wide);
    const float right = 52;
    Rect& words = Ui::Group(panel, "Suite",
                            wide ? Place{{0.385f, 0}, {1, 1}, {0, 0.5f}, {0, 4}, {-right, 0}}
                                 : Place{{0, 0}, {1, 0.57f}, {0.5f, 0}, {0, 12}, {-2 * right, 0}});
    const float top = wide ? 0 : -70;
    GameUi::Title(words, "Etape",
                  {.text = TournamentService::StageName(cup.stage),
                   .size = 122,
                   .place = FromTop(top + 38, 134),
                   .color = champion ? GameUi::Gold : Color::Hex(0xD2E1EA),
                   .align = wide ? Align::Left : Align::Centre});
    AddReplayGains(cup, words, FromTop(top + 198, 118), wide);
    // The note appears once any prize has been claimed, even in an earlier run, and adds the day's
    // limit when nothing is left of it.
    if (std::ranges::any_of(cup.reward_history, &StageReward::claimed))
        GameUi::Text(words, "Regle gains",
                     {.text = Texts::Get("Cup_ReplayRewards", "Déjà remporté : pièces ÷ {0}, aucun billet.",
                                         {StageReward::ReplayDivisor}) +
                              (LeftToday() <= 0 ? " (" + LimitReached() + ")" : ""),
                      .size = 38,
                      .smallest = 28,
                      .place = FromTop(top + 324, 54),
                      .align = wide ? Align::Left : Align::Centre});
    AddEndButtons(cup, Ui::Group(words, "Boutons", FromBottom(40, 150)));
}

void CupWindow::AddEndButtons(const Tournament& cup, Rect& buttons) {
    Place left = Share(0, 0, 0.68f, 1), rest = Share(0.68f, 0, 1, 1);
    left.size.x = -13, left.position.x = -6.5f, rest.size.x = -13, rest.position.x = 6.5f;
    // Takes over the role of mainButton from the next match's button: ShowAll builds one layout or
    // the other, so Restart locks the button that is on the page.
    mainButton = GameUi::Button(
        buttons, "Rejouer",
        {.text = Texts::Get("Cup_Replay", "REJOUER LA COUPE"), .size = 72, .tone = Tone::Gold, .place = left});
    mainButton->SetInteractable(cup.phase == "open");
    mainButton->AddSibling<DeliberateTaps>();
    mainButton->Clicked.Add(this, [this] { Restart(); });
    AddBracketButton(buttons, rest);
}

// --- actions ---

Task<> CupWindow::Play() {
    // `busy` lasts until the coroutine ends. If the button is already busy it tests false and a
    // second tap stops here, so two searches cannot run side by side.
    const Busy busy(*mainButton);
    if (!busy) co_return;
    Toast::Hide();  // "À toi de jouer." would cover the search
    const Outcome outcome = co_await The<OnlinePlay>().PlayCup(Subject());
    if (outcome) co_return;
    // A failure that OnlinePlay can explain is shown and ends here. The others are worded by the
    // tournament service and followed by a refresh, so the page catches up if the cup has changed
    // meanwhile.
    if (const std::string why = OnlinePlay::Explain(outcome); !why.empty()) co_return Toast::Show(why);
    Toast::ShowFailure(outcome, TournamentService::Explain(outcome));
    The<TournamentService>().Refresh();
}

Task<> CupWindow::Restart() {
    const Busy busy(*mainButton);
    if (!busy) co_return;
    co_await The<TournamentService>().Refresh();  // another phone may have changed the squad
    // Looked up after the refresh, never before, because the refresh may replace the list that the
    // pointer leads into. For the same reason `cup` must not be used after the next co_await.
    const Tournament* cup = The<TournamentService>().Find(Subject());
    if (!cup) co_return;
    // The cup starts again by saving the squad and formation it already has, with the last
    // argument true.
    const Outcome outcome = co_await The<TournamentService>().SaveFormation(cup->id, cup->squad, cup->formation, true);
    Toast::ShowFailure(outcome, TournamentService::Explain(outcome));
}

}  // namespace Vorlane
