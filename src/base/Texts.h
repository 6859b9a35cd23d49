#pragma once
// All texts that players read, in their language. Each call passes the French text, which is used when there is no
// translation:
//
//     Texts::Get("Feedback_Pass", "PASSE {0} · TIR PLUS PRÉCIS", {passes})
//
// A text that stays on screen must be set again on LanguageChanged.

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
    struct LanguageInfo {
        std::string_view code, english, own;
    };
    /// The supported languages; each has a table file. Saves store the position in this list, counted from 1, so add
    /// new ones at the end.
    static constexpr LanguageInfo Languages[] = {{"FR", "French", "Français"},
                                                 {"EN", "English", "English"},
                                                 {"ES", "Spanish", "Español"},
                                                 {"DE", "German", "Deutsch"}};

    /// Without arguments, braces stay as they are. If the translation doesn't fit the arguments, the fallback is used.
    /// With an empty fallback, the French table is used.
    static std::string Get(std::string_view key, std::string_view fallback, std::initializer_list<FormatArg> args = {});

    /// Picks the word's singular or plural by the number before it: "1 jour(s)" becomes "1 jour", "4 jour(s)" becomes
    /// "4 jours".
    static std::string ChoosePlural(std::string text);
    /// The same for a word whose number stands elsewhere: "pt(s)".
    static std::string ChoosePlural(const std::string& word, int count);

    /// The code of one of `Languages`.
    static const std::string& Language();
    /// Switches the language and raises LanguageChanged. An unknown code means French. The table is read on first use.
    static void SetLanguage(std::string_view code);
    static Event<>& LanguageChanged();

    /// Returns the content of "Localization_FR.json" and the like. The app sets it before the first text is needed.
    static inline std::function<std::optional<std::string>(const std::string& code)> ReadTable;
};

}  // namespace Vorlane
