#pragma once
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Animates boats, birds and clouds on the map. With reduced motion they stand still. Lengths are pixels of the
/// picture, y upwards.
class AventureWorldLife : public Component {
public:
    enum class Movement {
        Drift,  // to and fro along `travel`
        Rise,   // along `travel`, growing and fading like smoke
        Orbit,  // around its origin
        Bob,    // up and down by `travel`.y, rolling a little
        Flap,   // squeezed in its height
        Dive,   // invisible for a part of the time
        Route   // from point to point
    };
    struct Motion {
        Ref<Rect> target;
        Movement movement = Movement::Drift;
        Vec2 travel{0};
        float period = 8;  // seconds
        float phase = 0;   // offset in periods, 0 to 1
        std::vector<Vec2> path;
        bool looksAhead = false;  // mirrored when it moves back
        Vec2 origin{0};
    };
    void Add(Motion motion);

private:
    void OnFrame() override;
    static void Apply(const Motion& motion, float turns, bool reducedMotion);
    std::vector<Motion> motions;
    float time = 0;
};

}  // namespace Vorlane
