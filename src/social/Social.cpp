#include "social/Social.h"

#include "social/LegalWindow.h"
#include "social/ProfileWindow.h"
#include "social/SettingsWindow.h"

namespace Vorlane {

void RegisterSocialWindows() {
    Windows::Register<SettingsWindow>("settings");
    Windows::Register<ProfileWindow>("profile");
    Windows::Register<LegalWindow>("legal");
}

}  // namespace Vorlane
