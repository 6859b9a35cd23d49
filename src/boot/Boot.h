#pragma once

namespace Vorlane {

class Scene;

/// The first scene: the mark, and behind it the loading screen.
void BuildSceneLogo(Scene& scene);
/// Where players without a club, or without an account, begin.
void BuildStart(Scene& scene);

}  // namespace Vorlane
