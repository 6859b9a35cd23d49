#include "scenes/MatchHudScene.h"

#include "engine/Resources.h"
#include "engine/World.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/TurnTimerBars.h"
#include "ui/MatchUi.h"
#include "ui/PanelPop.h"
#include "ui/SafeAreaFitter.h"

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

/// What is left of the side's turn, along the lower edge of its panel.
TurnTimerBars::Bar AddTurnBar(Component& panel, float outwards, Color color) {
    const Place edge{{0, 0}, {1, 0}, {0.5f, 0.5f}, {-outwards * 32, 0}, {-104, 18}};
    Image& track = Ui::Box(panel, "Temps du tour", {.place = edge, .color = MatchUi::Hollow, .radius = 6});
    TurnTimerBars::Bar bar;
    bar.root = track.GetRect();
    bar.fill = Ui::Box(track, "Remplissage", {.place = Fill(4), .color = color, .mode = ImageMode::FillHorizontal});
    return bar;
}

/// Name and crest beside the score, the essences below. The right side mirrors the left.
TurnTimerBars::Bar AddTeam(Component& board, MatchHudView& view, size_t slot) {
    const bool left = slot == 0;
    const float outwards = left ? -1 : 1;
    const Place besideScore{
        {0.5f, 1}, {0.5f, 1}, {left ? 1.0f : 0.0f, 1}, {outwards * (PlateWidth / 2 - 12), -8}, {430, 76}};
    Image& panel =
        Ui::Box(board, left ? "Domicile" : "Visiteur", {.place = besideScore, .color = MatchUi::Panel, .radius = 22});
    const Place name = left ? Fill(84, 8, 30, 4) : Fill(30, 8, 84, 4);
    view.teamNames[slot] =
        Ui::Label(panel, "Nom", {.size = 36, .smallest = 22, .place = name, .bold = true, .ellipsis = true});

    const Place outerEnd = Around({left ? 0 : 1, 0.5f}, {100, 100}, {-outwards * 30, 0});
    Image& disc = Ui::Box(panel, "Écusson", {.place = outerEnd, .color = MatchUi::Hollow, .sprite = Ui::Disc()});
    view.crests[slot] = Ui::Box(disc, "Blason", {.place = Fill(8), .sprite = Ui::Disc(), .keepAspect = true});
    view.essencePlaces[slot] = Ui::Group(board, left ? "Essences domicile" : "Essences visiteur",
                                         At(Anchor::Top, {314, 48}, {outwards * 250, -96}));
    return AddTurnBar(panel, outwards, MatchUi::SideLight(slot));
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
    view.phaseText->AddSibling<CanvasGroup>();
    view.phaseText->AddSibling<PanelPop>();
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
