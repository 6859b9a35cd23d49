#pragma once

namespace Vorlane {

class Scene;

/// Builds the home scene.
void BuildNavigation(Scene& scene);
/// The home's own windows: "local" and "training".
void RegisterHomeWindows();

}  // namespace Vorlane
