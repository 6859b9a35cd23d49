#include "base/Texts.h"
#include "engine/World.h"
#include "match_hud/MatchEndScreen.h"
#include "scenes/MatchHudScene.h"
#include "ui/GameUi.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

constexpr float ColumnX = 500;  // of a team, from the card's middle

/// Everything on the card hangs from its top edge, since the lower one comes and goes.
Place Hung(Vec2 size, float x, float down) {
    return Around({0.5f, 1}, size, {x, -down});
}

/// Everything on the card is outlined: it lies on a pattern.
Label& Write(Component& parent, const char* name, const Place& place, float fontSize, std::string text = "",
             Color color = Color::White) {
    return Ui::Label(parent, name,
                     {.text = std::move(text),
                      .size = fontSize,
                      .smallest = fontSize / 2,
                      .place = place,
                      .color = color,
                      .bold = true,
                      .outline = 0.16f,
                      .outlineColor = {4, 18, 12, 255}});
}

MatchEndScreen::Side AddTeam(Component& card, int slot) {
    const float x = slot == 0 ? -ColumnX : ColumnX;
    MatchEndScreen::Side side;
    side.badge = Ui::Group(card, slot == 0 ? "Écusson domicile" : "Écusson visiteur", Hung({230, 230}, x, 250));
    side.ring = Ui::Box(*side.badge, "Anneau", {.sprite = Ui::Disc()});
    Ui::Box(*side.badge, "Fond", {.place = Fill(12), .color = MatchUi::Hollow, .sprite = Ui::Disc()});
    side.crest = Ui::Box(*side.badge, "Blason", {.place = Fill(28), .keepAspect = true});
    side.name = Write(card, "Nom", Hung({430, 64}, x, 410), 50);
    side.scorers = Write(card, "Buteurs", Hung({430, 230}, x, 450).WithPivot({0.5f, 1}), 36, "", MatchUi::Gold);
    return side;
}

/// One line of the comparison: home, what it is, away.
void AddStatistic(Component& card, const std::string& caption, float down, Ref<Label>& home, Ref<Label>& away) {
    home = Write(card, "Domicile", Hung({130, 56}, -195, down), 42);
    away = Write(card, "Visiteur", Hung({130, 56}, 195, down), 42);
    Write(card, "Statistique", Hung({250, 50}, 0, down), 36, caption, MatchUi::Muted);
}

void AddCard(Component& frame, MatchEndScreen& screen) {
    const Place column{{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, 0}, {1500, 0}};
    Plate& card = GameUi::Panel(frame, "Carte", column, {.radius = 54});
    screen.card = card.GetRect();
    GameUi::Fabric(card);
    for (int slot : {0, 1}) screen.sides[size_t(slot)] = AddTeam(card, slot);

    screen.scoreText = Write(card, "Score", Hung({560, 210}, 0, 250), 190);
    screen.scoreText->Restyle([](TextStyle& style) { style.font = MatchUi::DisplayFont(), style.bold = false; });
    auto& [home, away] = screen.sides;
    AddStatistic(card, Texts::Get("End_Shots", "TIRS"), 410, home.shots, away.shots);
    AddStatistic(card, Texts::Get("End_Accuracy", "PRÉCISION"), 485, home.accuracy, away.accuracy);
    screen.turnsText = Write(card, "Tours", Hung({560, 56}, 0, 575), 42, "", MatchUi::Muted);

    Image& reward = Ui::Box(card, "Récompense",
                            {.place = Hung({560, 84}, 0, 660), .color = MatchUi::Hollow, .radius = 42});  // of a column
    screen.rewardRow = reward.Object();
    screen.rewardText = Write(reward, "Texte", Fill(30, 10, 30, 10), 42, "", MatchUi::Gold);
    screen.rows = {home.scorers->GetRect(), away.scorers->GetRect(), screen.turnsText->GetRect(), reward.GetRect()};
}

/// White cloth, dyed by the result.
void AddBanner(Component& frame, MatchEndScreen& screen) {
    Image& banner = Ui::Box(
        frame, "Bannière",
        {.place = Around({0.5f, 1}, {1000, 160}, {0, 8}), .sprite = MatchUi::Art("RubanResultat"), .keepAspect = true});
    screen.banner = banner.GetRect();
    screen.bannerBackground = banner;
    screen.bannerText = Ui::Label(banner, "Texte",
                                  {.size = 78,
                                   .smallest = 30,
                                   .place = At(Anchor::Centre, {680, 100}, {0, 8}),
                                   .font = MatchUi::DisplayFont(),
                                   .outline = 0.16f,
                                   .outlineColor = {4, 18, 12, 255}});
}

/// Most want another match: that button is the larger one, under the right thumb.
void AddButtons(Component& frame, MatchEndScreen& screen) {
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
    SceneObject& window = screen.Object().AddInactiveChild("Fenêtre");
    window.Add<Rect>();
    auto& canvas = window.Add<Canvas>(MatchEndScreen::OverlaySortingOrder);
    screen.content = window;
    screen.contentGroup = window.Add<CanvasGroup>();
    Ui::Box(canvas, "Voile", {.color = {0.015f, 0.05f, 0.07f, 0.82f}, .catchesTouches = true});
    Rect& frame = Ui::Group(canvas, "Cadre", {{0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}, {0, 40}, {0, 740}});
    screen.frame = frame;
    AddCard(frame, screen);
    AddBanner(frame, screen);
    AddButtons(frame, screen);
}

}  // namespace Vorlane
