#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// One bar a side. The one to play pops in and empties with the turn's clock, ever more urgently; the other is hidden.
class TurnTimerBars : public Component {
public:
    struct Bar {
        Ref<Rect> root;   // switched and scaled: never this component's own object or one above it
        Ref<Image> fill;  // of a filled kind

    private:
        friend class TurnTimerBars;
        bool captured = false, shown = false;
        float transition = 1;  // of appearing or hiding
        float pulsePhase = 0;  // turns
        Vec3 restScale{1};
        Color restColor;
    };

    // --- set by the scene ---
    Ref<MatchRunner> runner;  // looked up when missing
    Bar homeBar, awayBar;
    bool tintWithTeam = true;

private:
    void OnStarted() override;
    void OnFrame() override;
    void Prepare(Bar& bar, const char* name);
    void Drive(Bar& bar, int slot, bool wanted, float share);
    void ShowFilled(Bar& bar, int slot, float share);
    void ShowLeaving(Bar& bar);
    static void Capture(Bar& bar);
};

}  // namespace Vorlane::Match::Runtime
