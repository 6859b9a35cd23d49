#pragma once
#include <vector>

#include "engine/Input.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

namespace Match::Runtime {
class MatchRunner;
}

/// Demonstrates a gesture on the pitch with an animated hand: tap a piece, or pull it back and release it, for a shot
/// or a pass. It disappears as soon as the player touches the screen again or starts to pull.
class GestureHand : public Component {
public:
    enum class Gesture { Touch, Shot, Pass };
    /// Null when there is no piece for a shot, or no possible pass. `textAbove`: the lesson's text is in the upper
    /// half, so the hand should pull downwards.
    static GestureHand* Show(const Match::Runtime::MatchRunner& runner, Gesture gesture, bool textAbove);

private:
    class PullMark;

    void OnFrame() override;
    void Place(float pulled, float alpha);

    Vec2 piece{0}, finger{0};   // start and end of the pull, in canvas units
    std::vector<Touch> before;  // fingers that were already down
    bool pulls = false;
    float elapsed = 0;
    Ref<Image> hand, ring;
    Ref<PullMark> mark;
};

}  // namespace Vorlane
