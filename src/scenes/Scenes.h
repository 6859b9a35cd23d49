#pragma once
#include "engine/World.h"

namespace Vorlane {

/// Registers every scene under its name.
void RegisterScenes();

/// The scene of every match: pitch, pieces, stadium, camera, light and the players' input.
void BuildMatchSandbox(Scene& scene);

}  // namespace Vorlane
