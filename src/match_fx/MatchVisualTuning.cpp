/*
 * Switches on colour grading for the main camera, and does nothing without one.
 */
#include "match_fx/MatchVisualTuning.h"

#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

void MatchVisualTuning::Grade() {
    if (Camera* camera = Camera::Main()) camera->grading = {.on = true, .contrast = 6, .saturation = -6};
}

}  // namespace Vorlane::Match::Runtime
