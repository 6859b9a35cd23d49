/*
 * Shows the result window once the match has ended and handles the way out of it. HandleEnd()
 * stores the outcome and starts a delay, after which Show() fixes the score and winner, fills the
 * look and sets `elapsed` to 0. That value is the shared switch: below 0, the frame handlers and
 * the back key ignore the screen. Replay and menu both pass through BeginLeaving(), which lets one
 * exit through, and then LeaveTo() waits for the lead before it changes the scene.
 */
#include "match_hud/MatchEndScreen.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "match_scene/MatchRunner.h"
#include "ui/MatchUi.h"
#include "ui/UiExperiencePreferences.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {

void MatchEndScreen::OnCreated() {
    look = MatchEndLook::Build(Object(), OverlaySortingOrder);
}

void MatchEndScreen::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    runner->Simulation().MatchEnded.Add(this, &MatchEndScreen::HandleEnd);
    look.replayButton->Clicked.Add(this, &MatchEndScreen::Replay);
    look.menuButton->Clicked.Add(this, &MatchEndScreen::BackToMenu);
    Input::ListenToBack(this, OverlaySortingOrder, [this] {
        // While hidden, the screen declines the back press. Once shown it reports the press as
        // handled, even when BeginLeaving() refuses it.
        if (elapsed < 0) return false;
        BackToMenu();
        return true;
    });
    // The result mustn't shine through the window that follows it, while that fades out.
    Windows::Changed().Add(this, [this] {
        if (leaving && !Windows::Top()) look.frame->Object().SetActive(false);
    });
}

void MatchEndScreen::HandleEnd(const MatchOutcome& result) {
    // Copied, because Show() reads it only after `showDelay`, when the event's reference may no
    // longer be valid.
    outcome = result;
    ShowAfterDelay();
}

Routine MatchEndScreen::ShowAfterDelay() {
    co_await RealSeconds(showDelay);
    Show();
}

void MatchEndScreen::Show() {
    // The Fill methods read both values, so they are set first. A score of 3-1 gives winner 0, 1-3
    // gives 1 and 2-2 gives -1.
    finalScore = runner->State().scores;
    winnerSlot = finalScore[0] == finalScore[1] ? -1 : finalScore[0] > finalScore[1] ? 0 : 1;
    const MatchContext& context = runner->Context();
    FillBanner(context);
    FillTeams(context);
    FillStats(context);
    elapsed = 0;
    look.window->SetActive(true);
    // ShowReward() has arranged the window already, but while it was hidden and before
    // OfferNextMatch() chose the buttons.
    Arrange();
    OnFrame();  // so that the first frame already shows the animation's start
    Celebrate(context);
    PlaySound(context);
}

// ---- Animation

void MatchEndScreen::OnFrame() {
    if (elapsed < 0) return;
    elapsed += Time::RealDelta();
    // Opaque after 0.25 s. The fade and the score come before the check for reduced motion, since
    // without them the window would stay transparent and have no score.
    look.group->SetAlpha(Clamp01(4 * elapsed));
    CountScoreUp();
    if (UiExperiencePreferences::ReducedMotion()) return;
    AnimateBanner();
    AnimateCard();
    if (winnerSlot >= 0)
        look.sides[size_t(winnerSlot)].badge->Object().SetLocalScale(1 + 0.06f * std::sin(3.2f * elapsed));
}

void MatchEndScreen::AnimateBanner() {
    const float wobble = Spring(std::max(0.0f, elapsed - 0.1f), 2.4f, 6);
    look.banner->Object().SetLocalScale(1 + 0.35f * wobble);
    look.banner->Object().SetLocalRotation(Euler(0, 0, -4 * wobble));
}

void MatchEndScreen::AnimateCard() {
    look.card->Object().SetLocalScale(1 - 0.12f * Spring(std::max(0.0f, elapsed - 0.2f), 2.2f, 7));
}

void MatchEndScreen::CountScoreUp() {
    const bool atOnce = UiExperiencePreferences::ReducedMotion();
    // With the default 0.8 s the count runs from 0.45 s to 1.25 s: at 0.85 s the share is 0.5, so
    // 4 goals read as 2. The lower bound keeps a duration of 0 from dividing by zero.
    const float share = atOnce ? 1 : Clamp01((elapsed - 0.45f) / std::max(0.01f, scoreCountSeconds));
    const auto counted = [&](int goals) { return std::to_string(int(std::nearbyint(share * float(goals)))); };
    look.score->SetText(counted(finalScore[0]) + " - " + counted(finalScore[1]));
}

void MatchEndScreen::OnLateFrame() {
    if (elapsed >= 0 && look.window->Get<Rect>()->Size() != arrangedFor) Arrange();
}

void MatchEndScreen::Arrange() {
    arrangedFor = look.window->Get<Rect>()->Size();
    look.Arrange(arrangedFor);
}

// ---- Leaving

/// False if the screen is already being left, or has just appeared: the player may still be tapping the pitch, and
/// would skip the result.
bool MatchEndScreen::BeginLeaving() {
    constexpr float CalmSeconds = 0.45f;
    // The time is tested first, so a tap that comes too early doesn't set `leaving` and block the
    // later ones.
    return elapsed >= CalmSeconds && !std::exchange(leaving, true);
}

void MatchEndScreen::Replay() {
    if (BeginLeaving()) LeaveTo(Matches::Lead().Next());
}

void MatchEndScreen::BackToMenu() {
    if (BeginLeaving()) LeaveTo({});
}

/// The match's lead may show something first, so wait for ShowAfterEndScreen().
Task<> MatchEndScreen::LeaveTo(std::optional<NextMatch> next) {
    // `next` is taken by value, so the coroutine still owns it after this wait.
    co_await Matches::Lead().ShowAfterEndScreen().Ended();
    if (!next)
        Matches::Leave();
    else if (next->back)
        Matches::Leave(*next->back);
    else
        Matches::Again();
}

void MatchEndScreen::OfferNextMatch() {
    if (const ReturnButton home = Matches::Lead().Return(); !home.caption.empty()) {
        look.OfferOnly(home.caption, home.picture.empty() ? nullptr : MatchUi::Art(home.picture))
            .Clicked.Add(this, &MatchEndScreen::BackToMenu);
        return;
    }
    const auto next = Matches::Lead().Next();
    look.replayButton->Object().SetActive(next.has_value());
    look.replayButton->Get<DeliberateTaps>()->SetEnabled(next && next->back);  // the same match again costs nothing
    // Show() gets here before it activates the window, so the search must include inactive
    // objects.
    Label* caption = look.replayButton->Object().GetInChildren<Label>(Include::Inactive);
    if (caption && next && !next->caption.empty()) caption->SetText(next->caption);
}

}  // namespace Vorlane::Match::Runtime
