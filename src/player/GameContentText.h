#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// The server writes its rewards and tournaments in French; these say the same in the player's language. What they
/// don't know stays as it is.
struct GameContentText {
    /// Titles, reasons, descriptions, and the computer's teams.
    static std::string Known(std::string_view source);
    /// "150 pièces", "Carte XP · 400", "1 jeton de tirage".
    static std::string Prize(std::string_view source);
};

}  // namespace Vorlane
