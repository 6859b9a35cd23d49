/*
 * Creates the end screen's window and lays it out. Build makes the fixed tree of veil, rays, card,
 * banner and buttons, and leaves several parts without a final place, because these depend on the
 * screen and the content. The caller then sets the reward texts and adds the scorers, and Arrange
 * positions everything from them, with ArrangeSide doing each team's panel. Arrange therefore has
 * to run after the content is in, and again when the content or the screen size changes.
 */
#include "match_hud/MatchEndLook.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/ui/QuickTaps.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

namespace {

/// Anchored to the card's upper edge, since the card's height changes.
Place FromCardTop(Vec2 size, float x, float down) {
    // `down` is given as a positive distance, hence the sign change.
    return Around({0.5f, 1}, size, {x, -down});
}

Label& Write(Component& parent, const char* name, const Place& place, float fontSize, std::string text = "",
             Color color = Color::White) {
    return GameUi::Text(parent, name, {.text = std::move(text), .size = fontSize, .place = place, .color = color});
}

/// A panel in the side's colour, with its name, and below it the scorers or only the crest.
MatchEndLook::Side AddTeam(Component& card, int slot) {
    constexpr Color Tops[] = {Color::Hex(0x4A9CE8), Color::Hex(0xE8604C)},
                    Feet[] = {Color::Hex(0x1F55A8), Color::Hex(0xA82A2E)};
    MatchEndLook::Side side;
    // The edge is the foot colour at 60 % brightness; WithAlpha(1) makes it opaque whatever the
    // multiplication does to alpha.
    Plate& panel = GameUi::Panel(
        card, slot == 0 ? "Domicile" : "Visiteur", Fill(),
        {.top = Tops[slot], .bottom = Feet[slot], .edge = (Feet[slot] * 0.6f).WithAlpha(1), .radius = 40, .gloss = 0});
    GameUi::Fabric(panel, 0.06f);
    side.panel = panel;
    side.name =
        GameUi::Text(panel, "Nom", {.size = 48, .smallest = 32, .place = FromTop(14, 70, 30), .ellipsis = true});
    // The 2:3 shape has to match the 1.5 factor in ArrangeSide.
    side.hero = Ui::Group(panel, "Meilleur buteur", At(Anchor::Centre, {256, 384}));  // the card is scaled to it
    // The scorers and the badge get their places in ArrangeSide, once the number of scorers is
    // known.
    side.scorers = Ui::Group(panel, "Buteurs");
    side.badge = Ui::Group(panel, slot == 0 ? "Écusson domicile" : "Écusson visiteur");
    // Ring, ivory disc and crest lie on top of each other in this order. The disc leaves 5 % free
    // on each side, which is the visible part of the ring: about 9 units on a badge of 186.
    side.ring = Ui::Box(*side.badge, "Anneau", {.sprite = Ui::Disc()});
    Ui::Box(*side.badge, "Fond",
            {.place = Share(0.05f, 0.05f, 0.95f, 0.95f), .color = GameUi::Ivory, .sprite = Ui::Disc()});
    side.crest = Ui::Box(*side.badge, "Blason", {.place = Share(0.14f, 0.14f, 0.86f, 0.86f), .keepAspect = true});
    return side;
}

/// One row of statistics: home value, caption, away value.
void AddStatistic(Component& card, const std::string& caption, float down, Ref<Label>& home, Ref<Label>& away) {
    // Each value takes 12 + 112 = 124 units from its edge, which is the caption's side margin;
    // change them together. The created labels are returned through `home` and `away`.
    Plate& row = GameUi::Hollow(card, "Statistique", FromCardTop({470, 66}, 0, down));
    home = Write(row, "Domicile", At(Anchor::Left, {112, 56}, {12, 0}), 40);
    away = Write(row, "Visiteur", At(Anchor::Right, {112, 56}, {-12, 0}), 40);
    Write(row, "Titre", Fill(124, 4, 124, 4), 32, caption, MatchUi::Muted);
}

void AddCard(Component& frame, MatchEndLook& look) {
    Plate& card = GameUi::Panel(frame, "Carte", Fill(), {.radius = 54});
    look.card = card.GetRect();
    GameUi::Fabric(card);
    for (int slot : {0, 1}) look.sides[size_t(slot)] = AddTeam(card, slot);

    look.score = GameUi::Title(card, "Score", {.size = 200, .smallest = 90, .place = FromCardTop({490, 210}, 0, 222)});
    // References into look.sides, slot 0 first, so AddStatistic fills the labels there.
    auto& [home, away] = look.sides;
    AddStatistic(card, Texts::Get("End_Shots", "TIRS"), 380, home.shots, away.shots);
    AddStatistic(card, Texts::Get("End_Accuracy", "PRÉCISION"), 462, home.accuracy, away.accuracy);
    look.turns = Write(card, "Tours", FromCardTop({490, 56}, 0, 536), 40, "", MatchUi::Muted);

    // Has no place yet: Arrange chooses it by the card's shape and the length of the text.
    Image& reward = Ui::Box(card, "Récompense", {.color = MatchUi::Hollow, .radius = 38});
    look.reward = reward.GetRect();
    look.rewardText =
        GameUi::Text(reward, "Texte",
                     {.size = 42, .smallest = 28, .place = Fill(24, 4, 24, 4), .color = MatchUi::Gold, .wrap = true});
}

/// The picture is white; MatchEndScreen tints it by the result.
void AddBanner(Component& frame, MatchEndLook& look) {
    Image& banner = Ui::Box(frame, "Bannière",
                            {.place = Around({0.5f, 1}, {1180, 189}, {0, 14}),
                             .sprite = MatchUi::Art("RubanResultat"),
                             .keepAspect = true});
    look.banner = banner.GetRect();
    look.ribbon = banner;
    look.result =
        GameUi::Title(banner, "Texte", {.size = 100, .smallest = 44, .place = At(Anchor::Centre, {830, 130}, {0, 8})});
}

/// Replay is the larger button and under the right thumb, as most players want another match.
void AddButtons(Component& frame, MatchEndLook& look) {
    // The two buttons and their gap need 460 + 40 + 820 = 1320 of the row's 1760 units.
    Rect& row = Ui::Group(frame, "Boutons", Around({0.5f, 0}, {1760, 140}, {0, -114}));
    look.buttons = row;
    auto& sideBySide = row.AddSibling<LinearGroup>(false);
    sideBySide.align = Anchor::Centre;  // keeps the menu button centred when there is no replay
    sideBySide.spacing = 40;
    const auto add = [&row](const char* name, std::string caption, float width, Tone tone) -> Button& {
        return GameUi::Button(
            row, name,
            {.text = std::move(caption), .size = 60, .tone = tone, .place = At(Anchor::Centre, {width, 140})});
    };
    look.menuButton = add("Menu", Texts::Get("End_Menu", "MENU"), 460, Tone::Teal);
    look.replayButton = add("Rejouer", Texts::Get("End_Replay", "REJOUER"), 820, Tone::Gold);
    look.replayButton->AddSibling<DeliberateTaps>();
}

}  // namespace

// The window starts inactive, so nothing half built is seen. Creation order matters: the veil
// comes first, to lie behind the rest and catch touches meant for the match, then the rays, then
// the frame.
MatchEndLook MatchEndLook::Build(SceneObject& parent, int order) {
    MatchEndLook look;
    SceneObject& window = parent.AddInactiveChild("Fenêtre");
    window.Add<Rect>();
    auto& canvas = window.Add<Canvas>(order);
    look.window = window;
    look.group = window.Add<CanvasGroup>();
    Ui::Box(canvas, "Voile", {.color = {0.015f, 0.05f, 0.07f, 0.82f}, .catchesTouches = true});
    look.rays = Ui::Group(canvas, "Rayons", At(Anchor::Centre, Vec2(3000), {0, 40})).AddSibling<Rays>();
    Rect& frame = Ui::Group(canvas, "Cadre");
    look.frame = frame;
    // The card precedes the banner, so that the ribbon overlaps the card's upper edge.
    AddCard(frame, look);
    AddBanner(frame, look);
    AddButtons(frame, look);
    return look;
}

// ---- Layout

void MatchEndLook::Arrange(Vec2 screen) {
    constexpr float Edge = 30, Gap = 24, Top = 114;
    // A 4:3 screen (1.33) counts as tall, a 16:9 one (1.78) does not.
    const bool tall = screen.x < 1.5f * screen.y;
    const Vec2 size = tall ? Vec2(1800, 860) : Vec2(std::min(2060.0f, screen.x - 110), 676);
    frame->Set(At(Anchor::Centre, size, {0, 42}));
    // `middle` is what the two panels leave for score and statistics. A screen 1920 wide gives a
    // card of 1810 and so 1810 - 2 × (30 + 597 + 24) = 508. The wider panels are used only when
    // the card exceeds 2000.
    const float wide = size.x > 2000 ? 686 : 597, high = tall ? 576 : 522, middle = size.x - 2 * (Edge + wide + Gap);
    for (int slot : {0, 1}) {
        const float anchor = float(slot);  // the card's left or right edge
        sides[size_t(slot)].panel->GetRect().Set(
            {{anchor, 1}, {anchor, 1}, {anchor, 1}, {slot == 0 ? Edge : -Edge, -Top}, {wide, high}});
        ArrangeSide(slot, wide, high);
    }
    // The text has to be set before PreferredSize measures it below.
    rewardText->SetText(tall && !competition.empty() ? competition + std::string(Separator) + rewardLine : rewardLine);
    // 48 is the label's margin of 24 on both sides. Tall cards never split the line, as their
    // reward box is 1120 wide.
    const bool twoLines = !tall && rewardText->PreferredSize().x > middle - 48;
    if (twoLines) rewardText->SetText(Replace(rewardLine, Separator, "\n"));
    // Two lines need the room of the turns label. Setting it both ways brings the label back when
    // a later call finds space for it.
    turns->Object().SetActive(!twoLines);
    // On a tall card the panels end at 114 + 576 = 690, so the reward can lie below them and be
    // wider than the middle column.
    reward->Set(tall       ? FromCardTop({1120, 84}, 0, 770)
                : twoLines ? FromCardTop({middle, 124}, 0, 578)
                           : FromCardTop({middle, 72}, 0, 606));
}

/// The top scorer's card on the outside; beside it the scorers, with the crest above them if there is room.
void MatchEndLook::ArrangeSide(int slot, float wide, float high) {
    constexpr float Edge = 34, Top = 92, Foot = 26, Gap = 24, Disc = 186, Line = 66, Step = 77;
    const Side& side = sides[size_t(slot)];
    const size_t lines = side.scorers->Object().Children().size();
    // Without scorers the crest stands alone in the panel, and neither the card's place nor the
    // list matters.
    if (lines == 0) return side.badge->Set(At(Anchor::Centre, {300, 300}, {0, -24}));
    const float anchor = float(slot);  // the panel's left or right edge
    const float inwards = slot == 0 ? 1 : -1, card = 256;
    side.hero->Set({{anchor, 1}, {anchor, 1}, {anchor, 1}, {inwards * Edge, -Top}, {card, 1.5f * card}});
    // The column beside the card: it starts at 34 + 256 + 24 = 314, which leaves 257 units in a
    // panel of 597.
    const float left = Edge + card + Gap, room = wide - left - Foot;
    // The list starts at 302 below the crest. In a panel 522 high, two lines end at 456 and fit
    // within 496, but three reach 533 and the crest gives way. At 576 high, three still fit.
    const bool crowded = Top + Disc + Gap + Step * float(lines) > high - Foot;
    side.badge->Object().SetActive(!crowded);
    // The pivot is the badge's middle, unlike that of the other parts, so it is centred in the
    // column and scales evenly around its centre.
    side.badge->Set(
        {{anchor, 1}, {anchor, 1}, {0.5f, 0.5f}, {inwards * (left + room / 2), -Top - Disc / 2}, {Disc, Disc}});
    const float down = crowded ? Top : Top + Disc + Gap;
    side.scorers->Set({{anchor, 1}, {anchor, 1}, {anchor, 1}, {inwards * left, -down}, {room, high - down - Foot}});
    // Steps of 77 with lines of 66 leave 11 units between them.
    for (size_t i = 0; i < lines; ++i)
        side.scorers->Object().Children()[i]->Get<Rect>()->Set(FromTop(Step * float(i), Line));
}

// The line gets its position only from the next Arrange, which counts the children of `scorers`.
// One goal shows just the name; from two on a count such as ×2 follows.
void MatchEndLook::AddScorer(int slot, const std::string& name, int goals) {
    Plate& line = GameUi::Hollow(*sides[size_t(slot)].scorers, "Buteur", Fill());
    Ui::Box(line, "Ballon",
            {.place = At(Anchor::Left, {44, 44}, {12, 0}),
             .sprite = Resources::Load<Sprite>("Collection/ball_cuir"),
             .keepAspect = true});
    // The count takes 60 + 8 = 68 units at the right, so a margin of 76 keeps a long name clear of
    // it.
    const float count = goals > 1 ? 76 : 14;
    GameUi::Text(line, "Nom",
                 {.text = name,
                  .size = 40,
                  .smallest = 26,
                  .place = Fill(64, 4, count, 4),
                  .color = MatchUi::Gold,
                  .align = Align::Left,
                  .ellipsis = true});
    if (goals > 1)
        GameUi::Text(line, "Buts",
                     {.text = "×" + std::to_string(goals), .size = 40, .place = At(Anchor::Right, {60, 56}, {-8, 0})});
}

// Clears the row first, so use the returned button or menuButton afterwards; replayButton is not
// set again here.
Button& MatchEndLook::OfferOnly(const std::string& caption, std::shared_ptr<Sprite> picture) {
    GameUi::Clear(*buttons);
    menuButton = GameUi::Button(*buttons, "Menu",
                                {.text = caption,
                                 .size = 66,
                                 .tone = Tone::Gold,
                                 .place = At(Anchor::Centre, {860, 140}),
                                 .icon = std::move(picture)});
    return *menuButton;
}

}  // namespace Vorlane::Match::Runtime
