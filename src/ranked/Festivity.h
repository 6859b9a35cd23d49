#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// Draws one moment of an animation, as a function of the time alone. The caller sets the time.
class MomentGraphic : public Graphic {
public:
    void SetMoment(float seconds);

protected:
    float moment = 0;
};

/// A ring that closes around the old emblem, then a shock wave.
class RingOfLight : public MomentGraphic {
public:
    static constexpr float Closed = 1.45f;  // seconds

private:
    void Fill(UiMesh& mesh) override;
    /// Starts at the bottom and goes clockwise; `share` 1 is the full circle.
    void AddArc(UiMesh& mesh, float radius, float half, float share, Color color) const;
};

/// Confetti over the whole rectangle, and fireworks. Nothing is drawn at moment 0.
class Festivity : public MomentGraphic {
private:
    void Fill(UiMesh& mesh) override;
    void AddConfetti(UiMesh& mesh) const;
    void AddFirework(UiMesh& mesh, int number) const;
};

}  // namespace Vorlane
