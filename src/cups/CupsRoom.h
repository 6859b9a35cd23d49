#pragma once

namespace Vorlane {

/// Registers "tournaments", and the windows of one cup, which are opened with its id: "cup", "cup_bracket" and
/// "cup_formation".
void RegisterCupWindows();

}  // namespace Vorlane
