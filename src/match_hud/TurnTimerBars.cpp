/*
 * Shows a timer for the side that is aiming, filled by the share of its turn that is left. OnFrame
 * works out that share and which bar is wanted, UpdateBar moves the bar's transition on, and
 * ShowFilled or ShowLeaving draws it. Scale and colour at rest are captured before the first
 * animation, as later frames are computed from them. The animations run on real time, while the
 * filling follows the match's clock.
 */
#include "match_hud/TurnTimerBars.h"

#include <cmath>

#include "base/Easing.h"
#include "base/Log.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

void TurnTimerBars::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    Prepare(homeBar, "domicile");
    Prepare(awayBar, "extérieur");
}

void TurnTimerBars::Prepare(Bar& bar, const char* name) {
    if (!bar.root) return;
    for (const SceneObject* o = &Object(); o; o = o->Parent())
        if (o == &bar.root->Object()) {
            LogError("[TurnTimerBars] Posé sur la barre " + std::string(name) +
                     " ou sous elle : en la cachant, ce composant se désactiverait lui-même. Placez-le sur un objet "
                     "toujours actif, le Canvas par exemple.");
            // Without a root the bar is left out from here on: UpdateBar skips it and it is never
            // hidden.
            bar.root = nullptr;
            return;
        }
    // Relies on the order of ImageMode, where the modes that can be filled start at
    // FillHorizontal.
    if (bar.fill && bar.fill->Mode() < ImageMode::FillHorizontal)
        LogWarning("[TurnTimerBars] Le remplissage de la barre " + std::string(name) +
                   " n'a pas de mode Fill : il ne se videra pas.");
    Capture(bar);
    bar.root->Object().SetActive(false);
}

void TurnTimerBars::Capture(Bar& bar) {
    // Once only: a second capture could take a scale from the middle of an animation for the one
    // at rest. UpdateBar calls this too, for a bar assigned after the start.
    if (std::exchange(bar.captured, true)) return;
    bar.restScale = bar.root->Object().LocalScale();
    if (bar.fill) bar.restColor = bar.fill->GetColor();
}

void TurnTimerBars::OnFrame() {
    if (!runner) return;
    const MatchState& state = runner->State();
    const float duration = runner->Config().turnDuration;
    const float share = duration > 0 ? Clamp01(state.turnTimeRemaining / duration) : 0;
    const bool aiming = state.phase == MatchPhase::Aiming;
    UpdateBar(homeBar, 0, aiming && state.activeSlot == 0, share);
    UpdateBar(awayBar, 1, aiming && state.activeSlot == 1, share);
}

void TurnTimerBars::UpdateBar(Bar& bar, int slot, bool wanted, float share) {
    if (!bar.root) return;
    Capture(bar);
    if (wanted != bar.shown) {
        bar.shown = wanted;
        bar.transition = bar.pulsePhase = 0;
        // Only showing happens here. Hiding waits for ShowLeaving, which needs the object active
        // while it shrinks.
        if (wanted) bar.root->Object().SetActive(true);
    }
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    const float seconds = bar.shown ? tuning.timerAppearDuration : tuning.timerHideDuration;
    bar.transition = seconds > 0 ? Clamp01(bar.transition + Time::RealDelta() / seconds) : 1;
    bar.shown ? ShowFilled(bar, slot, share) : ShowLeaving(bar);
}

void TurnTimerBars::ShowFilled(Bar& bar, int slot, float share) {
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    constexpr float Warning = 5, Last = 3;  // seconds
    const float left = runner->State().turnTimeRemaining;
    // Starts at 0.4 just under 3 s, reaches 0.7 at 1.5 s and 1 at the end.
    const float urgency = left < Last ? 1 - 0.6f * left / Last : 0;  // 0 until the last seconds
    // The phase is summed up frame by frame, so the pulse can speed up without jumping.
    bar.pulsePhase += Time::RealDelta() * Lerp(tuning.timerPulseMin, tuning.timerPulseMax, urgency);
    const float pulse = urgency * (1 - std::cos(2 * Pi * bar.pulsePhase)) / 2;

    if (bar.fill) {
        constexpr Color Orange = Color::Hex(0xFF8A1F), Red = Color::Hex(0xFF2E2E);
        const Color calm = tintWithTeam ? TeamVisuals::KitForSlot(slot) : bar.restColor;
        const Color base = left < Last ? Red : left < Warning ? Orange : calm;
        bar.fill->SetFillAmount(share);
        bar.fill->SetColor(Lerp(base, Color::White, pulse * tuning.timerFlash).WithAlpha(base.a));
    }
    const float size = Pop(bar.transition, tuning.timerAppearOvershoot);
    bar.root->Object().SetLocalScale(bar.restScale * size * (1 + pulse * tuning.timerThrobAmplitude));
}

void TurnTimerBars::ShowLeaving(Bar& bar) {
    SceneObject& root = bar.root->Object();
    if (!root.ActiveSelf()) return;
    const bool gone = bar.transition >= 1;
    // The last step restores the scale at rest, so the hidden bar isn't left at size 0.
    root.SetLocalScale(gone ? bar.restScale : bar.restScale * (1 - SmoothStep(bar.transition)));
    if (gone) root.SetActive(false);
}

}  // namespace Vorlane::Match::Runtime
