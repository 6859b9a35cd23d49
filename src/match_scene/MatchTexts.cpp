/*
 * Looks up a text through the Translator and fills in its arguments, with the caller's own text as
 * the way out at both steps.
 */
#include "match_scene/MatchTexts.h"

#include <exception>

namespace Vorlane::Match::Runtime {

static std::string Translate(std::string_view key, std::string_view fallback) {
    if (MatchTexts::Translator) {
        // An exception counts like an empty text, so a failing lookup still leaves something to
        // show.
        try {
            std::string text = MatchTexts::Translator(key, fallback);
            if (!text.empty()) return text;
        } catch (const std::exception&) {
        }
    }
    return std::string(fallback);
}

std::string MatchTexts::Get(std::string_view key, std::string_view fallback, std::initializer_list<FormatArg> args) {
    std::string text = Translate(key, fallback);
    if (args.size() == 0) return text;
    if (auto filled = TryFormat(text, args)) return *filled;
    return Format(fallback, args);
}

}  // namespace Vorlane::Match::Runtime
