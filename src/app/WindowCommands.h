#pragma once

namespace Vorlane {

/// What scripts can do with the game's windows.
void AddWindowCommands();

}  // namespace Vorlane
