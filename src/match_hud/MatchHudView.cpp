#include "match_hud/MatchHudView.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "match_fx/MatchFeedback.h"
#include "match_fx/TeamDresser.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

void MatchHudView::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    if (!runner) {
        LogWarning("[MatchHudView] Aucun MatchRunner trouvé : le HUD restera vide.");
        SetEnabled(false);
        return;
    }
    MatchSimulation& rules = runner->Simulation();
    rules.TurnStarted.Add(this, &MatchHudView::TurnStarts);
    rules.GoalScored.Add(this, &MatchHudView::GoalIsScored);
    rules.PhaseChanged.Add(this, &MatchHudView::PhaseChanges);
    rules.MatchEnded.Add(this, &MatchHudView::RefreshScore);
    if (auto* dresser = runner->Get<TeamDresser>()) {
        dresser->Dressed.Add(this, &MatchHudView::ApplyTeamVisuals);
        dresser->Dress();  // it may have dressed them before this display stood
    }
    if (goalAnnouncement) goalAnnouncement->Finished.Add(this, &MatchHudView::AnnouncementEnds);
    RefreshScore();
    PhaseChanges(runner->State().phase);
}

void MatchHudView::OnFrame() {
    if (!runner) return;
    AdvancePop();
    UpdateClock();
}

// ---- Teams

void MatchHudView::ApplyTeamVisuals(const TeamVisual& slot0, const TeamVisual& slot1) {
    for (size_t slot : {0, 1}) {
        const TeamVisual& visual = slot == 0 ? slot0 : slot1;
        colors[slot] = visual.color;
        if (teamNames[slot]) teamNames[slot]->SetText(visual.displayName);
        Image* crest = crests[slot];
        if (!crest) continue;
        crest->SetEnabled(true);
        const bool painted = paintCrests && visual.crest;
        if (painted) crest->SetSprite(visual.crest);
        crest->SetColor(painted ? Color::White : visual.color);
    }
    if (runner) TurnStarts(runner->State().activeSlot);
}

void MatchHudView::TurnStarts(int activeSlot) {
    if (!turnText) return;
    turnText->SetText(runner->Context().GetDisplayLabel(activeSlot));
    turnText->SetColor(colors[activeSlot == 0 ? 0 : 1]);
}

// ---- Score

void MatchHudView::GoalIsScored(int scoringSlot) {
    if (goalAnnouncement) {
        goalAnnouncement->message = Texts::Get("Hud_Goal", "BUT !");
        if (goalAnnouncement->Play(scoringSlot)) {
            deferredSlot = scoringSlot;
            return;
        }
    }
    RefreshScore();
    PopSlot(scoringSlot);
}

void MatchHudView::AnnouncementEnds() {
    const int slot = std::exchange(deferredSlot, -1);
    if (slot < 0) return;
    RefreshScore();
    PopSlot(slot);
}

void MatchHudView::RefreshScore() {
    if (!scoreText) return;
    const auto& scores = runner->State().scores;
    const std::string left = std::to_string(scores[0]), right = std::to_string(scores[1]);
    constexpr std::string_view Between = " - ";
    scoreText->SetText(left + std::string(Between) + right);
    digits = {Digits{0, int(left.size())}, Digits{int(left.size() + Between.size()), int(right.size())}};
    scoreDigits.Release();
    poppingSlot = -1;
}

void MatchHudView::PopSlot(int slot) {
    if (!scoreText) return;
    scoreDigits.Capture(scoreText);
    if (!scoreDigits.Ready()) return;
    poppingSlot = slot == 0 ? 0 : 1;
    popElapsed = 0;
}

/// The digits fall from in front of the screen onto the board, then wobble from the impact.
void MatchHudView::AdvancePop() {
    if (poppingSlot < 0) return;
    const FeedbackTuning& tuning = MatchFeedback::Tuning();
    popElapsed += Time::RealDelta();
    const float sinceImpact = popElapsed - tuning.scoreZoomDuration;
    if (sinceImpact < 0) {
        const float left = -sinceImpact / tuning.scoreZoomDuration;
        return DrawPop(Vec2(Lerp(tuning.scoreZoomFrom, 1.0f, 1 - left * left * left)), 0);
    }
    const float strength = std::exp(-tuning.scoreImpactDamping * sinceImpact);
    if (strength < 0.01f) {
        scoreDigits.Restore();
        poppingSlot = -1;
        return;
    }
    const float wobble =
        strength * tuning.scoreImpactAmplitude * std::cos(2 * Pi * tuning.scoreImpactFrequency * sinceImpact);
    const float flash = tuning.scoreFlashDuration > 0 ? 1 - sinceImpact / tuning.scoreFlashDuration : 0;
    DrawPop({1 + 0.6f * wobble, 1 - wobble}, flash);
}

void MatchHudView::DrawPop(Vec2 scale, float flash) {
    const Digits group = digits[size_t(poppingSlot)];
    scoreDigits.DeformGroup(group.start, group.count, scale, {0, 0}, 0);
    scoreDigits.Tint(group.start, group.count, MatchFeedback::Tuning().scoreFlashColor, flash);
    scoreDigits.Commit();
}

// ---- Clock and phase

void MatchHudView::UpdateClock() {
    if (!timerText) return;
    const Clock now = ReadClock();
    if (now == shownClock) return;
    shownClock = now;
    timerText->SetText(ClockText(now));
}

MatchHudView::Clock MatchHudView::ReadClock() const {
    const MatchState& state = runner->State();
    const MatchConfig& config = runner->Config();
    switch (config.endCondition) {
        case MatchEndCondition::TotalTime: {
            const int seconds = std::max(0, int(std::ceil(state.matchTimeRemaining)));
            return {seconds / 60, seconds % 60};
        }
        case MatchEndCondition::TurnCount: return {std::min(state.turnIndex, config.maxTurns), config.maxTurns};
        case MatchEndCondition::FirstToGoals: return {config.goalsToWin, 0};
    }
    return {};
}

std::string MatchHudView::ClockText(Clock clock) const {
    switch (runner->Config().endCondition) {
        case MatchEndCondition::TotalTime: return Format("{0}:{1:00}", {clock.first, clock.second});
        case MatchEndCondition::TurnCount: return Texts::Get("Hud_Turns", "Coup {0}/{1}", {clock.first, clock.second});
        case MatchEndCondition::FirstToGoals: return Texts::Get("Hud_FirstTo", "Premier à {0}", {clock.first});
    }
    return "";
}

void MatchHudView::PhaseChanges(MatchPhase phase) {
    if (!phaseText) return;
    std::string caption;
    if (phase == MatchPhase::Countdown) caption = Texts::Get("Hud_Ready", "PRÊT ?");
    if (phase == MatchPhase::Goal && !(goalAnnouncement && goalAnnouncement->IsPlaying()))
        caption = Texts::Get("Hud_Goal", "BUT !");
    if (phase == MatchPhase::Finished) caption = Texts::Get("Hud_Over", "TERMINÉ");
    phaseText->Object().SetActive(!caption.empty());  // it pops in each time
    phaseText->SetText(std::move(caption));
}

}  // namespace Vorlane::Match::Runtime
