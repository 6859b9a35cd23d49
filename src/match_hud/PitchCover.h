#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// The touch area of a control or notice that may lie over the pitch, as at the edges of narrow screens. The control
/// stays where players look for it: what lies under it shows through, and pieces can be grabbed through it.
class PitchCover : public Graphic {
public:
    /// Replaces the control's own touch area. `translucent`: its opacity over a piece or the ball.
    static PitchCover& Over(Graphic& control, MatchRunner& runner, float translucent = 0.4f);
    /// How opaque the control is now: less than 1 while a piece or the ball lies under it. The control's own graphic
    /// fades by itself, and its texts stay readable; pictures on it need a CanvasGroup with this alpha.
    float Opacity() const { return opacity; }

    /// How far from its middle a piece is grabbed, in radii: fingertips often land beside it.
    float reach = 1.5f;

private:
    bool CoversAny() const;
    void OnFrame() override;
    bool Hit(Vec2 local) const override;
    void Fill(UiMesh&) override {}

    Ref<MatchRunner> runner;
    Ref<Graphic> control;  // empty if it is invisible itself
    float full = 1;        // the control's alpha over nothing
    float opacity = 1, translucent = 1;
};

}  // namespace Vorlane::Match::Runtime
