/*
 * Runs one button with several uses, and one warning box, from the state of the match. Each frame
 * CurrentOffer derives what the button stands for, and Show restyles it when that has changed.
 * Passing takes two presses: the first sets `confirmUntil`, and the second has to come before
 * OnFrame clears it. `resuming` and `offeredAt` carry over from frame to frame, so that taps meant
 * for something else don't pass the turn. All warnings go through Warn, which limits how often
 * they appear.
 */
#include "match_hud/TurnHud.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/GoalAnnouncement.h"
#include "match_hud/PitchCover.h"
#include "match_hud/TouchBeganOnPitch.h"
#include "match_scene/LocalTouchShotSource.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/SafeAreaFitter.h"
#include "ui/SoundManager.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {

TurnHud& TurnHud::Ensure(MatchRunner& runner) {
    return FindOrCreateDisplay<TurnHud>(runner, "Tour du joueur");
}

void TurnHud::OnStarted() {
    BuildPassButton();
    BuildNotice();
    // A first tap on "pass" must not count for the next turn.
    runner->Simulation().TurnStarted.Add(this, [this](int) { confirmUntil = -1; });
    if (runner->localSource)
        runner->localSource->OtherTouched.Add(
            this, [this] { Warn(Texts::Get("Turn_OtherPiece", "TIRE AVEC LE PION QUI BRILLE")); });
    runner->Simulation().ShotRejected.Add(this, [this](const ShotCommand& shot, ShotRejection why) {
        // Rejected shots of a side that isn't played here raise no warning, nor do other reasons
        // for a rejection.
        if (why == ShotRejection::BoundPion && runner->IsPlayedHere(shot.playerSlot))
            Warn(Texts::Get("Power_Bound", "PION IMMOBILISÉ"));
    });
}

void TurnHud::BuildPassButton() {
    Rect& safeZone = Ui::Group(MatchUi::Hud(), "Zone sure des tours");
    safeZone.AddSibling<SafeAreaFitter>();
    // The button's own sound is off because Press and Resume play one themselves, and only when
    // the action went through.
    Button& button = GameUi::Button(safeZone, "Passer mon tour",
                                    {.text = Texts::Get("Turn_PassShort", "PASSER"),
                                     .size = 54,
                                     .place = At(Anchor::BottomRight, {364, 124}, {-24, 24}),
                                     .sound = false});
    button.AddSibling<DeliberateTaps>();
    button.Clicked.Add(this, &TurnHud::Press);
    passPlate = button.Get<Plate>();
    passCover = PitchCover::Over(*passPlate, *runner, 0.2f);  // the plate's layers add up
    passCover->reach = 1;                                     // who wants to pass must be able to
    passLabel = button.Object().GetInChildren<Label>();
    passLabel->Restyle([](TextStyle& style) { style.wrap = false; });  // two lines would break out of the button
    passGroup = button.AddSibling<CanvasGroup>();
    passGroup->SetAlpha(0);
    Landmarks::Set("pass turn", {button.Get<Rect>()});
}

void TurnHud::BuildNotice() {
    Plate& box = GameUi::Panel(MatchUi::Hud(), "Pas ton tour", At(Anchor::Centre, {1000, 120}, {0, 120}),
                               GameUi::Look(Tone::Red));
    warnGroup = box.AddSibling<CanvasGroup>();
    warnGroup->SetAlpha(0);
    // The box stays in the middle of the pitch even when transparent, so it must let touches
    // through.
    warnGroup->SetBlocksTouches(false);
    warnText = GameUi::Title(box, "Texte", {.size = 54, .smallest = 30, .place = Fill(24, 14, 24, 8)});
}

void TurnHud::OnFrame() {
    const bool pressed = passPlate->Get<Button>()->Pressed();  // a slow tap began in time
    // With a first tap at 10 s the offer to confirm ends at 12 s, but a finger put down at 11.9 s
    // keeps it open while it stays on the button.
    if (!runner->MyTurnToAim() || (Time::RealNow() >= confirmUntil && !pressed)) confirmUntil = -1;
    const Offer offer = CurrentOffer();
    const bool covered = Windows::Top();
    // Quick taps on "resume" or in a window can run on after the button has turned into "pass".
    // Press refuses to pass until the fingers have rested.
    if (offer == Offer::Resume || covered) resuming = true;
    // Moved along until a pass is really on offer, so that a rest taken earlier, as under an open
    // window, doesn't count.
    if (offer == Offer::Resume || offer == Offer::None || covered) offeredAt = Time::RealNow();
    if (DeliberateTaps::FingersRestedSince(offeredAt)) resuming = false;
    if (offer != shown) Show(offer);
    // Real time, so the fade also runs while the game is paused; at 6 per second it takes a sixth
    // of a second.
    passGroup->SetAlpha(MoveTowards(passGroup->Alpha(), offer == Offer::None ? 0 : 1, 6 * Time::RealDelta()));
    passLabel->SetAlpha(std::max(0.7f, passCover->Opacity()));  // the ball may lie right under the letters

    if (OpponentAims() && TouchBeganOnPitch()) Warn(Texts::Get("Turn_NotYours", "CE N'EST PAS TON TOUR"));
}

TurnHud::Offer TurnHud::CurrentOffer() const {
    if (CanResume()) return Offer::Resume;
    if (!runner->MyTurnToAim()) return Offer::None;
    return confirmUntil >= 0 ? Offer::Confirm : Offer::Pass;
}

bool TurnHud::CanResume() const {
    return !runner->Simulation().externalClock && runner->State().phase == MatchPhase::Goal &&
           !runner->State().Frozen() && !Time::Paused();  // drills pause after a goal
}

bool TurnHud::OpponentAims() const {
    return runner->State().phase == MatchPhase::Aiming && !runner->IsPlayedHere(runner->State().activeSlot);
}

/// The button keeps its last text while it fades out.
void TurnHud::Show(Offer offer) {
    shown = offer;
    // Touches are cut off at once, though the button is still fading out.
    passGroup->SetBlocksTouches(offer != Offer::None);
    passGroup->SetInteractable(offer != Offer::None);
    if (offer == Offer::None) return;
    const bool confirm = offer == Offer::Confirm;
    passLabel->SetText(confirm                  ? Texts::Get("Turn_PassConfirm", "CONFIRMER ?")
                       : offer == Offer::Resume ? Texts::Get("Turn_Resume", "REPRENDRE")
                                                : Texts::Get("Turn_PassShort", "PASSER"));
    passPlate->SetLook(GameUi::Look(confirm ? Tone::Gold : Tone::Teal));
    // Active for the first tap of a pass only; confirming and resuming do without it.
    passPlate->Get<DeliberateTaps>()->SetEnabled(offer == Offer::Pass);
}

void TurnHud::Press() {
    // Asks the match again instead of relying on `shown`, which dates from the last frame and may
    // be out of date.
    if (CanResume()) return Resume();
    if (!runner->MyTurnToAim() || resuming) return;
    if (confirmUntil < 0) {
        confirmUntil = Time::RealNow() + ConfirmSeconds;
        return;
    }
    // Cleared even if PassTurn then refuses, so another try needs two taps again.
    confirmUntil = -1;
    if (runner->PassTurn()) SoundManager::Here().PlaySFX("ClickButtonsExceptGame");
}

void TurnHud::Resume() {
    if (!runner->Simulation().SkipGoalCelebration()) return;
    SoundManager::Here().PlaySFX("ui_confirm");
    // Its large letters would cover the ball.
    if (auto* announcement = Scenes::FindFirst<GoalAnnouncement>()) announcement->Dismiss();
}

void TurnHud::Warn(const std::string& why) {
    // A warning that comes too early is dropped, not put off, even if its text differs from the
    // last one.
    if (Time::RealNow() - lastWarn < WarnCooldown) return;
    lastWarn = Time::RealNow();
    warnText->SetText(why);
    SoundManager::Here().PlaySFX("ui_error");
    // A flash lasts 0.18 + 1.1 + 0.25 = 1.53 s, longer than the cooldown of 1.2 s. Without the
    // stop, the old one's fade-out would fight the new one over the opacity.
    warning.Stop();
    warning = Flash();
}

Routine TurnHud::Flash() {
    co_await Animate(0.18f, [this](float k) {
        warnGroup->SetAlpha(k);
        // Grows quickly, then settles: 0.8 at the start, 0.95 halfway, 1 at the end.
        warnGroup->Object().SetLocalScale(1 - 0.2f * (1 - k) * (1 - k));
    });
    co_await RealSeconds(1.1f);
    co_await Animate(0.25f, [this](float k) { warnGroup->SetAlpha(1 - k); });
}

}  // namespace Vorlane::Match::Runtime
