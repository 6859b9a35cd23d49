#pragma once

namespace Vorlane {

/// "tournaments", and the windows of a cup: "cup", "cup_bracket" and "cup_formation", each for the id of one.
void RegisterCupWindows();

}  // namespace Vorlane
