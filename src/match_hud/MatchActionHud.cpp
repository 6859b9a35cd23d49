#include "match_hud/MatchActionHud.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_hud/EssenceFlame.h"
#include "match_hud/MatchHudView.h"
#include "match_scene/MatchRunner.h"
#include "ui/MatchUi.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr float PointsPerUnit = 10;
constexpr float PulseSeconds = 0.6f;

Image& Picture(Rect& parent, std::string name, const std::shared_ptr<Sprite>& sprite, Color color, Vec2 size,
               Vec2 position = {0, 0}) {
    return Ui::Box(parent, std::move(name),
                   {.place = At(Anchor::Centre, size, position), .color = color, .sprite = sprite});
}

/// How full unit `index` is.
float Share(int energy, int index) {
    return Clamp01(float(energy) / PointsPerUnit - float(index));
}

void Turn(Image& image, float degrees) {
    image.Object().SetLocalRotation(Euler(0, 0, degrees));
}

}  // namespace

struct MatchActionHud::Flicker {
    float a, b, c;  // three waves that never meet
    float light;    // 0..1
    float pulse;    // 1 just after a change, then down to 0
    float phase;
};

// ---- Building

void MatchActionHud::OnStarted() {
    runner = Get<MatchRunner>();
    Canvas& hud = MatchUi::Hud();
    BuildFeedback(hud);
    for (int slot : {0, 1}) BuildGauge(hud, slot);
    if (runner) runner->ActionFeedback.Add(this, &MatchActionHud::Show);
}

void MatchActionHud::BuildFeedback(Canvas& hud) {
    // Just below the notice of a foul, which may come with it.
    feedback = Ui::Label(hud, "Actions utiles",
                         {.size = 40,
                          .smallest = 28,
                          .place = At(Anchor::Top, {1150, 70}, {0, -260}),
                          .color = MatchUi::Gold.WithAlpha(0),
                          .bold = true,
                          .outline = 0.25f,
                          .outlineColor = Color32(MatchUi::DarkText)});
}

void MatchActionHud::BuildGauge(Canvas& hud, int slot) {
    TeamGauge& gauge = teams[size_t(slot)];
    gauge.color = MatchUi::SideLight(slot);
    gauge.coreColor = slot == 0 ? Color(0.76f, 0.95f, 1) : Color(1, 0.85f, 0.48f);
    constexpr Vec2 Size{314, 48};
    const auto* scoreboard = Scenes::FindFirst<MatchHudView>();
    Rect* ready = scoreboard ? scoreboard->essencePlaces[size_t(slot)] : nullptr;
    const Place place = ready ? At(Anchor::Centre, Size) : Around({slot == 0 ? 0.3f : 0.7f, 1}, Size, {0, -124});
    gauge.root = Ui::Box(ready ? static_cast<Component&>(*ready) : hud, "Essences du camp " + std::to_string(slot),
                         {.place = place, .color = {0.025f, 0.04f, 0.075f, 0.92f}, .radius = 24})
                     .GetRect();
    Ui::Box(*gauge.root, "Lumière inférieure",
            {.place = At(Anchor::Centre, {282, 2}, {0, -22}), .color = gauge.color.WithAlpha(0.45f)});
    const std::array<Ref<Rect>, 3> layers{Ui::Group(*gauge.root, "Halos"), Ui::Group(*gauge.root, "Flammes"),
                                          Ui::Group(*gauge.root, "Étincelles")};
    for (int i = 0; i < Units; ++i) BuildUnit(gauge, i, layers);
}

void MatchActionHud::BuildUnit(TeamGauge& gauge, int index, const std::array<Ref<Rect>, 3>& layers) {
    Unit& unit = gauge.units[size_t(index)];
    const Vec2 at{(float(index) - (Units - 1) / 2.0f) * Spacing, 1};
    for (size_t i = 0; i < layers.size(); ++i)
        unit.layers[i] =
            Ui::Group(*layers[i], "Essence " + std::to_string(index + 1), At(Anchor::Centre, {26, 38}, at));
    auto& [halo, flame, over] = unit.layers;

    unit.glow = Picture(*halo, "Halo", Ui::SoftGlow(), Color::Clear, {43, 43});
    Picture(*flame, "Réserve vide", EssenceFlame(), {0.22f, 0.28f, 0.37f, 0.8f}, {26, 36});
    unit.fill = Picture(*flame, "Flamme", EssenceFlame(), gauge.color, {26, 36});
    unit.core = Picture(*flame, "Cœur", EssenceFlame(), Color::Clear, {12, 22}, {0, -6});
    for (Image* filled : {unit.fill.Get(), unit.core.Get()}) filled->SetMode(ImageMode::FillVertical);
    unit.ring = Picture(*over, "Onde de recharge", Ui::Ring(), Color::Clear, {28, 28});
    for (size_t k : {0, 1})
        unit.sparks[k] = Picture(*over, "Étincelle " + std::to_string(k), Ui::Disc(), Color::Clear, {3, 5});
}

void MatchActionHud::OnDestroyed() {
    if (feedback) feedback->Object().Destroy();
    for (TeamGauge& gauge : teams)
        if (gauge.root) gauge.root->Object().Destroy();
}

// ---- Every frame

void MatchActionHud::Show(const std::string& message) {
    feedback->SetText(message);
    until = Time::RealNow() + 1.6f;
}

void MatchActionHud::OnLateFrame() {
    if (!runner) return;
    const bool playing = runner->State().phase != MatchPhase::Finished;
    feedback->SetAlpha(playing ? Clamp01((until - Time::RealNow()) * 3) : 0);
    for (int slot : {0, 1}) {
        TeamGauge& gauge = teams[size_t(slot)];
        gauge.root->Object().SetActive(playing);
        if (!playing) continue;
        Follow(gauge, runner->TeamPowerEnergy(slot));
        for (int i = 0; i < Units; ++i) Animate(gauge, slot, i);
    }
}

/// Units that change do so one after another: gains from the lowest, losses from the top.
void MatchActionHud::Follow(TeamGauge& gauge, int energy) {
    const int before = std::exchange(gauge.energy, energy);
    if (energy == before) return;
    for (int i = 0; i < Units; ++i) {
        Unit& unit = gauge.units[size_t(i)];
        if (before < 0) {
            unit.amount = Share(energy, i);
        } else if (std::abs(Share(energy, i) - Share(before, i)) > 0.001f) {
            unit.gaining = energy > before;
            const int turn = unit.gaining ? std::max(0, i - before / int(PointsPerUnit)) : Units - 1 - i;
            unit.eventTime = Time::RealNow() + 0.045f * float(turn);
        }
    }
}

void MatchActionHud::Animate(TeamGauge& gauge, int slot, int index) {
    Unit& unit = gauge.units[size_t(index)];
    const float now = Time::RealNow(), i = float(index), s = float(slot), sinceEvent = now - unit.eventTime;
    if (sinceEvent >= 0) unit.amount = MoveTowards(unit.amount, Share(gauge.energy, index), 4.5f * Time::RealDelta());

    Flicker flicker;
    flicker.phase = 4.2f * now + 2.3f * s + 1.7f * i;
    flicker.a = std::sin(flicker.phase);
    flicker.b = std::sin(i + 2.17f * flicker.phase);
    flicker.c = std::sin(0.73f * flicker.phase);
    flicker.light = (flicker.a + 1) / 2;
    flicker.pulse = sinceEvent >= 0 ? Clamp01(1 - sinceEvent / PulseSeconds) : 0;
    AnimateFlame(gauge, unit, flicker);
    AnimateSparks(gauge, unit, flicker, 0.29f * s + 0.37f * i + now * (0.48f + 0.012f * i));
}

void MatchActionHud::AnimateFlame(const TeamGauge& gauge, Unit& unit, const Flicker& now) {
    const float full = unit.amount, g = now.pulse;
    const Vec3 stretch{1 - 0.065f * now.a * full,
                       1 + (0.11f * now.a + 0.035f * now.b) * full + g * (unit.gaining ? 0.18f : -0.12f), 1};
    unit.fill->SetFillAmount(full);
    unit.fill->SetColor(Lerp(gauge.color, Color::White, 0.4f * g + (0.12f * now.light + 0.06f) * full));
    unit.fill->GetRect().SetPosition({0.7f * now.b * full, 1.5f * (now.a + 1) * full});
    unit.fill->Object().SetLocalScale(stretch);
    Turn(*unit.fill, 7 * now.c * full);

    unit.core->SetFillAmount(full);
    unit.core->SetColor(gauge.coreColor.WithAlpha((0.72f + 0.2f * now.light) * full));
    unit.core->Object().SetLocalScale(stretch);
    Turn(*unit.core, -3.5f * now.c * full);

    unit.glow->SetColor(gauge.color.WithAlpha(0.22f * g + (0.2f + 0.18f * now.light) * full));
    unit.glow->Object().SetLocalScale(1 + 0.16f * now.a * full + 0.35f * g);
    unit.ring->SetColor(gauge.color.WithAlpha(unit.gaining ? 0.65f * g : 0));
    unit.ring->Object().SetLocalScale(1 + 0.65f * (1 - g));
}

/// Thrown out by a change; otherwise they rise from the flame.
void MatchActionHud::AnimateSparks(const TeamGauge& gauge, Unit& unit, const Flicker& now, float drift) {
    const float g = now.pulse;
    for (int k : {0, 1}) {
        Image& spark = *unit.sparks[size_t(k)];
        if (g > 0) {
            spark.SetColor(gauge.coreColor.WithAlpha(0.85f * g));
            spark.GetRect().SetPosition({(k == 0 ? -1 : 1) * (4 + 7 * (1 - g)), 2 + 27 * (1 - g)});
            spark.Object().SetLocalScale(1);
            continue;
        }
        const float risen = Repeat(drift + 0.53f * float(k), 1);
        spark.SetColor(gauge.coreColor.WithAlpha(0.7f * std::sin(Pi * risen) * unit.amount));
        spark.GetRect().SetPosition({6 * std::sin(0.4f * now.phase + 2 * float(k) + 3 * risen), 1 + 27 * risen});
        spark.Object().SetLocalScale(1 - 0.55f * risen);
    }
}

}  // namespace Vorlane::Match::Runtime
