#pragma once
#include <string>

namespace Vorlane {

/// Whether players could take this name for one of the game's own people: "Support.Vorlane", "Adm1n".
bool PosesAsStaff(const std::string& name);

}  // namespace Vorlane
