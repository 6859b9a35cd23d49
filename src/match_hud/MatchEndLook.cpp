#include "match_hud/MatchEndLook.h"

#include "base/Texts.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

namespace {

/// Everything on the card hangs from its top edge, since the lower one comes and goes.
Place Hung(Vec2 size, float x, float down) {
    return Around({0.5f, 1}, size, {x, -down});
}

Label& Write(Component& parent, const char* name, const Place& place, float fontSize, std::string text = "",
             Color color = Color::White) {
    return GameUi::Text(parent, name, {.text = std::move(text), .size = fontSize, .place = place, .color = color});
}

/// In the side's colour: its name, and below whoever scored, or its crest alone.
MatchEndLook::Side AddTeam(Component& card, int slot) {
    constexpr Color Tops[] = {Color::Hex(0x4A9CE8), Color::Hex(0xE8604C)},
                    Feet[] = {Color::Hex(0x1F55A8), Color::Hex(0xA82A2E)};
    MatchEndLook::Side side;
    Plate& panel = GameUi::Panel(
        card, slot == 0 ? "Domicile" : "Visiteur", Hung({476, 476}, slot == 0 ? -488 : 488, 344),
        {.top = Tops[slot], .bottom = Feet[slot], .edge = (Feet[slot] * 0.6f).WithAlpha(1), .radius = 40});
    GameUi::Fabric(panel, 0.06f);
    side.panel = panel;
    side.name = GameUi::Text(panel, "Nom", {.size = 46, .place = FromTop(24, 64, 34), .ellipsis = true});
    Rect& content = Ui::Group(panel, "Contenu", Fill(30, 40, 30, 92));
    side.hero = Ui::Group(content, "Meilleur buteur", At(Anchor::Left, {224, 336}));
    side.scorers = Write(content, "Buteurs", At(Anchor::TopRight, {184, 176}), 36, "", MatchUi::Gold);
    side.scorers->Restyle([](TextStyle& style) { style.smallest = 22; });
    side.badge = Ui::Group(content, slot == 0 ? "Écusson domicile" : "Écusson visiteur");
    side.ring = Ui::Box(*side.badge, "Anneau", {.sprite = Ui::Disc()});
    Ui::Box(*side.badge, "Fond",
            {.place = Share(0.05f, 0.05f, 0.95f, 0.95f), .color = GameUi::Ivory, .sprite = Ui::Disc()});
    side.crest = Ui::Box(*side.badge, "Blason", {.place = Share(0.14f, 0.14f, 0.86f, 0.86f), .keepAspect = true});
    return side;
}

/// One line of the comparison: home, what it is, away.
void AddStatistic(Component& card, const std::string& caption, float down, Ref<Label>& home, Ref<Label>& away) {
    Plate& row = GameUi::Hollow(card, "Statistique", Hung({470, 66}, 0, down));
    home = Write(row, "Domicile", At(Anchor::Left, {112, 56}, {12, 0}), 40);
    away = Write(row, "Visiteur", At(Anchor::Right, {112, 56}, {-12, 0}), 40);
    Write(row, "Titre", Fill(124, 4, 124, 4), 36, caption, MatchUi::Muted);
}

void AddCard(Component& frame, MatchEndLook& look) {
    const Place column{{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, 0}, {1500, 0}};
    Plate& card = GameUi::Panel(frame, "Carte", column, {.radius = 54});
    look.card = card.GetRect();
    GameUi::Fabric(card);
    for (int slot : {0, 1}) look.sides[size_t(slot)] = AddTeam(card, slot);

    look.score = GameUi::Title(card, "Score", {.size = 200, .smallest = 90, .place = Hung({490, 210}, 0, 232)});
    auto& [home, away] = look.sides;
    AddStatistic(card, Texts::Get("End_Shots", "TIRS"), 385, home.shots, away.shots);
    AddStatistic(card, Texts::Get("End_Accuracy", "PRÉCISION"), 463, home.accuracy, away.accuracy);
    look.turns = Write(card, "Tours", Hung({490, 56}, 0, 544), 40, "", MatchUi::Muted);

    Image& reward = Ui::Box(card, "Récompense",
                            {.place = Hung({900, 84}, 0, 646), .color = MatchUi::Hollow, .radius = 42});  // of a column
    look.reward = reward.GetRect();
    look.rewardText = Write(reward, "Texte", Fill(30, 10, 30, 10), 42, "", MatchUi::Gold);
}

/// White cloth, dyed by the result.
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

/// Most want another match: that button is the larger one, under the right thumb.
void AddButtons(Component& frame, MatchEndLook& look) {
    Rect& row = Ui::Group(frame, "Boutons", Around({0.5f, 0}, {1320, 140}, {0, -112}));
    auto& sideBySide = row.AddSibling<LinearGroup>(false);
    sideBySide.align = Anchor::Centre;  // the menu's alone, when there is no other
    sideBySide.spacing = 40;
    const auto add = [&row](const char* name, std::string caption, float width, Tone tone) -> Button& {
        return GameUi::Button(
            row, name,
            {.text = std::move(caption), .size = 60, .tone = tone, .place = At(Anchor::Centre, {width, 140})});
    };
    look.menuButton = add("Menu", Texts::Get("End_Menu", "MENU"), 460, Tone::Teal);
    look.replayButton = add("Rejouer", Texts::Get("End_Replay", "REJOUER"), 820, Tone::Gold);
}

}  // namespace

MatchEndLook MatchEndLook::Build(SceneObject& parent, int order) {
    MatchEndLook look;
    SceneObject& window = parent.AddInactiveChild("Fenêtre");
    window.Add<Rect>();
    auto& canvas = window.Add<Canvas>(order);
    look.window = window;
    look.group = window.Add<CanvasGroup>();
    Ui::Box(canvas, "Voile", {.color = {0.015f, 0.05f, 0.07f, 0.82f}, .catchesTouches = true});
    look.rays = Ui::Group(canvas, "Rayons", At(Anchor::Centre, Vec2(3000), {0, 40})).AddSibling<Rays>();
    Rect& frame = Ui::Group(canvas, "Cadre", {{0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}, {0, 40}, {0, 740}});
    look.frame = frame;
    AddCard(frame, look);
    AddBanner(frame, look);
    AddButtons(frame, look);
    return look;
}

}  // namespace Vorlane::Match::Runtime
