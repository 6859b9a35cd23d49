#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// The server sends reward and tournament texts in French; these translate them. Unknown texts stay unchanged.
struct GameContentText {
    /// Titles, reasons and descriptions. Older servers don't send the key.
    static std::string Translate(std::string_view source, std::string_view key = {});
    /// Names of the computer's teams. Other teams keep the name that was sent.
    static std::string Team(int id, std::string_view name);
    /// "150 pièces", "Carte XP · 400", "1 jeton de tirage".
    static std::string Prize(std::string_view source);
};

}  // namespace Vorlane
