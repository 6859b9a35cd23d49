#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/TrainingAttempt.h"

namespace Vorlane::Match::Runtime {

/// What a drill says to the player: the task with its clock while they play, and a panel with the ways on before and
/// after each attempt. It decides nothing; the lesson listens to its buttons.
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
    void Say(const std::string& heading, TrainingDrill drill, const std::string& note, float wait);
    Routine Come(float seconds);

    Ref<Image> scrim;
    Ref<SceneObject> panel;
    Ref<Label> objective, seconds, title, description, result;
    Ref<Button> start, retry, next;
    Routine coming;
    float ready = 0;  // real time from which the panel's buttons answer
};

}  // namespace Vorlane::Match::Runtime
