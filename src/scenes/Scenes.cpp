/*
 * Ties each scene name to the function that fills a scene.
 */
#include "scenes/Scenes.h"

#include "boot/BootRoom.h"
#include "guide/GuideRoom.h"
#include "home/HomeRoom.h"
#include "scenes/Gallery.h"

namespace Vorlane {

void RegisterScenes() {
    // This name needs two builders, hence the lambda; the guide is added after BuildNavigation has
    // filled the scene.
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
