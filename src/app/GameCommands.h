#pragma once
#include "app/Options.h"

namespace Vorlane {

/// Script commands for the player's account, the server and the network, and for killing the game as a phone does.
void AddGameCommands(const Options& options);

}  // namespace Vorlane
