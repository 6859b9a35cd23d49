#pragma once

namespace Vorlane {

/// Registers the windows for free rewards: "rewards", "daily", "wheel" and "wheel_odds". Also starts updating the
/// home's badges for them.
void RegisterRewardWindows();

}  // namespace Vorlane
