#pragma once
#include <array>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// What players see while the game starts: its name, how far it is, and something to learn meanwhile.
class LoadingPresentation : public Component {
public:
    static constexpr int Order = 10;
    static LoadingPresentation& Install();

    void SetProgress(float share);
    void SetFeedback(const std::string& text) { feedback->SetText(text); }
    /// Offers the player to try again, in place of the tip.
    void AskToRetry(bool on);
    Event<> Retried;

private:
    void OnCreated() override;
    void OnFrame() override;
    void BuildTitles();
    void BuildProgress();
    void SetTip();

    Ref<Rect> page, progress;
    Ref<Image> emblem;
    Ref<Label> feedback, tip;
    Ref<Button> retry;
    std::array<Ref<Image>, 3> dots;
    float startedAt = 0;
    int tipIndex = 0;
};

}  // namespace Vorlane
