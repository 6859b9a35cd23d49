#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class GoalAnnouncement;
class MatchRunner;

/// The half-time animation: a golden title over the pitch while the pieces change ends, arrows towards each side's new
/// half, and the score below. It neither delays the match nor blocks touches. It belongs on the runner's object, in
/// matches with two halves.
class HalfTime : public Component {
public:
    static constexpr float Seconds = 2.5f;

private:
    void OnStarted() override;
    Routine Play();
    void Build();
    void AddTitle();
    void AddArrows();
    void AddScore();
    void AddSide(Rect& board, int slot);
    void Draw(float time);
    std::string LeadText() const;  // "TU MÈNES D'UN BUT"

    Ref<MatchRunner> runner;
    Ref<Rect> stage, board;
    Ref<CanvasGroup> group;
    Ref<GoalAnnouncement> word;
    std::array<std::array<Ref<CanvasGroup>, 3>, 2> arrows;  // per side, innermost first
    Routine playing;
};

}  // namespace Vorlane::Match::Runtime
