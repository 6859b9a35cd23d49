/*
 * Lays out one card per drill and starts a match from the card whose button is pressed. Build
 * makes the row and calls AddCard for each drill number; AddCard draws a small pitch, the drill's
 * texts and a button that keeps only the drill's value. A press goes to Launch, which takes the
 * plan from DrillLead, replaces its two sides and hands it to Matches::Start. The window keeps no
 * state of its own, so the drill is the one thing that travels from the card to the match.
 */
#include "home/TrainingMenu.h"

#include "base/Texts.h"
#include "match_hud/DrillLead.h"
#include "match_hud/TrainingBoard.h"
#include "match_hud/TrainingSession.h"
#include "match_hud/TrainingUi.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "match_setup/PlayerSides.h"
#include "player/CollectionService.h"
#include "ui/GameUi.h"

namespace Vorlane {

using Match::TrainingDrill;
using namespace Match::Runtime;

namespace {

/// The first card of the catalogue with the shield power that some drills need, lent to players who don't own it. Empty
/// if there is none.
std::string ShieldCard() {
    // The shelf's order decides which card is lent, as the first match ends the search. Ids that
    // the catalogue cannot find are skipped.
    for (const CollectionItem* item : The<CollectionService>().Current().Shelf(CollectionSpace::Players))
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(item->id))
            if (card->power == Match::PowerId::ForestSanctuary) return card->id;
    return "";
}

// The spot is measured from the pitch's centre: (0, 0) lands at (0.5, 0.5) of the grass, (1, 1) at
// (0.96, 0.9) and (-1, -1) at (0.04, 0.1). Spots within that range therefore keep their centre on
// the grass.
void AddMark(Rect& pitch, const char* name, Vec2 spot, float size, Color color) {
    Image& edge = Ui::Box(pitch, name,
                          {.place = Around(Vec2(0.5f) + spot * Vec2(0.46f, 0.4f), Vec2(size + 8)),
                           .color = GameUi::Line,
                           .sprite = Ui::Disc()});
    // The edge is 8 larger than the mark and this disc is inset by 4 on each side, so a size of 26
    // gives a 34 wide disc with a 4 wide rim.
    Ui::Box(edge, "Couleur", {.place = Fill(4), .color = color, .sprite = Ui::Disc()});
}

void AddPitch(Component& card, TrainingDrill drill) {
    // The pitch starts 20 below the card's top and is 178 high, so it ends at 198, just above the
    // drill's name at 206.
    Plate& grass = GameUi::Panel(card, "Terrain", {{0, 1}, {1, 1}, {0.5f, 1}, {0, -20}, {-36, 178}},
                                 {.top = Color::Hex(0x6CBB3A),
                                  .bottom = Color::Hex(0x4C9A2A),
                                  .radius = 20,
                                  .depth = 0,
                                  .gloss = 0,
                                  .shadow = 0});
    constexpr Color Chalk = Color(1, 1, 1, 0.55f);
    Ui::Box(grass, "Milieu", {.place = {{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, 0}, {4, -12}}, .color = Chalk});
    // The goals are centred on the left and right edges, so half of their width of 12 lies outside
    // the grass.
    for (float side : {0.0f, 1.0f})
        Ui::Box(grass, "But", {.place = Around({side, 0.5f}, {12, 56}), .color = Color::White});
    const auto spots = TrainingBoard::StartPositions(drill);
    for (Vec2 spot : spots.home) AddMark(grass.GetRect(), "Allié", spot, 26, MatchUi::SideLight(0));
    for (Vec2 spot : spots.away) AddMark(grass.GetRect(), "Adversaire", spot, 26, MatchUi::SideLight(1));
    AddMark(grass.GetRect(), "Ballon", spots.ball, 12, Color::White);
}

void Launch(TrainingDrill drill) {
    if (LoadingCurtain::IsVisible()) return;  // second tap: already loading
    MatchPlan plan = DrillLead::Plan(drill, ShieldCard());
    // Both sides are replaced as a whole, so the changes to their fields must come after this line
    // or they would be lost.
    plan.sides = {PlayerSides::Own(), PlayerSides::OfClub(0)};
    plan.sides[0].club = Texts::Get("Training_YourTeam", "Ton équipe");
    plan.sides[0].player.clear();
    plan.sides[1].club = Texts::Get("Training_Opponent", "Exercice");
    // Keeps the two team ids different: an own team 2 meets team 1, and any other own team meets
    // team 2.
    plan.sides[1].teamId = plan.sides[0].teamId == 2 ? 1 : 2;
    Matches::Start(std::move(plan));
}

}  // namespace

Window::Frame TrainingMenu::GetFrame() const {
    return {.title = Texts::Get("Training_Title", "TERRAIN D’ENTRAÎNEMENT"), .size = {1860, 850}};
}

void TrainingMenu::Build(Rect& page) {
    GameUi::Text(page, "Sous-titre",
                 {.text = Texts::Get("Training_Subtitle", "Un geste à maîtriser. Un défi à la fois."),
                  .size = 42,
                  .place = FromTop(0, 64)});
    // Leaves 76 free at the top for the subtitle, which is 64 high, and 70 at the bottom for the
    // footer, which is 56 high.
    Rect& row = Ui::Group(page, "Défis", Fill(0, 70, 0, 76));
    // The number is cast straight to the enum, so the drills' values must run from 0 to Drills - 1
    // without a gap.
    for (int drill = 0; drill < TrainingUi::Drills; ++drill) AddCard(row, TrainingDrill(drill));
    GameUi::Text(
        page, "Durée",
        {.text = Texts::Get("Training_Footer", "{0} secondes par défi · Essais illimités · Aucun coût d’entrée",
                            {int(TrainingSession::SecondsAnAttempt)}),
         .size = 36,
         .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 56}},
         .color = MatchUi::Muted});
}

void TrainingMenu::AddCard(Rect& row, TrainingDrill drill) {
    constexpr float Gap = 20;
    // With five drills the width is 0.2, so drill 2 spans 0.4 to 0.6 of the row. The negative size
    // then narrows the card by the gap.
    const float width = 1.0f / TrainingUi::Drills, left = width * float(drill);
    Place place = Share(left, 0, left + width, 1);
    place.size = {-Gap, 0};
    Plate& card = GameUi::Panel(row, "Défi " + std::to_string(int(drill) + 1), place,
                                {.top = Color::Hex(0x2B7B86), .bottom = Color::Hex(0x18505C), .shadow = 0.25f});
    AddPitch(card, drill);
    GameUi::Title(card, "Nom",
                  {.text = TrainingUi::Title(drill),
                   .size = 38,
                   .smallest = 30,
                   .place = {{0, 1}, {1, 1}, {0.5f, 1}, {0, -206}, {-30, 96}},
                   .color = MatchUi::Gold,
                   .wrap = true});
    GameUi::Text(card, "Objectif",
                 {.text = TrainingUi::Overview(drill), .size = 36, .place = Fill(20, 158, 20, 298), .wrap = true});
    // The drill is captured by value because the button is pressed long after AddCard has
    // returned.
    GameUi::Button(card, "Commencer",
                   {.text = Texts::Get("Training_Play", "JOUER"),
                    .size = 52,
                    .tone = Tone::Green,
                    .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 26}, {-36, 116}}})
        .Clicked.Add(this, [drill] { Launch(drill); });
}

}  // namespace Vorlane
