#pragma once

namespace Vorlane {

/// The windows about the player and others: "settings", "profile", "account", "legal".
void RegisterSocialWindows();

}  // namespace Vorlane
