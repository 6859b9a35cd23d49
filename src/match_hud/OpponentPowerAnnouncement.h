#pragma once
#include <set>

#include "engine/ui/Ui.h"

namespace Vorlane::Match {
struct PowerCommand;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Tells the player that the other side has just used a power: whose, and which. Never for the player's own, nor when
/// two play on one phone.
class OpponentPowerAnnouncement : public Component {
public:
    static constexpr float Seconds = 2.7f;

    Ref<MatchRunner> runner;  // looked up when missing

    static OpponentPowerAnnouncement& Ensure(MatchRunner& runner);

private:
    void OnStarted() override;
    void OnFrame() override;
    void Build();
    void Hear(const PowerCommand& command);
    void Present(const PowerCommand& command);
    void Reset();

    Ref<Rect> banner;
    Ref<CanvasGroup> group;
    Ref<Label> detail;
    Ref<Image> portrait, accent;
    float age = Seconds;
    int seenTurn = -1;
    std::set<std::pair<int, int>> seen;  // pieces and their powers in that turn: each is told once
};

}  // namespace Vorlane::Match::Runtime
