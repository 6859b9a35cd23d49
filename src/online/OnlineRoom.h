#pragma once

namespace Vorlane {

/// Registers the windows "search", "match-cancelled" and "update", and opens them when needed.
void InstallOnlinePlay();

}  // namespace Vorlane
