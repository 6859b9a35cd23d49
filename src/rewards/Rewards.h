#pragma once

namespace Vorlane {

/// What players get for nothing: "rewards", "daily", "wheel" and "wheel_odds". From here on the home hears of what
/// waits there.
void RegisterRewardWindows();

}  // namespace Vorlane
