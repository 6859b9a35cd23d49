/*
 * Builds the first scene and the start scene, each with a camera in the background colour of the
 * match interface. It also sets up Google's sign-in for this device and has the picture cache
 * forget the pictures that AvatarService reports as left.
 */
#include "boot/Boot.h"

#include "backend/GoogleSignIn.h"
#include "boot/LoadingManager.h"
#include "boot/LogoFadeManager.h"
#include "boot/StartScreenUI.h"
#include "engine/Renderers.h"
#include "engine/World.h"
#include "player/AvatarService.h"
#include "ui/MatchUi.h"
#include "ui/RemotePicture.h"

namespace Vorlane {

void BuildSceneLogo(Scene& scene) {
    scene.Add("Camera").Add<Camera>().background = MatchUi::Background;
    scene.Add("Chargement").Add<LoadingManager>();
    LogoFadeManager::Show();
}

void BuildStart(Scene& scene) {
    scene.Add("Camera").Add<Camera>().background = MatchUi::Background;
    Ui::Root("StartScreenUI", 0).AddSibling<StartScreenUI>();
}

void InstallAccounts() {
    GoogleSignIn::UseThisDevice();
    The<AvatarService>().PictureLeft.Add(&RemotePictures::Forget);
}

}  // namespace Vorlane
