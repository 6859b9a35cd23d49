#pragma once
// The scoreboard: score, clock, whose turn it is, both teams. It only reads the match. After a goal it keeps the old
// score until the announcement has had its moment; then the new digits pop in.

#include <array>
#include <string>

#include "match_hud/GoalAnnouncement.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchHudView : public Component {
public:
    // --- set by the scene; whatever is missing isn't shown ---
    Ref<MatchRunner> runner;  // looked up when missing
    Ref<Label> scoreText, turnText, timerText, phaseText;
    Ref<GoalAnnouncement> goalAnnouncement;
    std::array<Ref<Label>, 2> teamNames;
    std::array<Ref<Image>, 2> crests;
    std::array<Ref<Rect>, 2> essencePlaces;  // where MatchActionHud puts what a side has saved up
    bool paintCrests = false;                // show the crest itself, not only the side's colour

    void ApplyTeamVisuals(const TeamVisual& slot0, const TeamVisual& slot1);
    /// Lets that side's digits jump at the player.
    void PopSlot(int slot);

private:
    struct Digits {
        int start = 0, count = 0;
    };
    /// What the clock shows; it is written anew only when this changes.
    struct Clock {
        int first = -1, second = -1;
        bool operator==(const Clock&) const = default;
    };

    void OnStarted() override;
    void OnFrame() override;

    void TurnStarts(int activeSlot);
    void GoalIsScored(int scoringSlot);
    void AnnouncementEnds();
    void PhaseChanges(MatchPhase phase);
    void RefreshScore();
    void AdvancePop();
    void DrawPop(Vec2 scale, float flash);
    void UpdateClock();
    Clock ReadClock() const;
    std::string ClockText(Clock clock) const;

    std::array<Color, 2> colors;
    TextVertexAnimator scoreDigits;
    std::array<Digits, 2> digits;
    int deferredSlot = -1;  // whose goal waits for the announcement
    int poppingSlot = -1;
    float popElapsed = 0;
    Clock shownClock;
};

}  // namespace Vorlane::Match::Runtime
