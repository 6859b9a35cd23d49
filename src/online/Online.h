#pragma once

namespace Vorlane {

/// The stage on which opponents are found, "search", and what online matches have to tell at home: "match-cancelled",
/// "update".
void InstallOnlinePlay();

}  // namespace Vorlane
