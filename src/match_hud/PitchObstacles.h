#pragma once
#include <functional>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

/// Measures what a control would cover on the pitch at this moment. The ball and other controls weigh more than all
/// pieces together, and a piece of the side to play more than all opposing ones.
class PitchObstacles {
public:
    static constexpr int OwnPiece = 10, BallOrControl = 100;

    /// `control` and its children are ignored. `slot` is the side to play.
    PitchObstacles(const SceneObject& control, int slot);
    /// The weight of everything that the control covers; 0 for nothing.
    int CoveredBy(const Rect& control) const;

private:
    struct Piece {
        Vec2 position;
        int weight;
    };
    std::vector<Piece> pieces;   // including the ball; positions in pixels
    std::vector<Area> controls;  // in pixels
};

/// Moves a strip from its current place sideways and up, at most to `highest`, until `covered` returns 0; otherwise to
/// the place with the lowest result.
void MoveToClearPlace(Rect& strip, float highest, const std::function<int()>& covered);

}  // namespace Vorlane::Match::Runtime
