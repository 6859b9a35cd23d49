#pragma once
#include "app/Options.h"

namespace Vorlane {

/// What scripts can do to the player's account, the server and the network, and the end of a game as a phone kills it.
void AddGameCommands(const Options& options);

}  // namespace Vorlane
