#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Shows both players that a foul was committed, near the top of the screen.
class FoulBanner : public Component {
public:
    static constexpr float HoldSeconds = 2.4f, FadeSeconds = 0.25f;

    Ref<MatchRunner> runner;

    static FoulBanner& Ensure(MatchRunner& runner);

private:
    void OnStarted() override;
    void Build();
    void Announce(int offendingSlot);
    void Arrange();
    void Hide();
    Routine Show();

    Ref<Rect> banner;
    Ref<CanvasGroup> group;
    Ref<Label> title, line;
    Routine showing;
};

}  // namespace Vorlane::Match::Runtime
