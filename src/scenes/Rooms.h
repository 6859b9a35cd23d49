#pragma once

namespace Vorlane {

/// Makes the windows of every room around the match known by their names. A new room is added here: the game then has
/// it, and the tests of all windows too.
void RegisterRooms();

}  // namespace Vorlane
