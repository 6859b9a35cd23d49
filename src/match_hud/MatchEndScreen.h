#pragma once
// The window that closes every match: the result, both teams with their scorers, the score counting up, and the ways
// on. It counts the shots while the match runs and shows itself shortly after the end. Slot 0 stands on the left. Real
// time throughout.

#include <array>
#include <string>
#include <vector>

#include "engine/Audio.h"
#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/MatchOutcome.h"
#include "match_scene/Matches.h"
#include "ui/Plate.h"

namespace Vorlane::Match {
struct MatchContext;
struct ShotCommand;
}  // namespace Vorlane::Match

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchEndScreen : public Component {
public:
    static constexpr int OverlaySortingOrder = 6000;  // above the match's other displays

    struct Side {
        Ref<Plate> panel;  // golden for the winner
        Ref<Rect> hero;    // the card of whoever scored most
        Ref<Rect> badge;   // beats for the winner; holds the next two
        Ref<Image> ring, crest;
        Ref<Label> name, scorers, shots, accuracy;
    };

    // --- set by the scene; whatever is missing isn't shown ---
    Ref<MatchRunner> runner;   // looked up when missing
    Ref<SceneObject> content;  // all of the window, switched off; never this component's own object
    Ref<CanvasGroup> contentGroup;
    Ref<Rect> frame;              // around the card, as high as the card needs; banner and buttons hold on to it
    std::vector<Ref<Rect>> rows;  // hung from the card's top: the lowest one shown ends it
    Ref<Rect> banner, card;
    Ref<Image> bannerBackground;
    Ref<Rays> rays;  // behind a victory
    Ref<Label> bannerText, scoreText, turnsText, rewardText;
    std::array<Side, 2> sides;
    Ref<SceneObject> rewardRow;
    Ref<Button> replayButton, menuButton;
    std::shared_ptr<AudioClip> victoryClip, defeatClip;  // where the match itself plays no jingle
    Color victoryColor{1, 0.72f, 0.2f}, defeatColor{0.36f, 0.42f, 0.5f}, drawColor{0.62f, 0.72f, 0.65f};
    float showDelay = 1.6f, scoreCountSeconds = 0.8f;

    /// In place of the ranking points; an empty text hides the row.
    void SetRewardText(std::string text);
    /// Makes any button's caption fit this window's style.
    static void FitButtonLabel(const Button& button);

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;

    void CountShot(const ShotCommand& command);
    void MatchEnds(const MatchOutcome& result);
    Routine ShowAfterDelay();
    void Show();

    // MatchEndContent.cpp
    void FillBanner(const MatchContext& context);
    void FillTeams(const MatchContext& context);
    void ShowScorers(const MatchContext& context, int slot);
    void FillStats(const MatchContext& context);
    void ShowReward(const std::string& text);
    std::string Accuracy(int slot) const;
    void FitFrame();
    void Celebrate(const MatchContext& context);
    void PlaySound(const MatchContext& context);

    void AnimateBanner();
    void AnimateCard();
    void CountScoreUp();

    void Replay();
    void BackToMenu();
    Task<> GoOn(std::optional<NextMatch> next);
    void OfferNextMatch();

    std::array<int, 2> shots{}, finalScore{};
    MatchOutcome outcome;
    int winnerSlot = -1;
    std::string rewardOverride;
    bool hasRewardOverride = false;
    float elapsed = -1;    // since it is shown
    bool leaving = false;  // one way out is enough
};

}  // namespace Vorlane::Match::Runtime
