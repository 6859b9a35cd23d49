#pragma once
// Everything that players read, in the language that they chose. Each call brings its French text, which stands when
// the language has no other:
//
//     Texts::Get("Feedback_Pass", "PASSE {0} · TIR PLUS PRÉCIS", {passes})
//
// Whoever shows a text for longer than a moment writes it again at LanguageChanged.

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "base/Event.h"
#include "base/Format.h"

namespace Vorlane {

class Texts {
public:
    struct Spoken {
        std::string_view code, english, own;
    };
    /// All that the game speaks; each has its table. A save keeps a choice as its place here, counted from 1: new ones
    /// go to the end.
    static constexpr Spoken Languages[] = {{"FR", "French", "Français"},
                                           {"EN", "English", "English"},
                                           {"ES", "Spanish", "Español"},
                                           {"DE", "German", "Deutsch"}};

    /// Without arguments, braces stay as they are. A translation that can't take the arguments gives way to the
    /// fallback. An empty fallback leaves that to the French table.
    static std::string Get(std::string_view key, std::string_view fallback, std::initializer_list<FormatArg> args = {});

    /// Where a text offers both forms of a word, the one that goes with the number before it: "1 jour(s)" reads
    /// "1 jour", "4 jour(s)" reads "4 jours".
    static std::string Agreed(std::string text);

    /// The code of one of `Languages`.
    static const std::string& Language();
    /// Reads that language's table and tells everybody. Another code, or a table that can't be read, leaves French.
    static void SetLanguage(std::string_view code);
    static Event<>& LanguageChanged();

    /// Where the tables come from: the text of "Localization_FR.json". Set by the app before the first text is asked
    /// for.
    static inline std::function<std::optional<std::string>(const std::string& code)> ReadTable;
};

}  // namespace Vorlane
