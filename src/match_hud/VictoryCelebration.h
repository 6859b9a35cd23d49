#pragma once
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

/// A few seconds of confetti over a window, whose title grows once. Real time.
class VictoryCelebration : public Component {
public:
    static VictoryCelebration& Play(Rect& stage, Rect* banner);

private:
    struct Confetti {
        Ref<Image> image;
        Vec2 velocity;  // units a second
        float spin;     // degrees a second
        float sway, phase;
    };

    void OnFrame() override;
    void Throw(Vec2 stage);
    /// False once the piece has left the stage.
    bool Fall(Confetti& piece);

    std::vector<Confetti> confetti;
    Ref<Rect> banner;
    float elapsed = 0;
};

}  // namespace Vorlane::Match::Runtime
