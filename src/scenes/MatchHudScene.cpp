#include "scenes/MatchHudScene.h"

#include "engine/Resources.h"
#include "engine/World.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/MatchUi.h"
#include "match_hud/SafeAreaFitter.h"
#include "match_hud/TurnTimerBars.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

constexpr float PlateWidth = 236, PlateHeight = 92;

/// A golden rim around a dark field, for a text to stand on.
Image& AddPlate(Component& parent, const char* name, const Place& place, float radius, float rim) {
    Image& plate = Ui::Box(parent, name, {.place = place, .color = MatchUi::Gold, .radius = radius});
    Ui::Box(plate, "Fond", {.place = Fill(rim), .color = MatchUi::Hollow, .radius = radius * 0.8f});
    return plate;
}

void AddScore(Component& board, MatchHudView& view) {
    Image& clock = AddPlate(board, "Chrono", At(Anchor::Top, {150, 50}, {0, -PlateHeight + 4}), 15, 4);
    view.timerText = Ui::Label(clock, "Texte", {.size = 32, .smallest = 20, .place = Fill(10, 4, 10, 4), .bold = true});
    Image& score = AddPlate(board, "Score", At(Anchor::Top, {PlateWidth, PlateHeight}), 22, 7);
    view.scoreText = Ui::Label(
        score, "Texte", {.size = 72, .smallest = 48, .place = Fill(20, 4, 20, 4), .font = MatchUi::DisplayFont()});
}

/// The bar that empties with the side's turn, along the lower edge of its panel.
TurnTimerBars::Bar AddTurnBar(Component& panel, Color color) {
    Image& track =
        Ui::Box(panel, "Temps du tour",
                {.place = {{0, 0}, {1, 0}, {0.5f, 0.5f}, {0, 0}, {-40, 14}}, .color = MatchUi::Hollow, .radius = 7});
    TurnTimerBars::Bar bar;
    bar.root = track.GetRect();
    bar.fill = Ui::Box(track, "Remplissage", {.place = Fill(3), .color = color, .mode = ImageMode::FillHorizontal});
    return bar;
}

TurnTimerBars::Bar AddTeam(Component& board, MatchHudView& view, size_t slot) {
    const float side = slot == 0 ? -1 : 1;
    const Vec2 inner{slot == 0 ? 1 : 0, 1};  // the corner next to the score
    const Place place{{0.5f, 1}, {0.5f, 1}, inner, {side * (PlateWidth / 2 - 12), -8}, {430, 76}};
    Image& panel = Ui::Box(board, slot == 0 ? "Domicile" : "Visiteur",
                           {.place = place, .color = MatchUi::Panel.WithAlpha(0.94f), .radius = 22});
    const bool left = slot == 0;
    view.teamNames[slot] = Ui::Label(panel, "Nom",
                                     {.size = 36,
                                      .smallest = 22,
                                      .place = left ? Fill(84, 8, 30, 4) : Fill(30, 8, 84, 4),
                                      .bold = true,
                                      .ellipsis = true});
    const Place outer{
        {left ? 0.0f : 1.0f, 0.5f}, {left ? 0.0f : 1.0f, 0.5f}, {0.5f, 0.5f}, {-side * 30, 0}, {100, 100}};
    Image& disc = Ui::Box(panel, "Écusson", {.place = outer, .color = MatchUi::Hollow, .sprite = Ui::Disc()});
    view.crests[slot] = Ui::Box(disc, "Blason", {.place = Fill(8), .sprite = Ui::Disc(), .keepAspect = true});
    return AddTurnBar(panel, left ? Color(0.12f, 0.64f, 1) : Color(1, 0.27f, 0.19f));
}

/// The game's own crests, as long as nobody knows the teams better.
class TeamCrests : public ITeamVisualSource {
public:
    std::optional<TeamVisual> TryGetTeamVisual(int teamId) override {
        constexpr int Count = 10;
        TeamVisual visual;
        visual.crest = Resources::Load<Sprite>("Crests/crest_0" + std::to_string((teamId % Count + Count) % Count));
        return visual;
    }
};

void AddAnnouncements(Component& hud, MatchHudView& view) {
    const Ui::LabelOptions title{.size = 130,
                                 .place = At(Anchor::Centre, {1400, 260}, {0, 40}),
                                 .font = MatchUi::DisplayFont(),
                                 .outline = 0.2f,
                                 .outlineColor = Color32(MatchUi::DarkText)};
    view.phaseText = Ui::Label(hud, "Phase", title);
    Rect& goal = Ui::Group(hud, "Annonce de but");
    Label& word = Ui::Label(goal, "Texte", title);
    word.Restyle([](TextStyle& style) { style.size = 230; });
    view.goalAnnouncement = goal.AddSibling<GoalAnnouncement>();
}

}  // namespace

void BuildMatchHud(Scene& scene) {
    if (!TeamVisuals::Fallback) TeamVisuals::Fallback = std::make_shared<TeamCrests>();
    SceneObject& hud = scene.Add(MatchUi::HudName);
    hud.Add<Rect>();
    auto& canvas = hud.Add<Canvas>(MatchUi::HudOrder);
    auto& view = hud.Add<MatchHudView>();
    view.paintCrests = true;

    Rect& safe = Ui::Group(canvas, "Zone sûre");
    safe.AddSibling<SafeAreaFitter>();
    Rect& board = Ui::Group(safe, "Tableau", At(Anchor::Top, {1180, 140}, {0, -12}));
    auto& bars = hud.Add<TurnTimerBars>();
    bars.tintWithTeam = false;  // the kits' colours are too dark for a thin bar
    bars.homeBar = AddTeam(board, view, 0);
    bars.awayBar = AddTeam(board, view, 1);
    AddScore(board, view);
    AddAnnouncements(canvas, view);
}

}  // namespace Vorlane
