#pragma once

namespace Vorlane {

/// Registers "settings", "profile", "account", "new-password", "switch-account", "delete-account", "legal",
/// "data_choices", "friends", "challenge" and "notifications", and starts SocialNews.
void RegisterSocialWindows();

}  // namespace Vorlane
