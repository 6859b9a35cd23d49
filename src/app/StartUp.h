#pragma once

namespace Vorlane {

/// Sets up everything that the first scene needs, in order. Rooms never register themselves: they are called from here.
void StartUp();

}  // namespace Vorlane
