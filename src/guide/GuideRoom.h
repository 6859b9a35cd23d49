#pragma once

namespace Vorlane {

class Scene;

/// Registers the lessons for new players at home and in matches, and the window "tutorial", which restarts them.
void RegisterGuide();
/// Call at the end of building the home scene.
void AddHomeGuide(Scene& home);

}  // namespace Vorlane
