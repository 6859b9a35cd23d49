#pragma once

namespace Vorlane {

/// Registers the windows of all rooms around the match. Add a new room here: the tests of all windows then cover it,
/// too.
void RegisterRooms();

}  // namespace Vorlane
