#pragma once
#include <optional>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Shows on the pitch what a finger has to do: touch a piece, or pull it back and let go, for a shot or a pass. It is
/// gone as soon as the player touches the screen anew, or pulls.
class GestureHand : public Component {
public:
    enum class Gesture { Touch, Shot, Pass };
    /// Null when there is nothing to shoot at, or nobody to pass to.
    static GestureHand* Show(Gesture gesture, bool wordsAbove);

private:
    void OnFrame() override;
    void Place(float pulled, float alpha);

    Vec2 piece{0}, finger{0};     // where the pull begins and ends, in units of the canvas
    std::optional<Vec2> resting;  // the pixel under a finger that was down already
    bool pulls = false;
    float elapsed = 0;
    Ref<Image> hand, ring;
    Ref<Graphic> way;
};

}  // namespace Vorlane
