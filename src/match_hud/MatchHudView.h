#pragma once
// The scoreboard: score, clock, whose turn it is, both teams. It only reads the match. With the shout of a goal, the
// new digits pop in.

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
    Ref<Rect> board;          // all of it but the announcements; lessons have no score
    Ref<Label> turnText, timerText, phaseText;
    Ref<GoalAnnouncement> goalAnnouncement;
    std::array<Ref<Label>, 2> scores, teamNames;
    std::array<Ref<Image>, 2> crests;
    std::array<Ref<Rect>, 2> essencePlaces;  // where MatchActionHud puts what a side has saved up
    std::array<Ref<Image>, 2> shades;        // over the side that waits
    bool paintCrests = false;                // show the crest itself, not only the side's colour

    void ApplyTeamVisuals(const TeamVisual& slot0, const TeamVisual& slot1);
    /// Lets that side's digits jump at the player.
    void PopSlot(int slot);

private:
    /// What the clock shows; it is written anew only when this changes.
    struct Clock {
        int first = -1, second = -1;
        bool operator==(const Clock&) const = default;
    };

    void OnStarted() override;
    void OnFrame() override;

    std::shared_ptr<Sprite> PictureOf(int slot, const TeamVisual& visual) const;
    void TurnStarts(int activeSlot);
    void GoalIsScored(int scoringSlot);
    void ShadeWaitingSide();
    void PhaseChanges(MatchPhase phase);
    void RefreshScore();
    void AdvancePop();
    void DrawPop(Vec2 scale, float flash);
    void UpdateClock();
    Clock ReadClock() const;
    std::string ClockText(Clock clock) const;

    std::array<Color, 2> colors;
    int poppingSlot = -1;
    float popElapsed = 0;
    std::array<int, 2> shownScores{};
    Clock shownClock;
};

}  // namespace Vorlane::Match::Runtime
