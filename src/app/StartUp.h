#pragma once

namespace Vorlane {

/// What must be there before the first scene, in its order. Rooms never register themselves: they are called from here.
void StartUp();

}  // namespace Vorlane
