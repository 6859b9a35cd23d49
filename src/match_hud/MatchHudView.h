#pragma once
// The scoreboard: score, clock, whose turn it is, both teams. It only reads the match. On a goal it also plays the
// announcement and animates the new score.

#include <array>
#include <string>

#include "match_hud/GoalAnnouncement.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchHudView : public Component {
public:
    // --- set by the scene; parts left unset aren't shown ---
    Ref<MatchRunner> runner;  // found in the scene if unset
    Ref<Rect> board;          // everything except the announcements; drills hide it
    Ref<Label> turnText, timerText, phaseText;
    Ref<GoalAnnouncement> goalAnnouncement;
    std::array<Ref<Label>, 2> scores, teamNames;
    std::array<Ref<Image>, 2> crests;
    std::array<Ref<Rect>, 2> essencePlaces;  // where MatchActionHud puts each side's energy
    std::array<Ref<Image>, 2> shades;        // dims the side that waits
    bool paintCrests = false;                // show the crest's picture instead of only the side's colour

    void ApplyTeamVisuals(const TeamVisual& slot0, const TeamVisual& slot1);

private:
    /// The values on the clock; its text is rewritten only when they change.
    struct Clock {
        int first = -1, second = -1;
        bool isTime = false;  // minutes and seconds
        bool operator==(const Clock&) const = default;
    };

    void OnStarted() override;
    void OnFrame() override;

    std::shared_ptr<Sprite> PictureOf(int slot, const TeamVisual& visual) const;
    void HandleTurn(int activeSlot);
    void HandleGoal(int scoringSlot);
    void ShadeWaitingSide();
    void HandlePhase(MatchPhase phase);
    void RefreshScore();
    void PopSlot(int slot);  // animates that side's score
    void AdvancePop();
    void DrawPop(Vec2 scale, float flash);
    void UpdateClock();
    Clock ReadClock() const;
    std::string ClockText(Clock clock) const;

    std::array<Color, 2> colors;
    TextVertexAnimator scoreDigits;  // animates the score of `poppingSlot`
    int poppingSlot = -1;            // -1 for none
    float popElapsed = 0;            // real seconds
    std::array<int, 2> shownScores{};
    Clock shownClock;
};

}  // namespace Vorlane::Match::Runtime
