#pragma once
// The look of the place: lawn and lines, wooden borders, goals, stands and what grows around. Nothing here is solid.

#include "engine/World.h"

namespace Vorlane {

void BuildStadium(Scene& scene);
/// Posts, bar and net at the end of the pitch where x has that sign.
void BuildGoalFrame(Scene& scene, float side);

}  // namespace Vorlane
