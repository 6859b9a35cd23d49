#pragma once
#include <array>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// The loading screen: title, progress bar and a tip.
class LoadingPresentation : public Component {
public:
    static LoadingPresentation& Install();

    void SetProgress(float share);
    void SetFeedback(const std::string& text) { feedback->SetText(text); }
    /// Shows a retry button in place of the tip.
    void ShowRetry(bool on);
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
    double startedAt = 0;
    int tipIndex = 0;
};

}  // namespace Vorlane
