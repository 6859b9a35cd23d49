/*
 * Builds the overlay for the end of a match and hands its parts to a MatchEndScreen.
 * BuildMatchEndScreen makes the window as an inactive child, lays the veil and the rays at the
 * back, then adds the card, the banner and the buttons to one frame. Each helper stores references
 * to what it creates in the screen object, which is the state they share. Score, names and scorers
 * are left empty here. Later parts are drawn over earlier ones, so the order of the calls is also
 * the order of the layers.
 */
#include "base/Texts.h"
#include "engine/World.h"
#include "match_hud/MatchEndScreen.h"
#include "scenes/MatchHudScene.h"
#include "ui/GameUi.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

/// Everything on the card hangs from its top edge, since the lower one comes and goes.
Place Hung(Vec2 size, float x, float down) {
    // `down` is the distance from the top edge to the middle of the part, not to its top. A part
    // 476 high at 344 reaches from 106 to 582.
    return Around({0.5f, 1}, size, {x, -down});
}

Label& Write(Component& parent, const char* name, const Place& place, float fontSize, std::string text = "",
             Color color = Color::White) {
    return GameUi::Text(parent, name, {.text = std::move(text), .size = fontSize, .place = place, .color = color});
}

/// In the side's colour: its name, and below whoever scored, or its crest alone.
MatchEndScreen::Side AddTeam(Component& card, int slot) {
    // Both tables are indexed by slot, 0 for home and 1 for away; no other value is valid.
    constexpr Color Tops[] = {Color::Hex(0x4A9CE8), Color::Hex(0xE8604C)},
                    Feet[] = {Color::Hex(0x1F55A8), Color::Hex(0xA82A2E)};
    MatchEndScreen::Side side;
    // The panels mirror each other at 488 from the middle. At 476 wide they end at 726, which
    // leaves 24 to the edge of the card, 1500 wide.
    Plate& panel = GameUi::Panel(
        card, slot == 0 ? "Domicile" : "Visiteur", Hung({476, 476}, slot == 0 ? -488 : 488, 344),
        {.top = Tops[slot], .bottom = Feet[slot], .edge = (Feet[slot] * 0.6f).WithAlpha(1), .radius = 40});
    GameUi::Fabric(panel, 0.06f);
    side.panel = panel;
    side.name = GameUi::Text(panel, "Nom", {.size = 46, .place = FromTop(24, 64, 34), .ellipsis = true});
    Rect& content = Ui::Group(panel, "Contenu", Fill(30, 40, 30, 92));
    side.hero = Ui::Group(content, "Meilleur buteur", At(Anchor::Left, {224, 336}));
    side.scorers = Write(content, "Buteurs", At(Anchor::TopRight, {184, 176}), 36, "", MatchUi::Gold);
    // Write has no option for a smallest size, so it is set afterwards: long lists of scorers may
    // shrink from 36 to 22.
    side.scorers->Restyle([](TextStyle& style) { style.smallest = 22; });
    side.badge = Ui::Group(content, slot == 0 ? "Écusson domicile" : "Écusson visiteur");
    // Three layers, from back to front: a full disc, an ivory one at 90 % of its size and the
    // crest at 72 %. What shows of the first forms the ring.
    side.ring = Ui::Box(*side.badge, "Anneau", {.sprite = Ui::Disc()});
    Ui::Box(*side.badge, "Fond",
            {.place = Share(0.05f, 0.05f, 0.95f, 0.95f), .color = GameUi::Ivory, .sprite = Ui::Disc()});
    side.crest = Ui::Box(*side.badge, "Blason", {.place = Share(0.14f, 0.14f, 0.86f, 0.86f), .keepAspect = true});
    return side;
}

/// One line of the comparison: home, what it is, away.
void AddStatistic(Component& card, const std::string& caption, float down, Ref<Label>& home, Ref<Label>& away) {
    Plate& row = GameUi::Hollow(card, "Statistique", Hung({470, 66}, 0, down));
    // `home` and `away` are references to the caller's fields, so these lines store the new labels
    // directly in the two sides.
    home = Write(row, "Domicile", At(Anchor::Left, {112, 56}, {12, 0}), 40);
    away = Write(row, "Visiteur", At(Anchor::Right, {112, 56}, {-12, 0}), 40);
    Write(row, "Titre", Fill(124, 4, 124, 4), 36, caption, MatchUi::Muted);
}

void AddCard(Component& frame, MatchEndScreen& screen) {
    // Stretches over the full height of the frame, with a fixed width of 1500.
    const Place column{{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, 0}, {1500, 0}};
    Plate& card = GameUi::Panel(frame, "Carte", column, {.radius = 54});
    screen.card = card.GetRect();
    GameUi::Fabric(card);
    // Must come before the statistics: AddTeam returns a whole side, and assigning it later would
    // wipe the labels that AddStatistic stores there.
    for (int slot : {0, 1}) screen.sides[size_t(slot)] = AddTeam(card, slot);

    screen.scoreText = GameUi::Title(card, "Score", {.size = 200, .smallest = 90, .place = Hung({490, 210}, 0, 232)});
    // Bound by reference, so that the labels end up in the screen and not in a copy.
    auto& [home, away] = screen.sides;
    AddStatistic(card, Texts::Get("End_Shots", "TIRS"), 385, home.shots, away.shots);
    AddStatistic(card, Texts::Get("End_Accuracy", "PRÉCISION"), 463, home.accuracy, away.accuracy);
    screen.turnsText = Write(card, "Tours", Hung({490, 56}, 0, 544), 40, "", MatchUi::Muted);

    // Reaches from 604 to 688 below the top edge, which is 22 under the team panels.
    Image& reward = Ui::Box(card, "Récompense",
                            {.place = Hung({900, 84}, 0, 646), .color = MatchUi::Hollow, .radius = 42});  // of a column
    screen.rewardRow = reward.Object();
    screen.rewardText = Write(reward, "Texte", Fill(30, 10, 30, 10), 42, "", MatchUi::Gold);
    screen.rows = {home.panel->GetRect(), reward.GetRect()};
}

/// White cloth, dyed by the result.
void AddBanner(Component& frame, MatchEndScreen& screen) {
    // Its middle lies 14 above the frame's top edge, so it hangs about 80 over the card. It is
    // added after the card to be drawn in front.
    Image& banner = Ui::Box(frame, "Bannière",
                            {.place = Around({0.5f, 1}, {1180, 189}, {0, 14}),
                             .sprite = MatchUi::Art("RubanResultat"),
                             .keepAspect = true});
    screen.banner = banner.GetRect();
    screen.bannerBackground = banner;
    screen.bannerText =
        GameUi::Title(banner, "Texte", {.size = 100, .smallest = 44, .place = At(Anchor::Centre, {830, 130}, {0, 8})});
}

/// Most want another match: that button is the larger one, under the right thumb.
void AddButtons(Component& frame, MatchEndScreen& screen) {
    // Hangs below the frame: its middle is 112 under the lower edge, so the buttons start 42 below
    // the card. The widths 460 and 820 with the gap of 40 fill the 1320 exactly.
    Rect& row = Ui::Group(frame, "Boutons", Around({0.5f, 0}, {1320, 140}, {0, -112}));
    auto& sideBySide = row.AddSibling<LinearGroup>(false);
    sideBySide.align = Anchor::Centre;  // the menu's alone, when there is no other
    sideBySide.spacing = 40;
    const auto add = [&row](const char* name, std::string caption, float width, Tone tone) -> Button& {
        return GameUi::Button(
            row, name,
            {.text = std::move(caption), .size = 60, .tone = tone, .place = At(Anchor::Centre, {width, 140})});
    };
    screen.menuButton = add("Menu", Texts::Get("End_Menu", "MENU"), 460, Tone::Teal);
    screen.replayButton = add("Rejouer", Texts::Get("End_Replay", "REJOUER"), 820, Tone::Gold);
}

}  // namespace

void BuildMatchEndScreen(Scene& scene) {
    auto& screen = scene.Add("Fin du match").Add<MatchEndScreen>();
    // The screen component sits on the parent, so it is not switched off along with the window.
    SceneObject& window = screen.Object().AddInactiveChild("Fenêtre");
    window.Add<Rect>();
    auto& canvas = window.Add<Canvas>(MatchEndScreen::OverlaySortingOrder);
    screen.content = window;
    screen.contentGroup = window.Add<CanvasGroup>();
    // Darkens the match and catches touches, so that they do not reach what lies behind.
    Ui::Box(canvas, "Voile", {.color = {0.015f, 0.05f, 0.07f, 0.82f}, .catchesTouches = true});
    // Shares the offset of 40 with the frame below, which keeps the rays centred on the card.
    screen.rays = Ui::Group(canvas, "Rayons", At(Anchor::Centre, Vec2(3000), {0, 40})).AddSibling<Rays>();
    Rect& frame = Ui::Group(canvas, "Cadre", {{0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}, {0, 40}, {0, 740}});
    screen.frame = frame;
    AddCard(frame, screen);
    AddBanner(frame, screen);
    AddButtons(frame, screen);
}

}  // namespace Vorlane
