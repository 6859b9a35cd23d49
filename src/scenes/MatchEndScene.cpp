#include "engine/Resources.h"
#include "engine/World.h"
#include "match_hud/MatchEndScreen.h"
#include "match_hud/MatchUi.h"
#include "match_scene/MatchTexts.h"
#include "scenes/MatchHudScene.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

constexpr float ColumnX = 500;  // of a team, from the card's middle

/// Everything on the card is outlined: it lies on a pattern.
Label& Write(Component& parent, const char* name, Vec2 size, Vec2 position, float fontSize, std::string text = "",
             Color color = Color::White) {
    return Ui::Label(parent, name,
                     {.text = std::move(text),
                      .size = fontSize,
                      .place = At(Anchor::Centre, size, position),
                      .color = color,
                      .bold = true,
                      .outline = 0.16f,
                      .outlineColor = {4, 18, 12, 255}});
}

Label& Shrinking(Label& label, float smallest) {
    label.Restyle([smallest](TextStyle& style) { style.smallest = smallest; });
    return label;
}

MatchEndScreen::Side AddTeam(Component& card, int slot) {
    const float x = slot == 0 ? -ColumnX : ColumnX;
    MatchEndScreen::Side side;
    side.badge =
        Ui::Group(card, slot == 0 ? "Écusson domicile" : "Écusson visiteur", At(Anchor::Centre, {230, 230}, {x, 120}));
    side.ring = Ui::Box(*side.badge, "Anneau", {.sprite = Ui::Disc()});
    Ui::Box(*side.badge, "Fond", {.place = Fill(12), .color = MatchUi::Hollow, .sprite = Ui::Disc()});
    side.crest = Ui::Box(*side.badge, "Blason", {.place = Fill(28), .keepAspect = true});
    side.name = Shrinking(Write(card, "Nom", {430, 64}, {x, -40}, 50), 26);
    side.scorers = Shrinking(Write(card, "Buteurs", {430, 230}, {x, -195}, 36, "", MatchUi::Gold), 18);
    side.scorers->Restyle([](TextStyle& style) { style.vertical = VerticalAlign::Top; });
    return side;
}

/// One line of the comparison: home, what it is, away.
void AddStatistic(Component& card, const std::string& caption, float y, Ref<Label>& home, Ref<Label>& away) {
    home = Write(card, "Domicile", {130, 56}, {-195, y}, 42);
    away = Write(card, "Visiteur", {130, 56}, {195, y}, 42);
    Shrinking(Write(card, "Statistique", {250, 50}, {0, y}, 30, caption, MatchUi::Muted), 18);
}

void AddCard(Component& window, MatchEndScreen& screen) {
    Image& card = Ui::Box(window, "Carte",
                          {.place = At(Anchor::Centre, {1500, 740}, {0, 40}), .color = MatchUi::Panel, .radius = 48});
    screen.card = card.GetRect();
    Ui::Box(card, "Toile",
            {.place = Fill(24), .color = {1, 1, 1, 0.05f}, .sprite = MatchUi::Fabric(), .mode = ImageMode::Tiled});
    for (int slot : {0, 1}) screen.sides[size_t(slot)] = AddTeam(card, slot);

    screen.scoreText = Write(card, "Score", {560, 210}, {0, 120}, 190);
    screen.scoreText->Restyle([](TextStyle& style) { style.font = MatchUi::DisplayFont(), style.bold = false; });
    auto& [home, away] = screen.sides;
    AddStatistic(card, MatchTexts::Get("End_Shots", "TIRS"), -40, home.shots, away.shots);
    AddStatistic(card, MatchTexts::Get("End_Accuracy", "PRÉCISION"), -115, home.accuracy, away.accuracy);
    screen.turnsText = Write(card, "Tours", {560, 56}, {0, -205}, 42, "", MatchUi::Muted);

    Image& reward =
        Ui::Box(card, "Récompense",
                {.place = At(Anchor::Centre, {900, 84}, {0, -300}), .color = MatchUi::Hollow, .radius = 42});
    screen.rewardRow = reward.Object();
    screen.rewardText = Write(reward, "Texte", {840, 64}, {0, 0}, 42, "", MatchUi::Gold);
}

void AddBanner(Component& window, MatchEndScreen& screen) {
    const auto ribbon = MatchUi::RibbonArt();
    Image& banner =
        Ui::Box(window, "Bannière",
                {.place = At(Anchor::Centre, {1000, 160}, {0, 418}), .color = MatchUi::Gold, .sprite = ribbon});
    if (ribbon) banner.SetColor(Color::White), banner.SetMode(ImageMode::Simple), banner.SetKeepAspect(true);
    screen.banner = banner.GetRect();
    screen.bannerBackground = banner;
    screen.bannerText = Ui::Label(banner, "Texte",
                                  {.size = 78,
                                   .smallest = 46,
                                   .place = At(Anchor::Centre, {680, 100}, {0, 8}),
                                   .font = MatchUi::DisplayFont(),
                                   .outline = 0.16f,
                                   .outlineColor = {4, 18, 12, 255}});
}

Button& AddButton(Component& row, const char* name, const std::string& caption, bool primary) {
    const Anchor side = primary ? Anchor::Right : Anchor::Left;
    Button& button = Ui::Button(row, name, {.place = At(side, {640, 130})});
    Image& face = *button.Get<Image>();
    MatchUi::SkinButton(face, true, 130);
    if (const auto art = MatchUi::ButtonArt(primary)) face.SetSprite(art);  // both of one make
    Ui::Label(button, "Texte", {.text = caption, .bold = true});
    MatchEndScreen::FitButtonLabel(button);
    return button;
}

}  // namespace

void BuildMatchEndScreen(Scene& scene) {
    auto& screen = scene.Add("Fin du match").Add<MatchEndScreen>();
    SceneObject& window = screen.Object().AddInactiveChild("Fenêtre");
    window.Add<Rect>();
    auto& canvas = window.Add<Canvas>(MatchEndScreen::OverlaySortingOrder);
    screen.content = window;
    screen.contentGroup = window.Add<CanvasGroup>();
    Ui::Box(canvas, "Voile", {.color = {0.015f, 0.05f, 0.03f, 0.94f}, .catchesTouches = true});
    AddCard(canvas, screen);
    AddBanner(canvas, screen);

    Rect& row = Ui::Group(canvas, "Boutons", At(Anchor::Centre, {1320, 130}, {0, -435}));
    screen.menuButton = AddButton(row, "Menu", MatchTexts::Get("End_Menu", "MENU"), false);
    screen.replayButton = AddButton(row, "Rejouer", MatchTexts::Get("End_Replay", "REJOUER"), true);
    screen.victoryClip = Resources::Load<AudioClip>("Audio/SFX/victory");
    screen.defeatClip = Resources::Load<AudioClip>("Audio/SFX/defeat");
}

}  // namespace Vorlane
