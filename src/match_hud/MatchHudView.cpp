/*
 * Copies the match's state into the scoreboard's labels and pictures. Turns, goals, phases and
 * team looks arrive through events, while the score, the clock and the shading are compared with
 * the state in each frame. A goal goes through RefreshScore() and then PopSlot(), which hands the
 * new digits to the animator; AdvancePop() deforms them frame by frame until they rest. Labels and
 * pictures that the scene left unset are skipped.
 */
#include "match_hud/MatchHudView.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_fx/GoalCamera.h"
#include "match_fx/TeamDresser.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void MatchHudView::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    if (!runner) {
        LogWarning("[MatchHudView] Aucun MatchRunner trouvé : le HUD restera vide.");
        // Switched off, since OnFrame() uses the runner without checking it.
        SetEnabled(false);
        return;
    }
    MatchSimulation& rules = runner->Simulation();
    rules.TurnStarted.Add(this, &MatchHudView::HandleTurn);
    rules.GoalScored.Add(this, &MatchHudView::HandleGoal);
    rules.PhaseChanged.Add(this, &MatchHudView::HandlePhase);
    rules.MatchEnded.Add(this, &MatchHudView::RefreshScore);
    runner->MatchStarting.Add(this, [this] {
        if (goalAnnouncement) goalAnnouncement->Dismiss();
    });
    if (auto* dresser = runner->Get<TeamDresser>()) {
        // Subscribed before the call below, so that the looks it reports reach this display.
        dresser->Dressed.Add(this, &MatchHudView::ApplyTeamVisuals);
        dresser->Dress();  // the teams may have been set before this display existed
    }
    // The events report only changes, so the state at the start has to be drawn by hand.
    RefreshScore();
    HandlePhase(runner->State().phase);
}

void MatchHudView::OnFrame() {
    // After a goal `shownScores` already matches, so this doesn't cut off the running animation. A
    // correction does end it.
    if (runner->State().scores != shownScores) RefreshScore();  // the server may correct the score without a goal
    AdvancePop();
    UpdateClock();
    ShadeWaitingSide();
}

// ---- Teams

void MatchHudView::ApplyTeamVisuals(const TeamVisual& slot0, const TeamVisual& slot1) {
    for (size_t slot : {0, 1}) {
        const TeamVisual& visual = slot == 0 ? slot0 : slot1;
        colors[slot] = visual.color;
        if (teamNames[slot]) teamNames[slot]->SetText(visual.displayName);
        Image* crest = crests[slot];
        if (!crest) continue;
        // A painted crest is tinted white to keep the picture's own colours. Otherwise the scene's
        // sprite stays and takes the side's colour.
        crest->SetEnabled(true);
        const auto picture = PictureOf(int(slot), visual);
        const bool painted = paintCrests && picture;
        if (painted) crest->SetSprite(picture);
        if (picture != visual.crest) crest->Object().Parent()->GetOrAdd<ShapeMask>();  // clip square photos
        crest->SetColor(painted ? Color::White : visual.color);
    }
    // The turn label uses `colors`, which have just changed. The check is needed because this
    // method is public and may be called before the runner is found.
    if (runner) HandleTurn(runner->State().activeSlot);
}

/// Online matches show the players' photos, if they have one.
std::shared_ptr<Sprite> MatchHudView::PictureOf(int slot, const TeamVisual& visual) const {
    const MatchPlan& plan = Matches::Plan();
    const auto& photo = plan.sides[size_t(slot)].photo;
    return plan.opponent == OpponentKind::Remote && photo ? photo : visual.crest;
}

void MatchHudView::HandleTurn(int activeSlot) {
    if (!turnText) return;
    turnText->SetText(runner->Context().GetDisplayLabel(activeSlot));
    // Any slot other than 0 uses the second colour, which keeps the index within the array.
    turnText->SetColor(colors[activeSlot == 0 ? 0 : 1]);
}

void MatchHudView::ShadeWaitingSide() {
    // A full change takes 0.5 / 3, about 0.17 s. When the ball isn't in play, both sides become
    // bright.
    constexpr float Dark = 0.5f, PerSecond = 3;
    const MatchState& state = runner->State();
    for (int slot : {0, 1}) {
        Image* shade = shades[size_t(slot)];
        const float wanted = state.BallInPlay() && state.activeSlot != slot ? Dark : 0;
        if (shade && shade->Alpha() != wanted)
            shade->SetAlpha(MoveTowards(shade->Alpha(), wanted, PerSecond * Time::RealDelta()));
    }
}

// ---- Score

void MatchHudView::HandleGoal(int scoringSlot) {
    if (goalAnnouncement) {
        goalAnnouncement->message = Texts::Get("Hud_Goal", "BUT !");
        // The announcement waits for the camera's slow phase only if the player has camera shake
        // switched on.
        goalAnnouncement->delay = UiExperiencePreferences::CameraShake() ? GoalCamera::SlowSeconds : 0;
        goalAnnouncement->Play(scoringSlot);
    }
    // This order matters: RefreshScore() writes the new digits and clears `poppingSlot`, so
    // calling it second would cancel the animation.
    RefreshScore();
    PopSlot(scoringSlot);
}

void MatchHudView::RefreshScore() {
    scoreDigits.Release();  // an animation still running would deform the new digits
    poppingSlot = -1;
    shownScores = runner->State().scores;
    for (int slot : {0, 1})
        if (Label* score = scores[size_t(slot)]) score->SetText(std::to_string(runner->State().GetScore(slot)));
}

void MatchHudView::PopSlot(int slot) {
    scoreDigits.Capture(scores[slot == 0 ? 0 : 1]);
    // If the label can't be animated, `poppingSlot` keeps the -1 from RefreshScore() and
    // AdvancePop() does nothing.
    if (scoreDigits.Ready()) poppingSlot = slot;
    popElapsed = 0;
}

/// The digits zoom to their normal size, then wobble from the impact.
void MatchHudView::AdvancePop() {
    if (poppingSlot < 0) return;
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    popElapsed += Time::RealDelta();
    // Negative during the zoom, positive after the impact.
    const float sinceImpact = popElapsed - tuning.scoreZoomDuration;
    if (sinceImpact < 0) {
        // Runs from 1 down to 0, and its cube makes the zoom slow down towards the end. Halfway
        // through, `left` is 0.5, so 1 - 0.125 = 87.5 % of the way to normal size is done. A zoom
        // duration of 0 doesn't get here, so it can't be divided by.
        const float left = -sinceImpact / tuning.scoreZoomDuration;
        return DrawPop(Vec2(Lerp(tuning.scoreZoomFrom, 1.0f, 1 - left * left * left)), 0);
    }
    const float strength = std::exp(-tuning.scoreImpactDamping * sinceImpact);
    // Below 1 % the wobble is no longer visible, so the digits get their normal shape back. With a
    // damping of 8 that takes about 0.58 s.
    if (strength < 0.01f) {
        poppingSlot = -1;
        return scoreDigits.Restore();
    }
    const float wobble =
        tuning.scoreImpactAmplitude * Spring(sinceImpact, tuning.scoreImpactFrequency, tuning.scoreImpactDamping);
    const float flash = tuning.scoreFlashDuration > 0 ? 1 - sinceImpact / tuning.scoreFlashDuration : 0;
    // Width and height change in opposite directions, as in a squashed ball: a wobble of 0.1 makes
    // the digits 1.06 times as wide and 0.9 times as high.
    DrawPop({1 + 0.6f * wobble, 1 - wobble}, flash);
}

void MatchHudView::DrawPop(Vec2 scale, float flash) {
    scoreDigits.DeformGroup(0, scoreDigits.CharacterCount(), scale, Vec2(0), 0);
    scoreDigits.Tint(0, scoreDigits.CharacterCount(), FeedbackTuning::Current().scoreFlashColor, flash);
    scoreDigits.Commit();
}

// ---- Clock and phase

void MatchHudView::UpdateClock() {
    if (!timerText) return;
    const Clock now = ReadClock();
    // `shownClock` starts with -1 in both numbers, which no real reading has, so the first one is
    // written.
    if (now == shownClock) return;
    shownClock = now;
    timerText->SetText(ClockText(now));
}

MatchHudView::Clock MatchHudView::ReadClock() const {
    const MatchState& state = runner->State();
    const MatchConfig& config = runner->Config();
    if (config.endCondition == MatchEndCondition::TotalTime || runner->Simulation().InLastMinuteForGoals()) {
        // Rounded up, so that 0:00 appears only when the time is really over: 59.2 s reads 1:00
        // and 0.1 s reads 0:01. Negative time counts as 0.
        const int seconds = std::max(0, int(std::ceil(state.matchTimeRemaining)));
        return {seconds / 60, seconds % 60, true};
    }
    if (config.endCondition == MatchEndCondition::TurnCount)
        return {std::min(state.turnIndex, config.maxTurns), config.maxTurns};
    return {config.goalsToWin, 0};
}

std::string MatchHudView::ClockText(Clock clock) const {
    // Tested first, because the last minute shows a time whatever the end condition is. The
    // conditions here must match those in ReadClock(), which decide what the two numbers mean.
    if (clock.isTime) return Format("{0}:{1:00}", {clock.first, clock.second});
    if (runner->Config().endCondition == MatchEndCondition::TurnCount)
        return ToUpper(Texts::Get("Hud_Turns", "Coup {0}/{1}", {clock.first, clock.second}));
    return ToUpper(Texts::ChoosePlural(Texts::Get("Hud_FirstTo", "Premier à {0}", {clock.first})));
}

void MatchHudView::HandlePhase(MatchPhase phase) {
    // An earlier listener may have moved on to the next phase, which has then been announced already.
    if (!phaseText || phase != runner->State().phase) return;
    std::string caption;
    if (phase == MatchPhase::Countdown) caption = Texts::Get("Hud_Ready", "PRÊT ?");
    // The large announcement already says the same, so the caption only stands in for it when it
    // isn't playing.
    if (phase == MatchPhase::Goal && !(goalAnnouncement && goalAnnouncement->IsPlaying()))
        caption = Texts::Get("Hud_Goal", "BUT !");
    if (phase == MatchPhase::Finished) caption = Texts::Get("Hud_Over", "TERMINÉ");
    // Phases without a caption hide the label.
    phaseText->Object().SetActive(!caption.empty());  // activating it plays its animation
    phaseText->SetText(std::move(caption));
}

}  // namespace Vorlane::Match::Runtime
