#include "scenes/Scenes.h"

#include "boot/Boot.h"
#include "guide/Guide.h"
#include "home/Home.h"
#include "scenes/Gallery.h"

namespace Vorlane {

void RegisterScenes() {
    Scenes::Register("Navigation", [](Scene& scene) {
        BuildNavigation(scene);
        AddHomeGuide(scene);
    });
    Scenes::Register("SceneLogo", BuildSceneLogo);
    Scenes::Register("Start", BuildStart);
    Scenes::Register("MatchSandbox", BuildMatchSandbox);
    Scenes::Register("Gallery", BuildGallery);
}

}  // namespace Vorlane
