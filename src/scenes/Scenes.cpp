#include "scenes/Scenes.h"

#include "scenes/Gallery.h"

namespace Vorlane {

void RegisterScenes() {
    Scenes::Register("MatchSandbox", BuildMatchSandbox);
    Scenes::Register("Gallery", BuildGallery);
}

}  // namespace Vorlane
