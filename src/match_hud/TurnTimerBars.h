#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// A turn timer for each side. The active side's bar pops in and empties with the turn's clock, pulsing faster near the
/// end; the other is hidden.
class TurnTimerBars : public Component {
public:
    struct Bar {
        Ref<Rect> root;   // gets hidden and scaled, so it must not be this component's object or a parent of it
        Ref<Image> fill;  // must use a Fill image mode

    private:
        friend class TurnTimerBars;
        bool captured = false, shown = false;
        float transition = 1;  // progress of appearing or hiding, 0 to 1
        float pulsePhase = 0;  // in cycles
        Vec3 restScale{1};
        Color restColor;
    };

    // --- set by the scene ---
    Ref<MatchRunner> runner;  // found in the scene if unset
    Bar homeBar, awayBar;
    bool tintWithTeam = true;

private:
    void OnStarted() override;
    void OnFrame() override;
    void Prepare(Bar& bar, const char* name);
    void UpdateBar(Bar& bar, int slot, bool wanted, float share);
    void ShowFilled(Bar& bar, int slot, float share);
    void ShowLeaving(Bar& bar);
    static void Capture(Bar& bar);
};

}  // namespace Vorlane::Match::Runtime
