#pragma once

namespace Vorlane {

/// Script commands for the pitch.
void AddMatchCommands();

}  // namespace Vorlane
