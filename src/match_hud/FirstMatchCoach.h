#pragma once
#include <functional>

#include "engine/ui/Ui.h"

namespace Vorlane::Match {
struct ShotCommand;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Tells a new player how to shoot, in one line at a time: how to flick a piece, then, while they hold one, what the
/// length of the pull does. Their first shot ends it for good.
class FirstMatchCoach : public Component {
public:
    static constexpr const char* DoneKey = "coach_premier_match_fait";

    /// Keeps it away from players who have learnt it elsewhere.
    static inline std::function<bool()> Suppressed;
    /// Lets it wait while somebody else explains the game.
    static inline std::function<bool()> Interrupted;

    Ref<MatchRunner> runner;

    /// Null when there is nothing to teach.
    static FirstMatchCoach* Ensure(MatchRunner& runner);

private:
    enum class Step { Waiting, Shoot, Aim };

    void OnStarted() override;
    void OnFrame() override;
    void Say(Step next);
    void MakeRoom();
    void EndWith(const ShotCommand& shot);

    Step step = Step::Waiting;
    Ref<CanvasGroup> panel;
    Ref<Label> line;
};

}  // namespace Vorlane::Match::Runtime
