#pragma once
#include <vector>

#include "base/Random.h"
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// Light particles that burst from the centre of their rectangle and fall. All are drawn as one mesh.
class Sparks : public Graphic {
public:
    Sparks() { SetCatchesTouches(false); }
    void Burst(int count, Color tone, float speed = 2600);
    /// Particles that rise slowly all over the rectangle while `amount` is above 0; 1 is a lot.
    void Drift(float amount, Color tone);

private:
    struct Particle {
        Vec2 at{0}, velocity{0};
        Color color;
        float size = 0, age = 0, life = 1, weight = 0;
    };
    void OnFrame() override;
    void Fill(UiMesh& mesh) override;
    void AddDrifting();

    Random random{7};  // separate, so that effects don't change the computer's play
    std::vector<Particle> particles;
    Color drifting;
    float drift = 0, due = 0;  // due: drifting particles to add, with a fraction
};

}  // namespace Vorlane
