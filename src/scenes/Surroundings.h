#pragma once
// What surrounds the pitch: flagstones, bushes, painted panels, stands and spectators. It gets darker outwards, so that
// it doesn't distract from the pieces.

#include "engine/World.h"

namespace Vorlane {

void BuildSurroundings(Scene& scene);

}  // namespace Vorlane
