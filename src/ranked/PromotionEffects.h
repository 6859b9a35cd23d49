#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// An animation whose picture depends on the time alone. The caller sets the time.
class TimedGraphic : public Graphic {
public:
    TimedGraphic() { SetCatchesTouches(false); }
    void SetTime(float seconds);

protected:
    float time = 0;
};

/// A ring that closes around the old emblem, then a shock wave.
class LightRing : public TimedGraphic {
public:
    static constexpr float Closed = 1.45f;  // seconds

private:
    void Fill(UiMesh& mesh) override;
    /// Starts at the bottom and goes clockwise; `share` 1 is the full circle.
    void AddArc(UiMesh& mesh, float radius, float half, float share, Color color) const;
};

/// Confetti over the whole rectangle, and fireworks. Nothing is drawn at time 0.
class Celebration : public TimedGraphic {
private:
    void Fill(UiMesh& mesh) override;
    void AddConfetti(UiMesh& mesh) const;
    void AddFirework(UiMesh& mesh, int number) const;
};

}  // namespace Vorlane
