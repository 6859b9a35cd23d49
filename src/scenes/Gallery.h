#pragma once
#include "engine/World.h"

namespace Vorlane {

/// Everything that the engine can show, on a few pages. The first thing to look at when a change may have broken a
/// picture: each page is the same at every start.
void BuildGallery(Scene& scene);

}  // namespace Vorlane
