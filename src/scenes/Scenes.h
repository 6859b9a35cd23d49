#pragma once
#include "engine/World.h"

namespace Vorlane {

/// Makes every scene of the game known by its name.
void RegisterScenes();

/// A match, whoever plays it: the pitch with its pieces, the stadium around it, camera, light and players.
void BuildMatchSandbox(Scene& scene);

}  // namespace Vorlane
