#pragma once

namespace Vorlane {

class Scene;

/// The first scene: the mark, and behind it the loading screen.
void BuildSceneLogo(Scene& scene);
/// Where players without a club, or without an account, begin.
void BuildStart(Scene& scene);

/// What accounts need of this device: Google's sign-in on phones, and pictures that go with their owner.
void InstallAccounts();

}  // namespace Vorlane
