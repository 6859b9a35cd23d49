#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Whether the control lies over a piece of that side.
bool HidesAPiece(const Rect& control, int slot);

/// On narrow screens, what stands in a lower corner lies over the pitch. Puts it at `rest`, or as far above,
/// or else beside it, as the pieces of the side to play need.
void StepAside(Rect& control, Vec2 rest, const MatchRunner& runner);

}  // namespace Vorlane::Match::Runtime
