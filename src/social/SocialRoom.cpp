/*
 * Binds the names of all social windows to their classes and then starts the news. The windows
 * come first, because SocialNews opens "challenge" by name.
 */
#include "social/SocialRoom.h"

#include "social/AccountWindow.h"
#include "social/ChallengeWindow.h"
#include "social/DataChoicesWindow.h"
#include "social/DeletionWindow.h"
#include "social/FriendsWindow.h"
#include "social/LegalWindow.h"
#include "social/NewPasswordWindow.h"
#include "social/NotificationsWindow.h"
#include "social/ProfileWindow.h"
#include "social/SettingsWindow.h"
#include "social/SocialNews.h"
#include "social/SwitchAccountWindow.h"

namespace Vorlane {

void RegisterSocialWindows() {
    Windows::Register<SettingsWindow>("settings");
    Windows::Register<ProfileWindow>("profile");
    Windows::Register<AccountWindow>("account");
    Windows::Register<NewPasswordWindow>("new-password");
    Windows::Register<SwitchAccountWindow>("switch-account");
    Windows::Register<DeletionWindow>("delete-account");
    Windows::Register<LegalWindow>("legal");
    Windows::Register<DataChoicesWindow>("data_choices");
    Windows::Register<FriendsWindow>("friends");
    Windows::Register<ChallengeWindow>("challenge");
    Windows::Register<NotificationsWindow>("notifications");
    // Asking for the instance is enough: its constructor subscribes to the notices, the account
    // and the match, and everything else follows from those events.
    The<SocialNews>();
}

}  // namespace Vorlane
