#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/TrainingAttempt.h"

namespace Vorlane::Match::Runtime {

/// The interface of a drill: the task and its clock during an attempt, and a panel with buttons before and after it.
/// TrainingSession handles the buttons' events.
class TrainingOverlay : public Component {
public:
    static constexpr int Order = 4500;

    static TrainingOverlay& Build();

    void ShowReady(TrainingDrill drill);
    void ShowResult(TrainingDrill drill, bool success, int secondsLeft);
    void HidePanel();
    void ShowTime(int secondsLeft);

    Event<> Start, Retry, Next, Leave;

private:
    void BuildObjective(Component& safeZone);
    void BuildPanel(Component& safeZone);
    void ShowPanel(const std::string& heading, TrainingDrill drill, const std::string& note, float delay);
    Routine OpenPanel(float delay);

    Ref<Image> scrim;
    Ref<SceneObject> panel;
    Ref<Label> objective, seconds, title, description, result;
    Ref<Button> start, retry, next;
    Routine opening;
};

}  // namespace Vorlane::Match::Runtime
