/*
 * Builds the display over a running match: a board at the top with both teams, their crests, the
 * score and the clock, and the large announcements in the middle. BuildMatchHud first puts the
 * view and the badges on one object, then the helpers create the visible parts and store
 * references to them in these components. The order matters: AddCrest looks up TeamBadges through
 * the view and reads the essence place that AddTeam has just stored. The score comes after the
 * teams, so that its frame covers their inner ends.
 */
#include "scenes/MatchHudScene.h"

#include "engine/Resources.h"
#include "engine/World.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/TeamBadges.h"
#include "match_hud/TurnTimerBars.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "match_scene/looks/HaloDisc.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/PopIn.h"
#include "ui/SafeAreaFitter.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

// The crest is 118 wide, so its outer edge lies at 606 + 59 = 665, exactly half of the board's
// width of 1330. Change these together.
constexpr float ScoreWidth = 404, BoardHeight = 104, CrestFromMiddle = 606;

/// Score and clock in a golden frame, in the middle of the row.
void AddScore(Component& board, MatchHudView& view) {
    Plate& frame = GameUi::Panel(board, "Score", At(Anchor::Top, {ScoreWidth, BoardHeight}),
                                 {.top = Color::Hex(0x0E3540),
                                  .bottom = Color::Hex(0x081C24),
                                  .radius = 26,
                                  .depth = 4,
                                  .gloss = 0.12f,
                                  .golden = true});
    for (size_t slot : {0, 1}) {
        // Each label covers 79 to 189 from the middle. That stays inside the frame's half width of
        // 202 and leaves the centre free for the clock.
        const Place place = At(Anchor::Centre, {110, 90}, {slot == 0 ? -134.0f : 134.0f, 2});
        view.scores[slot] = Ui::Label(frame, slot == 0 ? "Domicile" : "Visiteur",
                                      {.size = 84, .smallest = 50, .place = place, .font = MatchUi::DisplayFont()});
    }
    // Half of its width is 75, so it fits between the two scores with 4 to spare on each side.
    Image& clock = Ui::Box(
        board, "Chrono", {.place = At(Anchor::Top, {150, 66}, {0, -20}), .color = Color::Hex(0x14333E), .radius = 18});
    view.timerText =
        GameUi::Title(clock, "Texte", {.size = 52, .smallest = 24, .place = Fill(8, 0, 8, 0), .wrap = true});
    view.timerText->SetColor(MatchUi::Gold);
}

/// The team's crest; the golden ring around it shows the time left for the turn.
TurnTimerBars::Bar AddCrest(Component& board, MatchHudView& view, size_t slot) {
    const float x = slot == 0 ? -CrestFromMiddle : CrestFromMiddle;
    const float reach = FeedbackTuning::Current().badgeGlowSpread;
    // Larger than the disc by `reach` on every side and raised by the same amount, so both share
    // one centre: a reach of 20 gives a size of 158. It comes before the disc to lie behind it,
    // and starts out invisible.
    view.Get<TeamBadges>()->glows[slot] = Ui::Box(board, "Lueur",
                                                  {.place = At(Anchor::Top, Vec2(118 + 2 * reach), {x, 4 + reach}),
                                                   .color = Color::Clear,
                                                   .sprite = HaloDisc::HaloSprite()});
    Image& disc = Ui::Box(board, slot == 0 ? "Écusson domicile" : "Écusson visiteur",
                          {.place = At(Anchor::Top, {118, 118}, {x, 4}), .color = GameUi::Line, .sprite = Ui::Disc()});
    // Registers the team's panel, which is the parent of the essence place, together with the
    // crest. The slot is part of the name, as in "essences 0".
    Landmarks::Set("essences " + std::to_string(slot), {view.essencePlaces[slot]->ParentRect(), disc.GetRect()});
    Rect& ring = Ui::Group(disc, "Temps du tour");
    TurnTimerBars::Bar bar;
    bar.root = ring;
    bar.fill = Ui::Box(ring, "Remplissage",
                       {.place = Fill(5), .color = MatchUi::Gold, .sprite = Ui::Disc(), .mode = ImageMode::FillRadial});
    // Covers the middle of the radial fill. The fill is inset by 5 and this disc by 14, so a ring
    // 9 wide remains visible.
    Image& ground = Ui::Box(disc, "Fond", {.place = Fill(14), .color = MatchUi::Hollow, .sprite = Ui::Disc()});
    view.crests[slot] = Ui::Box(ground, "Blason", {.place = Fill(3), .sprite = Ui::Disc(), .keepAspect = true});
    return bar;
}

/// Name and essences between crest and score. The right side mirrors the left.
TurnTimerBars::Bar AddTeam(Component& board, MatchHudView& view, size_t slot) {
    const bool left = slot == 0;
    // `outwards` is the sign that mirrors the right side. The width is 606 - 202 + 16 = 420: from
    // 16 under the score's frame out to the middle of the crest.
    const float outwards = left ? -1 : 1, width = CrestFromMiddle - ScoreWidth / 2 + 16;
    const Color kit = TeamVisuals::KitForSlot(int(slot));
    // The pivot is the upper corner nearest the score, so the position marks the inner edge and
    // the panel grows outwards from there.
    const Place besideScore{
        {0.5f, 1}, {0.5f, 1}, {left ? 1.0f : 0.0f, 1}, {outwards * (ScoreWidth / 2 - 16), -6}, {width, 92}};
    Plate& panel = GameUi::Panel(board, left ? "Domicile" : "Visiteur", besideScore,
                                 {.top = Lerp(kit, Color::White, 0.18f),
                                  .bottom = Lerp(kit, Color::Black, 0.12f),
                                  .edge = Lerp(kit, Color::Black, 0.6f),
                                  .radius = 20,
                                  .depth = 5,
                                  .gloss = 0});
    // Starts fully transparent. It is added before the name and the essences, so it darkens the
    // panel but not them.
    view.shades[slot] = Ui::Box(panel, "Ombre", {.place = Fill(4), .color = {0.02f, 0.04f, 0.08f, 0}, .radius = 18});
    // The wide margin of 68 is on the crest's side, since half of the crest, 59, covers that end
    // of the panel.
    const Place textPlace = left ? Fill(68, 28, 28, 4) : Fill(28, 28, 68, 4);
    view.teamNames[slot] =
        Ui::Label(panel, "Nom", {.size = 38, .smallest = 22, .place = textPlace, .bold = true, .ellipsis = true});
    // The sign is turned round, which moves the place 20 towards the score on both sides, away
    // from the crest.
    view.essencePlaces[slot] = Ui::Group(panel, "Essences", At(Anchor::Bottom, {290, 18}, {-outwards * 20, 18}));
    return AddCrest(board, view, slot);
}

/// Default crests for when no other source knows the teams.
class TeamCrests : public ITeamVisualSource {
public:
    std::optional<TeamVisual> TryGetTeamVisual(int teamId) override {
        constexpr int Count = 10;
        TeamVisual visual;
        // In C++ the remainder of a negative number is negative or zero, so the count is added and
        // the remainder taken again: -3 gives 7 and 13 gives 3. The result is one digit, as the
        // name needs.
        visual.crest = Resources::Load<Sprite>("Crests/crest_0" + std::to_string((teamId % Count + Count) % Count));
        return visual;
    }
};

/// A dark edge below large letters.
void AddDepth(Label& word, float depth) {
    auto& under = word.AddSibling<Shadow>();
    under.color = GameUi::Line;
    under.offset = {0, -depth};
}

void AddAnnouncements(Component& hud, MatchHudView& view) {
    // Shared by the phase text and the goal word, so a change here reaches both.
    const Ui::LabelOptions title{.size = 130,
                                 .place = At(Anchor::Centre, {1400, 260}, {0, 40}),
                                 .font = MatchUi::DisplayFont(),
                                 .outline = 0.2f,
                                 .outlineColor = Color32(MatchUi::DarkText)};
    view.phaseText = Ui::Label(hud, "Phase", title);
    AddDepth(*view.phaseText, 9);
    view.phaseText->AddSibling<CanvasGroup>();
    view.phaseText->AddSibling<PanelPop>();
    Rect& goal = Ui::Group(hud, "Annonce de but");
    Label& word = Ui::Label(goal, "Texte", title);
    // The goal word starts from the shared options and is then enlarged. Its place must grow too,
    // as letters of 330 would not fit a height of 260.
    word.Restyle([](TextStyle& style) { style.size = 330, style.letterSpacing = 7; });
    word.GetRect().Set(At(Anchor::Centre, {1800, 420}, {0, 40}));
    AddDepth(word, 20);
    view.goalAnnouncement = goal.AddSibling<GoalAnnouncement>();
}

}  // namespace

void BuildMatchHud(Scene& scene) {
    // Set only when there is none yet, so a fallback that is already in place is kept.
    if (!TeamVisuals::Fallback) TeamVisuals::Fallback = std::make_shared<TeamCrests>();
    SceneObject& hud = scene.Add(MatchUi::HudName);
    hud.Add<Rect>();
    auto& canvas = hud.Add<Canvas>(MatchUi::HudOrder);
    auto& view = hud.Add<MatchHudView>();
    view.paintCrests = true;
    hud.Add<TeamBadges>();

    // Keeps the board within the safe area. The announcements go on the canvas itself and are
    // centred on the full screen.
    Rect& safe = Ui::Group(canvas, "Zone sûre");
    safe.AddSibling<SafeAreaFitter>();
    Rect& board = Ui::Group(safe, "Tableau", At(Anchor::Top, {1330, BoardHeight}, {0, -10}));
    view.board = board;
    auto& bars = hud.Add<TurnTimerBars>();
    bars.tintWithTeam = false;  // the ring is golden
    // AddTeam passes on the bar that AddCrest made, so each team's panel, crest and ring come from
    // this one call.
    bars.homeBar = AddTeam(board, view, 0);
    bars.awayBar = AddTeam(board, view, 1);
    AddScore(board, view);
    AddAnnouncements(canvas, view);
}

}  // namespace Vorlane
