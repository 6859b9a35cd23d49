#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// What a moment of a ceremony looks like, whatever came before: the one who shows it says the time.
class MomentGraphic : public Graphic {
public:
    void SetMoment(float seconds);

protected:
    float moment = 0;
};

/// A ring of light that closes around what is to change, and the shock that goes out from it.
class RingOfLight : public MomentGraphic {
public:
    static constexpr float Closed = 1.45f;  // seconds

private:
    void Fill(UiMesh& mesh) override;
    /// From the foot, clockwise.
    void AddArc(UiMesh& mesh, float radius, float half, float share, Color color) const;
};

/// Confetti over the whole of its rectangle and fireworks above, from its first moment on.
class Festivity : public MomentGraphic {
private:
    void Fill(UiMesh& mesh) override;
    void AddConfetti(UiMesh& mesh) const;
    void AddFirework(UiMesh& mesh, int number) const;
};

}  // namespace Vorlane
