#pragma once
// The look of the place: lawn and lines, wooden borders, goals, stands and what grows around. Nothing here is solid.

#include "engine/World.h"

namespace Vorlane {

void BuildStadium(Scene& scene);

}  // namespace Vorlane
