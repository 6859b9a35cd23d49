#pragma once
#include <functional>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// What a control over the pitch must leave free, as it lies now: the ball and other controls count more than all
/// pieces, and a piece of the side to play more than all of the other side's.
class BusyPlaces {
public:
    static constexpr int OwnPiece = 10, BallOrControl = 100;

    /// `control` and what it holds are no obstacles to it.
    BusyPlaces(const SceneObject& control, int slot);
    int HiddenBy(const Rect& control) const;

private:
    struct Piece {
        Vec2 seen;
        int weight;
    };
    std::vector<Piece> pieces;   // with the ball, in pixels
    std::vector<Area> controls;  // the same
};

/// On narrow screens, what stands in a lower corner lies over the pitch. Puts it at `rest`, or as far beside it, or
/// else above, as the ball, the pieces of the side to play and other controls need.
void StepAside(Rect& control, Vec2 rest, const MatchRunner& runner);

/// Moves a strip aside from its place at the foot, and up to `highest`, until it hides nothing, or else to where it
/// hides least.
void FindClear(Rect& strip, float highest, const std::function<int()>& hidden);

}  // namespace Vorlane::Match::Runtime
