#pragma once
// The visible stadium: lawn and lines, wooden borders, goals and stands. Nothing here has a collider.

#include "engine/World.h"

namespace Vorlane {

void BuildStadium(Scene& scene);

}  // namespace Vorlane
