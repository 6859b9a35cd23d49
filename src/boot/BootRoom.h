#pragma once

namespace Vorlane {

class Scene;

/// The first scene: the logo, with the loading screen behind it.
void BuildSceneLogo(Scene& scene);
/// The start screen, for players without a club or who are signed out.
void BuildStart(Scene& scene);

/// Sets up Google login, the return to the start screen after a forced sign-out, and the deletion of cached pictures.
void InstallAccounts();

}  // namespace Vorlane
