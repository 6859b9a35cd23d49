#pragma once

namespace Vorlane {

/// What scripts can do on the pitch.
void AddMatchCommands();

}  // namespace Vorlane
