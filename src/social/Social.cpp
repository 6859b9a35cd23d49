#include "social/Social.h"

#include "social/LegalWindow.h"
#include "social/SettingsWindow.h"

namespace Vorlane {

void RegisterSocialWindows() {
    Windows::Register<SettingsWindow>("settings");
    Windows::Register<LegalWindow>("legal");
}

}  // namespace Vorlane
