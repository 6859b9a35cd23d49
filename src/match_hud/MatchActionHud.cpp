/*
 * Shows each side's power energy as a row of small units, and a short line of text for useful
 * actions. On start it builds both and then subscribes to the runner's events. Messages come in
 * through Show, whereas energy is polled in every late frame. SetEnergy compares the new value
 * with the last one and gives changed units a staggered start time, and Animate then moves each
 * unit until it rests.
 */
#include "match_hud/MatchActionHud.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchCover.h"
#include "match_scene/MatchRunner.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

namespace {

// Must stay narrower than Spacing: 29 - 25 leaves a gap of 4 between units.
constexpr Vec2 UnitSize{25, 18};
constexpr float Spacing = 29;

/// How full unit `index` is, 0 to 1.
float FillOf(int index, int energy) {
    // Energy worth 2.5 essences gives 1, 1, 0.5 and then 0 for the remaining units.
    return Clamp01(float(energy) / PowerEssenceCosts::PointsPerEssence - float(index));
}

}  // namespace

// ---- Building

void MatchActionHud::OnStarted() {
    runner = Get<MatchRunner>();
    Canvas& hud = MatchUi::Hud();
    BuildFeedback();
    for (int slot : {0, 1}) BuildGauge(hud, slot);
    runner->ActionFeedback.Add(this, &MatchActionHud::Show);
    // Show compares this stamp for equality, so it drops only messages that arrive after the
    // counter at the same clock reading.
    runner->Shot().PowerCountered.Add(this, [this](const PowerCounter&) { counteredAt = Time::RealNow(); });
}

void MatchActionHud::BuildFeedback() {
    Image& box =
        Ui::Box(NoticeColumn::Here(), "Actions utiles",
                {.place = NoticeColumn::Row({0, 64}), .color = MatchUi::Hollow.WithAlpha(0.88f), .radius = 28});
    notice = box.GetRect();
    noticeGroup = box.AddSibling<CanvasGroup>();
    noticeGroup->SetAlpha(0);
    noticeGroup->SetBlocksTouches(false);
    PitchCover::Over(box, *runner, 0.6f);  // its text must stay readable
    feedback = GameUi::Text(box, "Texte", {.size = 42, .smallest = 32, .place = Fill(0), .color = MatchUi::Gold});
}

/// Units fill from the side's crest towards the score.
void MatchActionHud::BuildGauge(Canvas& hud, int slot) {
    TeamGauge& gauge = teams[size_t(slot)];
    gauge.color = MatchUi::Essence(slot);
    const Vec2 size{Spacing * Units, UnitSize.y};
    const auto* scoreboard = Scenes::FindFirst<MatchHudView>();
    Rect* ready = scoreboard ? scoreboard->essencePlaces[size_t(slot)] : nullptr;
    // Without a place in the scoreboard the gauge hangs from the HUD itself, at 30 % or 70 % of
    // its width.
    const Place place = ready ? At(Anchor::Centre, size) : Around({slot == 0 ? 0.3f : 0.7f, 1}, size, {0, -124});
    Rect& root =
        Ui::Group(ready ? static_cast<Component&>(*ready) : hud, "Essences du camp " + std::to_string(slot), place);
    const float outwards = slot == 0 ? -1 : 1;
    for (int i = 0; i < Units; ++i) {
        // With ten units, unit 0 of slot 0 sits at -130.5 and unit 9 at 130.5; slot 1 is mirrored.
        const float x = outwards * Spacing * ((Units - 1) / 2.0f - float(i));
        Image& unit =
            Ui::Box(root, "Essence " + std::to_string(i + 1),
                    {.place = At(Anchor::Centre, UnitSize, {x, 0}), .color = MatchUi::EmptyEssence, .radius = 6});
        gauge.units[size_t(i)].charge = Ui::Box(unit, "Charge", {.color = gauge.color, .radius = 6});
    }
}

// ---- Every frame

void MatchActionHud::Show(const std::string& message) {
    constexpr float Margin = 34, Widest = 1300;
    if (counteredAt == Time::RealNow()) return;  // the notice of the countered power already says so
    feedback->SetText(message);
    // Measured after SetText, since the width follows the new message: 500 of text gives a box of
    // 568.
    notice->SetWidth(std::min(Widest, feedback->PreferredSize().x + 2 * Margin));
    until = Time::RealNow() + 1.6f;
    noticeGroup->SetAlpha(1);  // at once, so that it gets its row before it is drawn
}

void MatchActionHud::OnLateFrame() {
    const MatchPhase phase = runner->State().phase;
    if (phase == MatchPhase::Goal || phase == MatchPhase::Finished) until = 0;  // hide it
    // The factor 3 makes the fade last the final third of a second; before that the product is
    // above 1 and is clamped.
    noticeGroup->SetAlpha(Clamp01(float(until - Time::RealNow()) * 3));
    for (int slot : {0, 1}) {
        TeamGauge& gauge = teams[size_t(slot)];
        SetEnergy(gauge, runner->Powers().Essence(slot));
        for (int i = 0; i < Units; ++i) Animate(gauge, gauge.units[size_t(i)], FillOf(i, gauge.energy));
    }
}

/// Changed units animate one after another: gains from the lowest up, losses from the top down.
void MatchActionHud::SetEnergy(TeamGauge& gauge, int energy) {
    const int before = std::exchange(gauge.energy, energy);
    if (energy == before) return;
    // Every unit is woken, but only those whose fill differs get a new start time. On the first
    // reading (before < 0) the amounts are set directly, so a match doesn't open with an
    // animation.
    for (int i = 0; i < Units; ++i) {
        Unit& unit = gauge.units[size_t(i)];
        unit.resting = false;
        if (before < 0) {
            unit.amount = FillOf(i, energy);
        } else if (std::abs(FillOf(i, energy) - FillOf(i, before)) > 0.001f) {
            unit.gaining = energy > before;
            // Going from 2.5 to 5 essences, units 2, 3 and 4 get positions 0, 1 and 2, so they
            // start 0.045 s apart. Losses count from the topmost unit, even if it was already
            // empty.
            const int position =
                unit.gaining ? std::max(0, i - before / PowerEssenceCosts::PointsPerEssence) : Units - 1 - i;
            unit.eventTime = Time::RealNow() + 0.045f * float(position);
        }
    }
}

void MatchActionHud::Animate(const TeamGauge& gauge, Unit& unit, float wanted) {
    constexpr float PulseSeconds = 0.6f, UnitsPerSecond = 4.5f;
    if (unit.resting) return;
    const float sinceChange = float(Time::RealNow() - unit.eventTime);
    if (sinceChange >= 0) unit.amount = MoveTowards(unit.amount, wanted, UnitsPerSecond * Time::RealDelta());
    const float pulse = sinceChange >= 0 ? Clamp01(1 - sinceChange / PulseSeconds) : 0;
    // Decided before drawing, so the last frame still paints the final fill, colour and scale. The
    // exact comparison needs MoveTowards to end on `wanted` itself.
    unit.resting = pulse == 0 && unit.amount == wanted;

    unit.charge->GetRect().SetAnchors({0, 0}, {unit.amount, 1});
    unit.charge->SetColor(Lerp(gauge.color, Color::White, pulse).WithAlpha(unit.amount > 0 ? 1 : 0));
    unit.charge->Object().SetLocalScale(1 + (unit.gaining ? 0.45f : 0.2f) * pulse);
}

}  // namespace Vorlane::Match::Runtime
