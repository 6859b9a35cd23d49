/*
 * Stages the half-time break whenever the ends change: arrows, a score board and a title are built
 * anew, run for a fixed time and are then destroyed. Play sets the order and feeds Draw the
 * seconds since the start, from which opacity, board position and arrows follow. The title's
 * letters run on their own clock in GoalAnnouncement, with durations chosen so that they leave
 * together with the rest. The scores are read once, while building.
 */
#include "match_hud/HalfTime.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Texts.h"
#include "match_hud/GoalAnnouncement.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "ui/ClubDisc.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {
namespace {

// Real seconds since the animation began.
constexpr float LeavesAt = 2.2f;                                           // everything fades out
constexpr float ArrowsFrom = 0.3f, ArrowStep = 0.12f, ArrowRound = 0.75f;  // lit one after another, twice

/// An arrowhead that points to the right, with a dark outline.
class Chevron : public Graphic {
public:
    Color top, foot;

private:
    void Fill(UiMesh& mesh) override {
        constexpr float line = 11;
        const Area area = GetRect().Local();
        // The dark shape goes first and a smaller coloured one on top, so that what still shows of
        // the first is the outline.
        Add(mesh, area, 0.62f * area.width, GameUi::Line, GameUi::Line);
        const Area inner{area.x + line, area.y + line, area.width - 2.4f * line, area.height - 2 * line};
        Add(mesh, inner, 0.62f * area.width - 2.6f * line, top, foot);
    }
    // Builds the arrowhead from three rows of two vertices, with the middle row pushed to the
    // right as the tip. For an area 136 wide and a band of 84, the outer rows span 0 to 84 and the
    // middle one 52 to 136.
    static void Add(UiMesh& mesh, Area area, float band, Color top, Color foot) {
        const Color middle = Lerp(foot, top, 0.5f);
        const float centre = area.y + area.height / 2;
        const std::pair<float, Color> rows[] = {{area.YMax(), top}, {centre, middle}, {area.y, foot}};
        int last = -1;
        for (const auto& [y, color] : rows) {
            const float from = y == centre ? area.XMax() - band : area.x;
            const int left = mesh.Vertex({from, y}, Color32(color));
            mesh.Vertex({from + band, y}, Color32(color));
            // Joins this row to the one before with two triangles. The first row has none before
            // it, and a row's right vertex directly follows its left one.
            if (last >= 0) {
                mesh.Triangle(uint16_t(last), uint16_t(left), uint16_t(left + 1));
                mesh.Triangle(uint16_t(last), uint16_t(left + 1), uint16_t(last + 1));
            }
            last = left;
        }
    }
};

PlateLook LookOf(int slot) {
    return slot == 0
               ? PlateLook{.top = Color::Hex(0x3F8FE0), .bottom = Color::Hex(0x1C4BA8), .edge = Color::Hex(0x102C68)}
               : PlateLook{.top = Color::Hex(0xE65A4C), .bottom = Color::Hex(0xA8282C), .edge = Color::Hex(0x641418)};
}

/// The opacity of a side's arrow, counted from the inside: they light up one after another, twice, then stay lit.
float ArrowAlpha(int index, float time) {
    constexpr float Dim = 0.2f;
    const float since = time - ArrowsFrom;
    // The resting state, reached after 1.5 seconds or at once with reduced motion: 0.4, 0.7 and 1
    // from the inside outwards.
    if (since >= 2 * ArrowRound || UiExperiencePreferences::ReducedMotion()) return 0.4f + 0.3f * float(index);
    // Seconds since this arrow was lit in the current round. Arrow 1 at time 1.27 is 0.97 into the
    // show, 0.22 into the second round and 0.1 past its own start, so its opacity is 0.87.
    const float lit = std::fmod(std::max(0.0f, since), ArrowRound) - ArrowStep * float(index);
    return since < 0 || lit < 0 ? Dim : std::max(Dim, 1 - 1.3f * lit);
}

}  // namespace

void HalfTime::OnStarted() {
    runner = Get<MatchRunner>();
    runner->Remote().EndsChanged.Add(this, [this] {
        // A second change of ends during the show restarts it, so that two routines don't draw on
        // the same stage.
        playing.Stop();
        playing = Play();
    });
}

Routine HalfTime::Play() {
    // A run that was stopped didn't reach its last line, so its stage is still there.
    if (stage) stage->Object().Destroy();
    Build();
    SoundManager::Here().PlaySFX("whistle_end", 1, 0.7f);
    co_await Animate(Seconds, [this](float k) { Draw(Seconds * k); });
    stage->Object().Destroy();
}

// ---- Building

void HalfTime::Build() {
    Rect& safe = Ui::Group(MatchUi::Hud(), "Mi-temps");
    safe.AddSibling<SafeAreaFitter>();
    stage = safe;
    group = safe.AddSibling<CanvasGroup>();
    group->SetBlocksTouches(false);
    // Later children are drawn over earlier ones, which puts the arrows at the back and the title
    // in front. All three methods build inside stage, so it is set before them.
    AddArrows();
    AddScore();
    AddTitle();
}

void HalfTime::AddTitle() {
    const float top = stage->Size().y > 1300 ? 150 : 104;
    const Place place = At(Anchor::Top, {1800, 270}, {0, -top});
    Rect& holder = Ui::Group(*stage, "Mot");
    Label& text = Ui::Label(holder, "Texte",
                            {.text = Texts::Get("HalfTime_Title", "MI-TEMPS"),
                             .size = 236,
                             .smallest = 120,
                             .place = place,
                             .color = Color::Hex(0xFFD24A),
                             .font = MatchUi::DisplayFont(),
                             .outline = 0.3f,
                             .outlineColor = Color32(Color::White)});
    text.Restyle([](TextStyle& style) { style.letterSpacing = 7; });  // so that outlines don't overlap
    auto& rim = text.AddSibling<Outline>();
    rim.color = GameUi::Line;
    rim.offset = {9, -9};
    auto& depth = text.AddSibling<Shadow>();
    depth.color = GameUi::Line;
    depth.offset = {-4, -26};
    // Overlaps the foot of the title's box: that one is 270 high, and this starts 238 below its
    // top.
    Plate& pill = GameUi::Panel(*stage, "Consigne", At(Anchor::Top, {472, 68}, {0, -top - 238}),
                                {.radius = 34, .line = 5, .depth = 0, .gloss = 0});
    GameUi::Text(pill, "Texte",
                 {.text = Texts::Get("HalfTime_Ends", "On change de côté"), .size = 42, .place = Fill(24, 4, 24, 4)});
    word = holder.AddSibling<GoalAnnouncement>();
    word->label = text;
    // Play writes message into the label, so without this the default word would replace the
    // translated title.
    word->message = text.Text();
    word->tintWithScoringTeam = false;
    word->outlineColor = Color::White;
    word->outlineWidth = 0.3f;
    word->foot = Color::Hex(0xF79A1E);
    word->exitDuration = Seconds - LeavesAt;
    // The hold depends on the number of letters, which is known only after Play has captured them.
    // Eight letters enter in 0.705 seconds, leaving 2.2 - 0.705 = 1.495 to hold, and the exit set
    // above then ends exactly at Seconds.
    if (word->Play(0)) word->holdDuration = LeavesAt - word->EntryDuration();
}

/// Slot 0 starts the match on the left, so its arrows point right.
void HalfTime::AddArrows() {
    for (int slot : {0, 1})
        for (int i = 0; i < 3; ++i) {
            const float side = slot == 0 ? 1 : -1;
            // The arrows stand at 532, 648 and 764 from the centre, so index 0 is the innermost,
            // as ArrowAlpha expects.
            Rect& place =
                Ui::Group(*stage, "Fleche", At(Anchor::Centre, {136, 214}, {side * (532 + 116 * float(i)), -36}));
            auto& arrow = place.AddSibling<Chevron>();
            arrow.SetCatchesTouches(false);
            arrow.top = Lerp(LookOf(slot).top, Color::White, 0.3f);
            arrow.foot = LookOf(slot).top;
            // A negative width mirrors the arrowhead, which makes slot 1's point left.
            place.Object().SetLocalScale({side, 1, 1});
            arrows[size_t(slot)][size_t(i)] = place.AddSibling<CanvasGroup>();
        }
}

void HalfTime::AddScore() {
    const auto& scores = runner->State().scores;
    board = Ui::Group(*stage, "Score", At(Anchor::Bottom, {1560, 210}, {0, 36}));
    // A draw makes slot 1 the leader here, which affects just the drawing order, as AddSide gilds
    // neither side then.
    const int leader = scores[0] > scores[1] ? 0 : 1;
    AddSide(*board, 1 - leader);
    AddSide(*board, leader);  // drawn last, so that its golden rim is on top
    Plate& middle =
        GameUi::Panel(*board, "Buts", At(Anchor::Centre, {354, 236}, {0, 2}),
                      {.top = Color::Hex(0x1C4C56), .bottom = Color::Hex(0x0F2C36), .radius = 40, .golden = true});
    GameUi::Title(middle, "Texte",
                  {.text = std::to_string(scores[0]) + " - " + std::to_string(scores[1]),
                   .size = 150,
                   .place = Fill(28, 18, 28, 18)});
    Plate& pill = GameUi::Panel(*board, "Situation", At(Anchor::Top, {472, 76}, {0, 82}), GameUi::Look(Tone::Gold));
    GameUi::Title(pill, "Texte", {.text = LeadText(), .size = 44, .smallest = 28, .place = Fill(24, 10, 24, 2)});
}

void HalfTime::AddSide(Rect& parent, int slot) {
    const auto& state = runner->State();
    const bool leads = state.scores[size_t(slot)] > state.scores[size_t(1 - slot)], left = slot == 0;
    PlateLook look = LookOf(slot);
    look.radius = 40;
    look.golden = leads;
    Plate& plate = GameUi::Panel(parent, "Camp", Share(left ? 0 : 0.5f, 0, left ? 0.5f : 1, 1), look);
    GameUi::Fabric(plate, 0.06f);
    const MatchContext& match = runner->Context();
    const std::string name = Matches::LookOf(slot, match).displayName;
    AddClubDisc(plate, match.GetTeamId(slot), name, left ? ClubSide::Player : ClubSide::Opponent,
                At(left ? Anchor::Left : Anchor::Right, {164, 164}, {left ? 34.0f : -34.0f, 6}));
    // The margins keep the name clear of its neighbours: the disc ends at 34 + 164 = 198, before
    // 214, and the middle plate reaches 177 into this half, less than 190.
    GameUi::Text(plate, "Nom",
                 {.text = name,
                  .size = 42,
                  .smallest = 26,
                  .place = left ? Fill(214, 24, 190, 16) : Fill(190, 24, 214, 16),
                  .color = leads ? Color::Hex(0xFFF0B0) : Color::White,
                  .align = left ? Align::Left : Align::Right,
                  .ellipsis = true});
}

std::string HalfTime::LeadText() const {
    const auto& scores = runner->State().scores;
    // For a localSlot other than 1, the text speaks for slot 0.
    const int mine = runner->Context().localSlot == 1 ? 1 : 0;
    const int ahead = scores[size_t(mine)] - scores[size_t(1 - mine)];
    if (ahead == 0) return Texts::Get("HalfTime_Even", "ÉGALITÉ");
    if (ahead == 1) return Texts::Get("HalfTime_LeadOne", "TU MÈNES D’UN BUT");
    if (ahead == -1) return Texts::Get("HalfTime_BehindOne", "UN BUT DE RETARD");
    // The sign is dropped for the text: at 1 to 3 the difference is -2 and the player reads that
    // they are 2 goals behind. A single goal has its own texts above, for the singular.
    return ahead > 0 ? Texts::Get("HalfTime_Lead", "TU MÈNES DE {0} BUTS", {ahead})
                     : Texts::Get("HalfTime_Behind", "{0} BUTS DE RETARD", {-ahead});
}

// ---- Animation

void HalfTime::Draw(float time) {
    // Both run from 0 to 1: come over the first quarter second, leave from 2.2 until Seconds.
    // Their product below fades the whole stage in and out.
    const float come = EaseOut(Clamp01(time / 0.25f)), leave = Clamp01((time - LeavesAt) / (Seconds - LeavesAt));
    group->SetAlpha(come * (1 - leave));
    // Rises from -284 to 36, the resting place that AddScore gave it, so the two values have to
    // agree. With reduced motion it stays there and just fades.
    if (!UiExperiencePreferences::ReducedMotion()) board->SetPosition({0, 36 - 320 * (1 - come)});
    for (auto& side : arrows)
        for (int i = 0; i < 3; ++i) side[size_t(i)]->SetAlpha(ArrowAlpha(i, time));
}

}  // namespace Vorlane::Match::Runtime
