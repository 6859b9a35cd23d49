#pragma once
#include "engine/World.h"

namespace Vorlane {

/// All that the engine can draw, on a few pages. Look here first when a change may have broken the rendering: the pages
/// are the same at every start.
void BuildGallery(Scene& scene);

}  // namespace Vorlane
