#pragma once
#include "engine/World.h"

namespace Vorlane {

/// Samples of everything that the engine can draw, on a few pages: shows whether a change has broken the rendering.
void BuildGallery(Scene& scene);

}  // namespace Vorlane
