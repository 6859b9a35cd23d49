#include "boot/Boot.h"

#include "boot/LoadingManager.h"
#include "boot/LogoFadeManager.h"
#include "boot/StartScreenUI.h"
#include "engine/Renderers.h"
#include "engine/World.h"
#include "ui/MatchUi.h"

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

}  // namespace Vorlane
