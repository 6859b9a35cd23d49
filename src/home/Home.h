#pragma once

namespace Vorlane {

class Scene;

/// The scene that everything starts from.
void BuildNavigation(Scene& scene);
/// The home's own windows: "local" and "training".
void RegisterHomeWindows();

}  // namespace Vorlane
