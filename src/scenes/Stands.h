#pragma once
// What surrounds the pitch: flagstones, bushes, painted panels, steps and the people on them. The further out, the
// darker: nothing here may draw an eye away from the pieces.

#include "engine/World.h"

namespace Vorlane {

void BuildStands(Scene& scene);

}  // namespace Vorlane
