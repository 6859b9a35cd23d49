#pragma once
#include "engine/World.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

/// Returns the scene's display of that type, or creates it for this runner on an object of its own.
template <class Display>
Display& FindOrCreateDisplay(MatchRunner& runner, const char* objectName) {
    Display* display = Scenes::FindFirst<Display>(Include::Inactive);
    if (!display) display = &Scenes::NewObject(objectName).template Add<Display>();
    if (!display->runner) display->runner = runner;
    return *display;
}

}  // namespace Vorlane::Match::Runtime
