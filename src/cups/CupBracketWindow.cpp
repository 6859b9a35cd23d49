/*
 * Draws a cup's knockout tree as four columns, from the quarter finals to the champion, with a
 * later match level with the middle of those that feed it. Build looks up the cup, creates two
 * groups for the connecting lines and then fills the columns from left to right. Each column finds
 * its round by stage name and hands it down to its boxes; a round that does not exist yet travels
 * as a null pointer and gives placeholder teams. Team id 0 is the player, whose current match gets
 * a golden box and whose wins get golden lines.
 */
#include "cups/CupBracketWindow.h"

#include <algorithm>

#include "base/Texts.h"
#include "cups/CupLook.h"
#include "player/GameContentText.h"
#include "player/TournamentService.h"

namespace Vorlane {
namespace {

constexpr int Columns = 4;
constexpr const char* Stages[Columns] = {"quarter", "semi", "final", "champion"};
constexpr int Matches[Columns] = {4, 2, 1, 1};
// The step divides the width left beside one column by the three steps, 0.778 / 3 ≈ 0.259, so the
// last column ends exactly at the right edge. About 0.037 stays free between two columns for the
// connectors.
constexpr float ColumnShare = 0.222f, ColumnStep = (1 - ColumnShare) / (Columns - 1), BoxHeight = 170;
constexpr Color Grey = Color::Hex(0x86A0A8);

// Null when the cup has no round for that stage, as before the knockout phase begins.
const BracketRound* RoundOf(const Tournament& cup, const char* stage) {
    const auto found = std::ranges::find(cup.bracket_rounds, stage, &BracketRound::stage);
    return found == cup.bracket_rounds.end() ? nullptr : &*found;
}

/// The vertical middle of a match, as a share of the height from the top.
float MiddleOf(int column, int match) {
    // Four matches give 0.125, 0.375, 0.625 and 0.875; two give 0.25 and 0.75, midway between
    // their pairs. Callers subtract the result from 1 because anchors are measured from the
    // bottom.
    return (float(match) + 0.5f) / float(Matches[column]);
}

bool Won(const BracketRound* round, int team) {
    return round && std::ranges::find(round->winners, team) != round->winners.end();
}

// A null team is one not known yet. A team that is not null requires a round that is not null,
// since the round's winners are read without another test; AddMatch guarantees this by taking
// teams only from the round.
void AddTeam(Rect& place, const TournamentTeam* team, const BracketRound* round) {
    // Nobody has lost while the round lists no winners; after that, each team missing from the
    // list has.
    const bool won = team && Won(round, team->id), lost = team && !won && !round->winners.empty();
    // The order matters: losing is tested first, so the player's own team turns grey after a
    // defeat instead of staying gold.
    const Color ink = !team || lost ? Grey : won || team->id == 0 ? GameUi::Gold : Color::White;
    Ui::Box(place, "Blason",
            {.place = At(Anchor::Left, {62, 62}, {2, 0}),
             .color = !team  ? Color(1, 1, 1, 0.5f)
                      : lost ? Color(0.6f, 0.62f, 0.66f)
                             : Color::White,
             .sprite = team ? CupLook::Crest(team->id) : MatchUi::Art("Tournaments/icon_teams"),
             .keepAspect = true});
    GameUi::Text(place, "Nom",
                 {.text = team ? GameContentText::Team(team->id, team->name) : Texts::Get("Cup_ToCome", "À venir"),
                  .size = 38,
                  .smallest = 26,
                  .place = Fill(80, 0, 6, 0),
                  .color = ink,
                  .align = Align::Left,
                  .ellipsis = true});
}

void AddMatch(const Tournament& cup, Rect& place, const BracketRound* round, int match) {
    const auto team = [&](int half) -> const TournamentTeam* {
        // Teams are stored in pairs, one pair per match: match 3 reads indices 6 and 7. A list
        // that is too short gives null for the missing half.
        const size_t index = size_t(2 * match + half);
        return round && index < round->teams.size() ? &round->teams[index] : nullptr;
    };
    const TournamentTeam *upper = team(0), *lower = team(1);
    // Only the player's match in the stage the cup has reached is highlighted, so matches already
    // played in earlier rounds look ordinary again.
    const bool next = round && round->stage == cup.stage && ((upper && upper->id == 0) || (lower && lower->id == 0));
    PlateLook look{.radius = 28, .depth = 8};
    if (next) look.top = Color::Hex(0x37AABE), look.bottom = Color::Hex(0x175A86), look.golden = true;
    // The negative margin makes the highlighted box 8 units larger on each side; the wider inset
    // below keeps its teams clear of the golden edge.
    Rect& box = GameUi::Panel(place, "Boite", Fill(next ? -8 : 0), look).GetRect();
    const float inset = next ? 24 : 14;
    Rect& inside = Ui::Group(box, "Equipes", Fill(inset, inset + 6, inset, inset));
    Ui::Box(inside, "Separation",
            {.place = Place{{0, 0.5f}, {1, 0.5f}, Vec2(0.5f), {0, 0}, {-12, 5}}, .color = Color::Hex(0x0A2630, 0.8f)});
    AddTeam(Ui::Group(inside, "Haut", Share(0, 0.5f, 1, 1)), upper, round);
    AddTeam(Ui::Group(inside, "Bas", Share(0, 0, 1, 0.5f)), lower, round);
}

void AddChampion(Rect& place, const BracketRound* round) {
    Rect& box =
        GameUi::Panel(
            place, "Champion", Fill(),
            {.top = Color::Hex(0x7B50C4), .bottom = Color::Hex(0x43308C), .edge = Color::Hex(0x241650), .radius = 42})
            .GetRect();
    Image& window = Ui::Box(box, "Rayons", {.place = Fill(6, 18, 6, 6), .radius = 36});
    // The rays are 900 units square, far taller than the champion's box, so they are cut to the
    // rounded shape of their parent. The shape serves only as the mask and is not drawn itself.
    window.AddSibling<ShapeMask>().showsShape = false;
    auto& rays = Ui::Group(window, "Eventail", Around({0.5f, 0.6f}, Vec2(900))).AddSibling<Rays>();
    rays.SetColor(Color(1, 0.82f, 0.5f, 0.45f));
    Ui::Box(box, "Trophee",
            {.place = Fill(40, 130, 40, 24), .sprite = MatchUi::Art("Tournaments/icon_cup"), .keepAspect = true});
    // The champion's round is read as holding the winner in first place; without one the name
    // falls back to the placeholder and no crest is added.
    const TournamentTeam* team = round && !round->teams.empty() ? &round->teams.front() : nullptr;
    if (team)
        Ui::Box(
            box, "Blason",
            {.place = At(Anchor::Bottom, {84, 84}, {0, 258}), .sprite = CupLook::Crest(team->id), .keepAspect = true});
    GameUi::Text(box, "Nom",
                 {.text = team ? GameContentText::Team(team->id, team->name) : Texts::Get("Cup_ToCome", "À venir"),
                  .size = 44,
                  .smallest = 28,
                  .place = FromBottom(30, 60, 20),
                  .color = team ? GameUi::Gold : Color::Hex(0xD9C8F5),
                  .ellipsis = true});
}

/// The line from a match to the next one of its winner.
void AddConnector(Rect& bracket, int column, int match, bool golden) {
    constexpr float Thick = 13;
    const float from = ColumnStep * float(column) + ColumnShare, to = ColumnStep * float(column + 1),
                middle = (from + to) / 2;
    // Integer division finds the next match: quarter final 3 leads to 3 * 2 / 4 = 1, the second
    // semi-final. Its line then runs from height 0.125 to 0.25.
    const float start = 1 - MiddleOf(column, match),
                end = 1 - MiddleOf(column + 1, match * Matches[column + 1] / Matches[column]);
    const Color color = golden ? Color::Hex(0xFFC23C) : Color::Hex(0x3C97A2);
    // Build must have created both groups already, because the result of the search is used
    // unchecked.
    Rect& group = *bracket.Object().Find(golden ? "Chemin" : "Liaisons")->Get<Rect>();
    const auto part = [&](float x0, float y0, float x1, float y1) {
        Place place = Share(x0, std::min(y0, y1), x1, std::max(y0, y1));
        // The size is added to the anchored span, so a part whose two ends share a coordinate
        // still gets the full thickness.
        place.size = Vec2(Thick);
        Ui::Box(group, "Liaison", {.place = place, .color = color, .radius = 3}).AddSibling<Outline>().color =
            GameUi::Line;
    };
    part(from, start, middle, start);
    // The final and the champion are both at 0.5, so that connector is a straight line and needs
    // no vertical part.
    if (start != end) part(middle, start, middle, end);
    part(middle, end, to, end);
}

void AddColumn(const Tournament& cup, Rect& bracket, int column) {
    const float left = ColumnStep * float(column);
    const bool current = cup.stage == Stages[column];
    // The heading stands 20 units above the bracket and is 60 wider than its column, which leaves
    // more room for long stage names.
    Place head{{left, 1}, {left + ColumnShare, 1}, {0.5f, 0}, {0, 20}, {60, 64}};
    GameUi::Title(bracket, std::string("Etape ") + Stages[column],
                  {.text = TournamentService::StageName(Stages[column]),
                   .size = 46,
                   .smallest = 28,
                   .place = head,
                   .color = current ? GameUi::Gold : Color::White});
    const BracketRound* round = RoundOf(cup, Stages[column]);
    for (int match = 0; match < Matches[column]; ++match) {
        const float middle = 1 - MiddleOf(column, match);
        if (column + 1 < Columns) {
            const size_t first = size_t(match) * 2;
            // The line is golden only if both teams of the pair are known, one of them is the
            // player and the player is among the winners. A win elsewhere in the round leaves it
            // plain.
            const bool ownWay = round && round->teams.size() > first + 1 &&
                                (round->teams[first].id == 0 || round->teams[first + 1].id == 0) && Won(round, 0);
            AddConnector(bracket, column, match, ownWay);
        }
        const float high = column + 1 == Columns ? 440 : BoxHeight;
        Rect& place = Ui::Group(bracket, "Rencontre " + std::string(Stages[column]) + std::to_string(match),
                                Place{{left, middle}, {left + ColumnShare, middle}, Vec2(0.5f), {0, 0}, {0, high}});
        if (column + 1 == Columns)
            AddChampion(place, round);
        else
            AddMatch(cup, place, round, match);
    }
}

}  // namespace

void CupBracketWindow::Build(Rect& page) {
    CupLook::AddFrame(*this, page, Texts::Get("Cup_Bracket", "TABLEAU FINAL"));
    const Tournament* cup = The<TournamentService>().Find(Subject());
    if (!cup) return Close();
    const bool pending = cup->bracket_rounds.empty();
    // Half of the height beyond 1080 goes to each margin, so the bracket keeps its height on
    // taller pages: at 1280, tall is 100 and the bracket is 1280 - 150 - 336 = 794 high, as it is
    // at 1080.
    const float side = CupLook::SideMargin(page), tall = std::max(0.0f, page.Size().y - 1080) / 2;
    Rect& bracket = Ui::Group(page, "Rencontres", Fill(side, (pending ? 110 : 50) + tall, side, 236 + tall));
    // Both groups come before the columns, which look them up by name, and so the lines also lie
    // behind the match boxes.
    for (const char* way : {"Liaisons", "Chemin"}) Ui::Group(bracket, way);  // the player's own path is drawn on top
    for (int column = 0; column < Columns; ++column) AddColumn(*cup, bracket, column);
    if (pending)
        GameUi::Text(
            page, "Attente",
            {.text = Texts::Get("Cup_BracketPending", "Termine les poules pour découvrir les quarts de finale."),
             .size = 40,
             .place = FromBottom(30 + tall / 2, 60, side),
             .color = GameUi::Gold});
}

}  // namespace Vorlane
