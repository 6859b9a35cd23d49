#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// The server sends reward and tournament texts in French; these translate them. Unknown texts stay unchanged.
struct GameContentText {
    /// Titles, reasons, descriptions, and the computer's teams.
    static std::string Translate(std::string_view source);
    /// "150 pièces", "Carte XP · 400", "1 jeton de tirage".
    static std::string Prize(std::string_view source);
};

}  // namespace Vorlane
