#include "match_hud/TurnHud.h"

#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Time.h"
#include "match_hud/EnsureForMatch.h"
#include "match_hud/GoalAnnouncement.h"
#include "ui/SoundManager.h"
#include "ui/MatchUi.h"
#include "ui/SafeAreaFitter.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr Color PassColor = MatchUi::Panel.WithAlpha(0.92f);

}  // namespace

TurnHud& TurnHud::Ensure(MatchRunner& runner) {
    return EnsureForMatch<TurnHud>(runner, "Tour du joueur");
}

void TurnHud::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    BuildPassButton();
    BuildNotice();
    // A first tap never counts for the next turn, whoever plays it.
    if (runner) runner->Simulation().TurnStarted.Add(this, [this](int) { confirmUntil = -1; });
}

void TurnHud::BuildPassButton() {
    Rect& safeZone = Ui::Group(MatchUi::Hud(), "Zone sure des tours");
    safeZone.AddSibling<SafeAreaFitter>();
    const Place corner{{1, 0}, {1, 0}, {1, 0.5f}, {-32, 96}, {200, 96}};
    Button& button = Ui::Button(safeZone, "Passer mon tour", {.place = corner, .color = PassColor, .radius = 24});
    button.Clicked.Add(this, &TurnHud::Press);
    passImage = button.Get<Image>();
    MatchUi::SkinButton(*passImage, false, 96);
    passGroup = MatchUi::Hidden(*passImage);
    auto& rim = button.AddSibling<Outline>();
    rim.color = MatchUi::Gold.WithAlpha(0.85f);
    rim.offset = {3, -3};
    passLabel = Ui::Label(button, "Texte", {.size = 36, .smallest = 26, .place = Fill(10), .bold = true});
}

void TurnHud::BuildNotice() {
    Image& box = Ui::Box(
        MatchUi::Hud(), "Pas ton tour",
        {.place = At(Anchor::Centre, {720, 104}, {0, 120}), .color = MatchUi::Alert.WithAlpha(0.94f), .radius = 30});
    warnGroup = MatchUi::Hidden(box);
    warnText = Ui::Label(box, "Texte",
                         {.size = 44,
                          .smallest = 22,
                          .place = Fill(14),
                          .bold = true,
                          .outline = 0.16f,
                          .outlineColor = Color32(MatchUi::DarkText)});
}

void TurnHud::OnFrame() {
    if (!runner) return;
    const Offer offer = CurrentOffer();
    if (offer == Offer::None || offer == Offer::Resume) confirmUntil = -1;
    if (offer != shown) Show(offer);
    passGroup->SetAlpha(MoveTowards(passGroup->Alpha(), offer == Offer::None ? 0 : 1, 6 * Time::RealDelta()));

    const Touch* touch = Input::Primary();
    if (touch && touch->phase == TouchPhase::Began && OpponentAims() && !UiHits::Any(touch->position)) Warn();
}

TurnHud::Offer TurnHud::CurrentOffer() const {
    if (CanResume()) return Offer::Resume;
    if (!runner->MyTurnToAim()) return Offer::None;
    return Time::RealNow() < confirmUntil ? Offer::Confirm : Offer::Pass;
}

bool TurnHud::CanResume() const {
    return !runner->Simulation().externalClock && runner->State().phase == MatchPhase::Goal &&
           !runner->State().Frozen();
}

bool TurnHud::OpponentAims() const {
    const MatchContext& context = runner->Context();
    return runner->State().phase == MatchPhase::Aiming && runner->State().activeSlot != context.localSlot &&
           context.opponentKind != OpponentKind::LocalHotSeat;
}

/// Fading out, the button keeps what it said last.
void TurnHud::Show(Offer offer) {
    shown = offer;
    passGroup->SetBlocksTouches(offer != Offer::None);
    passGroup->SetInteractable(offer != Offer::None);
    if (offer == Offer::None) return;
    const bool confirm = offer == Offer::Confirm;
    passLabel->SetText(confirm                  ? Texts::Get("Turn_PassConfirm", "CONFIRMER ?")
                       : offer == Offer::Resume ? Texts::Get("Turn_Resume", "REPRENDRE")
                                                : Texts::Get("Turn_PassShort", "PASSER"));
    passImage->SetColor(confirm ? MatchUi::Gold : PassColor);
    passLabel->SetColor(confirm ? MatchUi::DarkText : Color::White);
}

void TurnHud::Press() {
    if (!runner) return;
    if (CanResume()) return Resume();
    if (!runner->MyTurnToAim()) return;
    if (Time::RealNow() >= confirmUntil) {
        confirmUntil = Time::RealNow() + ConfirmSeconds;
        return;
    }
    confirmUntil = -1;
    if (runner->PassTurn()) SoundManager::Here().PlaySFX("ClickButtonsExceptGame");
}

void TurnHud::Resume() {
    if (!runner->Simulation().SkipGoalCelebration()) return;
    SoundManager::Here().PlaySFX("ui_confirm");
    // Its big letters would hide the ball from whoever plays on.
    if (auto* announcement = Scenes::FindFirst<GoalAnnouncement>()) announcement->Dismiss();
}

void TurnHud::Warn() {
    if (Time::RealNow() - lastWarn < WarnCooldown) return;
    lastWarn = Time::RealNow();
    warnText->SetText(Texts::Get("Turn_NotYours", "CE N'EST PAS TON TOUR"));
    SoundManager::Here().PlaySFX("ui_error");
    warning.Stop();
    warning = Flash();
}

Routine TurnHud::Flash() {
    co_await Animate(0.18f, [this](float k) {
        warnGroup->SetAlpha(k);
        warnGroup->Object().SetLocalScale(1 - 0.2f * (1 - k) * (1 - k));
    });
    co_await RealSeconds(1.1f);
    co_await Animate(0.25f, [this](float k) { warnGroup->SetAlpha(1 - k); });
}

}  // namespace Vorlane::Match::Runtime
