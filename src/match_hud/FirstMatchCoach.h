#pragma once
#include <functional>

#include "engine/ui/Ui.h"

namespace Vorlane::Match {
struct ShotCommand;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Teaches a new player to shoot, one line at a time: how to flick a piece and, while they hold one, what the length of
/// the pull does. It never comes back after their first shot.
class FirstMatchCoach : public Component {
public:
    static constexpr const char* DoneKey = "coach_premier_match_fait";

    /// True if the player has already learnt this elsewhere: no coach.
    static inline std::function<bool()> Suppressed;
    /// True while something else explains the game: the coach waits.
    static inline std::function<bool()> Interrupted;

    Ref<MatchRunner> runner;

    /// Null if there is nothing to teach.
    static FirstMatchCoach* Ensure(MatchRunner& runner);

private:
    enum class Step { Waiting, Shoot, Aim };

    void OnStarted() override;
    void OnFrame() override;
    void Say(Step next);
    void PlacePanel();
    void EndAfterShot(const ShotCommand& shot);

    Step step = Step::Waiting;
    Ref<CanvasGroup> panel;
    Ref<Label> line;
};

}  // namespace Vorlane::Match::Runtime
