#pragma once

namespace Vorlane {

/// The windows about the player and others: "settings", "profile", "account", "delete-account", "legal",
/// "data_choices".
void RegisterSocialWindows();

}  // namespace Vorlane
