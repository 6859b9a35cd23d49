#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// How much the control is in the way of the side to play: each piece of its own that lies under it counts more than
/// all of the other side's together, and the ball more than all pieces.
int InTheWay(const Rect& control, int slot);

/// On narrow screens, what stands in a lower corner lies over the pitch. Puts it at `rest`, or as far above,
/// or else beside it, as the ball and the pieces of the side to play need.
void StepAside(Rect& control, Vec2 rest, const MatchRunner& runner);

}  // namespace Vorlane::Match::Runtime
