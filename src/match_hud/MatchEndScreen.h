#pragma once
// The window at the end of every match: the result, both teams with their scorers, the score counting up, and the
// buttons to go on. It opens by itself shortly after the end. Slot 0 is on the left. All timing is real time.

#include <array>
#include <string>

#include "engine/Audio.h"
#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/MatchOutcome.h"
#include "match_hud/MatchEndLook.h"
#include "match_scene/Matches.h"

namespace Vorlane::Match {
struct MatchContext;
}  // namespace Vorlane::Match

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchEndScreen : public Component {
public:
    static constexpr int OverlaySortingOrder = 4000;  // above the match's other displays, below windows

    Ref<MatchRunner> runner;                             // found in the scene if unset
    std::shared_ptr<AudioClip> victoryClip, defeatClip;  // may be missing
    float showDelay = 1.6f, scoreCountSeconds = 0.8f;

    /// Adds an extra button beside the others, for example for an offer. It is inactive until the caller activates it.
    Button& AddOffer(std::string name);
    const MatchEndLook& Look() const { return look; }
    /// Replaces the ranking points; an empty text hides the row. `competition` shows only on narrow screens, which have
    /// room for it.
    void SetRewardText(std::string text, std::string competition = "");

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;

    void HandleEnd(const MatchOutcome& result);
    Routine ShowAfterDelay();
    void Show();

    // Defined in MatchEndScreenContent.cpp.
    void FillBanner(const MatchContext& context);
    void FillTeams(const MatchContext& context);
    void ShowScorers(const MatchContext& context, int slot);
    void FillStats(const MatchContext& context);
    void ShowReward(const std::string& text);
    std::string Accuracy(int slot) const;
    void Celebrate(const MatchContext& context);
    void PlaySound(const MatchContext& context);

    void Arrange();
    void AnimateBanner();
    void AnimateCard();
    void CountScoreUp();

    bool BeginLeaving();
    void Replay();
    void BackToMenu();
    Task<> LeaveTo(std::optional<NextMatch> next);
    void OfferNextMatch();

    MatchEndLook look;
    std::array<int, 2> finalScore{};
    MatchOutcome outcome;
    int winnerSlot = -1;
    std::string rewardOverride;
    bool hasRewardOverride = false;
    Vec2 arrangedFor{0};
    float elapsed = -1;    // seconds since it was shown; below 0: hidden
    bool leaving = false;  // set by the first tap, so that a second one does nothing
};

}  // namespace Vorlane::Match::Runtime
