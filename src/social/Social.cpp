/*
 * Binds six window names to their classes, so that other code can open a window by its name alone,
 * as the settings do with "account" and "data_choices".
 */
#include "social/Social.h"

#include "social/AccountWindow.h"
#include "social/DataChoicesWindow.h"
#include "social/DeletionWindow.h"
#include "social/LegalWindow.h"
#include "social/ProfileWindow.h"
#include "social/SettingsWindow.h"

namespace Vorlane {

void RegisterSocialWindows() {
    Windows::Register<SettingsWindow>("settings");
    Windows::Register<ProfileWindow>("profile");
    Windows::Register<AccountWindow>("account");
    Windows::Register<DeletionWindow>("delete-account");
    Windows::Register<LegalWindow>("legal");
    Windows::Register<DataChoicesWindow>("data_choices");
}

}  // namespace Vorlane
