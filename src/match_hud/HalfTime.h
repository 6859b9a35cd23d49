#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class GoalAnnouncement;
class MatchRunner;

/// Half-time as a moment: a golden word over the pitch while the pieces change ends, arrows that say where each side
/// goes, and the score at the foot. Nobody has to wait for it, and it is never in the way of a finger. It stands beside
/// the runner of a match that has halves.
class HalfTime : public Component {
public:
    static constexpr float Seconds = 2.5f;

private:
    void OnStarted() override;
    void OnDestroyed() override;
    Routine Play();
    void Build();
    void AddWord();
    void AddArrows();
    void AddScore();
    void AddSide(Rect& board, int slot);
    void Draw(float time);
    std::string Standing() const;  // "TU MÈNES D'UN BUT"

    Ref<MatchRunner> runner;
    Ref<Rect> stage, board;
    Ref<CanvasGroup> group;
    Ref<GoalAnnouncement> word;
    std::array<std::array<Ref<CanvasGroup>, 3>, 2> arrows;  // each side's, the innermost first
    Routine playing;
};

}  // namespace Vorlane::Match::Runtime
