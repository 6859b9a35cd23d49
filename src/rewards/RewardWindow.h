#pragma once
#include <vector>

#include "protocol/Rewards.h"
#include "rewards/RewardStage.h"
#include "ui/Window.h"

namespace Vorlane {

class TreasureLight;

/// Reveals rewards one after the other; a touch shows all at once. Opened without a subject, it shows the pending
/// rewards, and its button claims them. Opened with a reward as JSON, it shows what the player has already received.
class RewardWindow : public Window {
public:
    /// Opens the window for a reward already granted; if it is open for another one, this one follows later.
    static void ShowReceived(const Reward& reward);

private:
    Frame GetFrame() const override { return {.form = Form::Screen, .veil = 0.94f}; }
    bool DelaysNotices() const override { return !revealed || claiming; }
    void Build(Rect& page) override;
    bool Back() override;
    void OnFrame() override { RebuildOnResize(revealed && !claiming); }
    void AddButton(Rect& page);

    Task<> LoadRewards();
    Routine Present();
    void SkipReveal();
    void Finish();

    void ShowHeading();
    void ShowReward(const Reward& reward);
    Routine MoveLight(Vec2 to);
    std::string StepTitle(size_t index) const;
    void Press();
    Task<> Claim();

    std::vector<Reward> rewards;
    bool received = false;  // already granted, nothing to claim
    bool revealed = false, claiming = false;
    Ref<TreasureLight> light;
    Ref<Rect> backgroundRays;  // centre of the background's rays
    Ref<RewardStage> stage;
    Ref<Label> heading, reason;
    Ref<Button> button;
    Routine reveal, movingLight;
    bool lightPlaced = false;
    Task<> loadingRewards;
};

}  // namespace Vorlane
