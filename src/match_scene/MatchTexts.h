#pragma once
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

#include "base/Format.h"

namespace Vorlane::Match::Runtime {

/// What a match says, in the player's language: every call brings its French text, which stands when no other is found.
///
///     MatchTexts::Get("Feedback_Pass", "PASSE {0} · TIR PLUS PRÉCIS", {passes})
class MatchTexts {
public:
    /// May throw, or give an empty text for what it doesn't know.
    static inline std::function<std::string(std::string_view key, std::string_view fallback)> Translator;

    /// Without arguments, braces stay as they are. A translation that can't take the arguments gives way to the
    /// fallback.
    static std::string Get(std::string_view key, std::string_view fallback, std::initializer_list<FormatArg> args = {});
};

}  // namespace Vorlane::Match::Runtime
