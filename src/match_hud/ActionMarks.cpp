/*
 * Turns match events into rings, notices, sounds and vibration. OnStarted subscribes the handlers
 * and builds the pass counters and the ball's glow. Several handlers just record a state, such as
 * a piece, an age or an end time, from which OnLateFrame animates or hides the marks. The counters
 * and the glow are instead read anew from the runner on late frames. TidyUp ends the marks whose
 * phase is over.
 */
#include "match_hud/ActionMarks.h"

#include <algorithm>
#include <cmath>

#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Physics.h"
#include "engine/Time.h"
#include "match_fx/CounterDebris.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchCover.h"
#include "match_hud/ScorerPanel.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/looks/FeedbackMaterial.h"
#include "match_scene/looks/RingMesh.h"
#include "ui/GameUi.h"
#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

static Color Lightened(Color color, float share) {
    return Lerp(color, Color::White, share);
}

void ActionMarks::OnStarted() {
    // Set first, since the subscriptions and both Build methods go through it; BuildHalo also
    // needs the arena and its ball to exist.
    runner = Get<MatchRunner>();
    runner->Powers().UsefulAction.Add(this, [this](int kind, int, int) { PlayActionSound(kind); });
    runner->Shot().PowerCountered.Add(this, &ActionMarks::ShowCounter);
    runner->ShotPreview.Add(this, &ActionMarks::ShowPull);
    runner->Shot().Impacted.Add(this, &ActionMarks::VibrateOnImpact);
    runner->Simulation().GoalScored.Add(this, [this](int slot, int) { ShowScorer(slot); });
    runner->Simulation().PhaseChanged.Add(this, &ActionMarks::TidyUp);
    runner->Simulation().ShotAccepted.Add(this, &ActionMarks::FlareUnderShooter);
    BuildPassChains();
    BuildHalo();
}

void ActionMarks::BuildPassChains() {
    for (int slot : {0, 1}) {
        const Color kit = TeamVisuals::KitForSlot(slot);
        Image& box =
            Ui::Box(NoticeColumn::Here(), "Enchaînement du camp " + std::to_string(slot),
                    {.place = NoticeColumn::Row({540, 50}), .color = {0.025f, 0.05f, 0.04f, 0.84f}, .radius = 20});
        // The shown number stays at its default of -1, so the first count of 0 or more makes
        // AnimatePassChains write the text.
        chains[size_t(slot)] = {
            box,
            GameUi::Text(box, "Passes",
                         {.size = 34, .smallest = 26, .place = Fill(14, 4, 14, 4), .color = Lightened(kit, 0.65f)})};
        box.Object().SetActive(false);
        NoticeColumn::Here().KeepOffBall(box.GetRect());
        PitchCover::Over(box, *runner);
    }
}

/// Below the ball's centre, so that the ball seems to lie in the ring.
void ActionMarks::BuildHalo() {
    const BallView& ball = *runner->arena->Ball();
    SceneObject& ring = ball.Object().AddChild("Lueur des passes");
    ring.SetLocalPosition({0, -0.7f * ball.Radius(), 0});
    // At 1.25 ball radii the ring lies clear of the ball, whose cross-section at that depth has a
    // radius of about 0.71.
    halo = RingMesh::Attach(ring, FeedbackMaterial::Resolve(nullptr), 48, 1.25f * ball.Radius());
    halo->widthScale = 0.06f;
    halo->SetEnabled(false);
}

// ---- Shots

void ActionMarks::ShowPull(PionView* pion, float power) {
    // Previews for the same piece just update the power; the ring is rebuilt when the piece
    // changes. A null piece removes the ring.
    if (pion != preparing.Get()) {
        charge.Release();
        charge = {};
        preparing = pion;
        if (pion) {
            charge.Build(pion->Object(), 1.3f * pion->VisualRadius(), pion->VisualHalfHeight());
            charge.SetTint(Lightened(TeamVisuals::KitForSlot(pion->ownerSlot), 0.7f));  // blue on grass is hard to see
            charge.Show(true);
        }
    }
    preparation = Clamp01(power);
}

// The shot is taken by value because the coroutine then keeps its own copy; a reference could
// dangle after the first wait. The flash is held back as long as ShotRests holds.
Routine ActionMarks::FlareUnderShooter(ShotCommand shot) {
    while (runner->Remote().ShotRests()) co_await NextFrame();
    strike.Release();
    strike = {};
    // Cleared before the lookup, so that AnimateRings leaves the released mark alone if the piece
    // isn't found.
    strikeAge = -1;
    const PionView* pion = runner->arena->FindPion(shot.pionId);
    if (!pion) co_return;
    strike.Build(pion->Object(), 1.3f * pion->VisualRadius(), pion->VisualHalfHeight());
    strike.SetTint(Lightened(TeamVisuals::KitForSlot(pion->ownerSlot), 0.4f));
    strike.Show(true);
    strikeAge = 0;
}

void ActionMarks::PlayActionSound(int kind) {
    SoundManager::Here().PlaySFX(kind == MatchAction::Pass ? "pass" : "hit_cap");
}

// ---- Goals

void ActionMarks::ShowScorer(int scoringSlot) {
    ShowPull(nullptr, 0);
    // The reference is about to be overwritten, so an earlier card has to be sent off first.
    HideScorer();
    const ArenaSetup& arena = *runner->arena;
    const bool attacksRight = arena.GoalOf(scoringSlot)->Object().Position().x > 0;
    scorer = ScorerPanel::Show(arena.FindPion(runner->GoalScorerId()), scoringSlot, attacksRight);
}

void ActionMarks::HideScorer() {
    if (scorer) scorer->Leave();
}

// The pull's ring may last through Aiming, the flash through Resolving, and the scorer's card
// through Goal and Resetting.
void ActionMarks::TidyUp(MatchPhase phase) {
    if (phase != MatchPhase::Aiming) ShowPull(nullptr, 0);
    if (phase != MatchPhase::Resolving) {
        strike.Release();
        strikeAge = -1;
    }
    if (phase != MatchPhase::Goal && phase != MatchPhase::Resetting) HideScorer();
}

// ---- Countered powers

void ActionMarks::ShowCounter(const PowerCounter& counter) {
    // Built at the first counter and reused afterwards.
    if (!counterNotice) {
        counterNotice =
            Ui::Box(NoticeColumn::Here(), "Pouvoir contré",
                    {.place = NoticeColumn::Row({760, 76}), .color = {0.04f, 0.08f, 0.12f, 0.94f}, .radius = 24});
        counterText = GameUi::Title(*counterNotice, "Contre",
                                    {.size = 54, .smallest = 32, .place = Fill(20, 6, 20, 6), .color = MatchUi::Gold});
        debris = AddSibling<CounterDebris>();
    }
    counterText->SetText(counter.message);
    counterNotice->Object().SetActive(true);
    // A second counter within this time replaces the text and starts the 1.35 s again.
    counterUntil = Time::RealNow() + 1.35f;
    debris->Throw(counter.point, counter.power);
    SoundManager::Here().PlaySFX("hit_cap");
    Vibrate(0.8f);
}

// ---- Vibration

void ActionMarks::VibrateOnImpact(const MatchImpact& impact) {
    if (impact.involvesBall && impact.strength >= 0.3f) Vibrate(impact.strength);
}

void ActionMarks::Vibrate(float strength) {
    constexpr float Pause = 0.4f;  // real seconds; more often would feel like buzzing
    // The pause is shared by impacts and countered powers, so a counter right after a hard contact
    // adds no second vibration. The initial -10 lets one through at time zero.
    if (Time::RealNow() - lastVibration < Pause) return;
    lastVibration = Time::RealNow();
    if (!UiExperiencePreferences::Haptics() || !Device::CanVibrate()) return;
    const float s = Clamp01(strength);
    // A strength of 0.8 gives 31 (31.2 cut off) and 79.
    Device::Vibrate(int(12 + 24 * s), RoundHalfEven(35 + 55 * s));
}

// ---- Every frame

void ActionMarks::OnLateFrame() {
    const MatchPhase phase = runner->State().phase;
    const bool over = phase == MatchPhase::Goal || phase == MatchPhase::Finished;
    // A goal or the end of the match takes the notice away before its time is up.
    if (counterNotice && (over || Time::RealNow() >= counterUntil)) counterNotice->Object().SetActive(false);
    AnimatePassChains();
    AnimateRings();
    AnimateHalo();
}

void ActionMarks::AnimatePassChains() {
    for (int slot : {0, 1}) {
        PassChain& chain = chains[size_t(slot)];
        const int passes = runner->Powers().PassesInARow(slot);
        chain.box->Object().SetActive(passes >= 1 && runner->State().BallInPlay());
        const bool bonus = passes >= 1 && runner->Powers().SideHasPassBonus(slot);
        // Skips building the text unless the count or the bonus has changed.
        if (chain.passes == passes && chain.bonus == bonus) continue;
        chain.passes = passes, chain.bonus = bonus;
        chain.text->SetText(bonus ? Texts::Get("Match_PassChain", "PASSES × {0} · PRÉCISION +{1} %",
                                               {passes, EssenceLedger::PassPrecision})
                                  : Texts::Get("Match_PassCount", "PASSES × {0}", {passes}));
    }
}

void ActionMarks::AnimateRings() {
    constexpr float FlareSeconds = 0.16f;
    if (strikeAge >= 0) {
        strikeAge += Time::RealDelta();
        // Half-way, at 0.08 s, the mark gets 1.275 and 0.5; at 0.16 s the second value reaches 0
        // and the mark is released.
        const float spread = Clamp01(strikeAge / FlareSeconds);
        strike.SetAnimation(1 + 0.55f * spread, 1 - spread);
        strike.Follow();
        if (spread >= 1) {
            strike.Release();
            strikeAge = -1;
        }
    }
    if (!preparing) return;
    const float wobble = UiExperiencePreferences::ReducedMotion() ? 0 : 0.025f * std::sin(10 * Time::RealNow());
    // From 1 and 0.35 without pull to 1.28 and 0.9 at full pull, plus the wobble on the first
    // value.
    charge.SetAnimation(1 + 0.28f * preparation + wobble, 0.35f + 0.55f * preparation);
    charge.Follow();
}

void ActionMarks::AnimateHalo() {
    if (!halo) return;
    const int slot = runner->State().activeSlot, passes = runner->Powers().PassesInARow(slot);
    const bool seen = passes >= 1 && runner->State().BallInPlay();
    halo->SetEnabled(seen);
    if (!seen) return;
    // The opacity is 0.4 after one pass, 0.5 after two and 0.6 from three on.
    const Color glow =
        Lightened(TeamVisuals::KitForSlot(slot), 0.35f).WithAlpha(0.3f + 0.1f * float(std::min(passes, 3)));
    halo->startColor = halo->endColor = glow;
    const bool still = UiExperiencePreferences::ReducedMotion();
    halo->Object().SetLocalScale(still ? 1 : 1 + 0.04f * std::sin(3 * Time::RealNow()));
}

}  // namespace Vorlane::Match::Runtime
