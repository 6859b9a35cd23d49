#pragma once
#include <vector>

#include "base/Random.h"
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// Specks of light that fly from the middle of their rectangle and fall. All of them are one mesh.
class Sparks : public Graphic {
public:
    void Burst(int count, Color tone, float speed = 2600);
    /// A few that rise slowly all around, for as long as `amount` is above 0; 1 is a lot.
    void Drift(float amount, Color tone);

private:
    struct Speck {
        Vec2 at{0}, velocity{0};
        Color color;
        float size = 0, age = 0, life = 1, weight = 0;
    };
    void OnFrame() override;
    void Fill(UiMesh& mesh) override;
    void AddDrifting();

    Random random{7};  // of its own: what is seen must not change how the computer plays
    std::vector<Speck> specks;
    Color drifting;
    float drift = 0, due = 0;
};

}  // namespace Vorlane
