#pragma once
#include <set>

#include "engine/ui/Ui.h"

namespace Vorlane::Match {
struct PowerCommand;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Shows the player which power the opponent has just used, and with which piece. Not shown for the player's own
/// powers, nor when two people play on one phone.
class OpponentPowerAnnouncement : public Component {
public:
    static constexpr float Seconds = 2.7f;

    Ref<MatchRunner> runner;

    static OpponentPowerAnnouncement& Ensure(MatchRunner& runner);

private:
    void OnStarted() override;
    void OnFrame() override;
    void Build();
    void HandlePower(const PowerCommand& command);
    void Present(const PowerCommand& command);
    void Reset();

    Ref<Rect> banner;
    Ref<CanvasGroup> group;
    Ref<Label> detail;
    Ref<Image> portrait, accent;
    float age = Seconds;
    int seenTurn = -1;
    std::set<std::pair<int, int>> seen;  // (piece, power) pairs already announced in that turn
};

}  // namespace Vorlane::Match::Runtime
