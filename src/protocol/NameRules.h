#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

// Rules against misleading names. The phone checks them first, to tell the player the reason, and the server again.

/// Whether players could take this name for one of the game's own people: "Support.Vorlane", "Adm1n".
bool PosesAsStaff(const std::string& name);
/// Strangers could call a child whose name is "Tel.06-12-34-56-78".
bool HasPhoneNumber(std::string_view name);

/// New accounts have this name and eight digits.
inline constexpr std::string_view GeneratedName = "joueur";

}  // namespace Vorlane
