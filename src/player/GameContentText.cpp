/*
 * Recognizes the server's French texts and rebuilds them in the player's language. Whole sentences
 * are looked up in a table; titles and prizes that contain a number are taken apart, and the
 * number goes into a translated pattern. A text that fits no form is returned as it came.
 */
#include "player/GameContentText.h"

#include <optional>

#include "base/Texts.h"
#include "protocol/SentTexts.h"

namespace Vorlane {
namespace {

std::optional<std::string> Translated(std::string_view source, std::string_view keyPrefix = "") {
    for (const SentText& text : SentTexts)
        if (source == text.french && std::string_view(text.key).starts_with(keyPrefix))
            return Texts::Get(text.key, source);
    return {};
}

/// "Progression · Jour 3 sur 7"
std::optional<std::string> DailyTitle(std::string_view source) {
    // In "Progression · Jour 3 sur 7", the text before the middle is looked up as a cycle name,
    // and "3" is what remains between the middle and the end.
    constexpr std::string_view middle = " · Jour ", end = " sur 7";
    const size_t cut = source.find(middle);
    if (cut == source.npos || !source.ends_with(end)) return {};
    const auto cycle = Translated(source.substr(0, cut), "Content_Cycle");
    const std::string_view day = source.substr(cut + middle.size(), source.size() - end.size() - cut - middle.size());
    // The length is tested first because the comparison is alphabetical: "10" would also lie
    // between "1" and "7".
    if (!cycle || day.size() != 1 || day < "1" || day > "7") return {};
    return Texts::Get("Content_DailyTitle", "{0} · Jour {1} sur 7", {*cycle, day});
}

/// The number before one of `words`, unchanged. It may have spaces between its thousands.
std::optional<std::string_view> NumberBefore(std::string_view source, std::initializer_list<std::string_view> words) {
    for (std::string_view word : words) {
        if (!source.ends_with(word)) continue;
        const std::string_view number = source.substr(0, source.size() - word.size());
        // "1 500 pièces" gives "1 500". An empty word fits any ending, so the whole source must
        // then be a number.
        if (!number.empty() && number[0] != ' ' && number.find_first_not_of("0123456789 ") == number.npos)
            return number;
    }
    return {};
}

}  // namespace

std::string GameContentText::Translate(std::string_view source, std::string_view key) {
    if (!key.empty()) return Texts::Get(key, source);
    if (auto text = Translated(source)) return *text;
    return DailyTitle(source).value_or(std::string(source));
}

std::string GameContentText::Team(int id, std::string_view name) {
    // The id -1002 gives -1001 + 1002 = 1, the number at the end of the key.
    return Texts::Get("Cup_Team_" + FormatNumber(-1001 - id, "00"), name);
}

std::string GameContentText::Prize(std::string_view source) {
    if (auto coins = NumberBefore(source, {" pièces", " pièce"}))
        return Texts::Get("Content_Coins", "{0} pièces", {*coins});
    if (auto bills = NumberBefore(source, {" billets", " billet"}))
        return Texts::Get("Content_Bills", "{0} billets", {*bills});
    if (auto tokens = NumberBefore(source, {" jetons de tirage", " jeton de tirage"}))
        return Texts::Get("Content_Tokens", "{0} jeton(s) de tirage", {*tokens});
    // The prefixes are the spellings accepted for one prize: "Carte XP: 400" and "Carte XP · 400"
    // both give "400".
    for (std::string_view card : {"Carte XP · ", "Carte XP: ", "Carte XP : "})
        if (source.starts_with(card) && NumberBefore(source.substr(card.size()), {""}))
            return Texts::Get("Wheel_Xp", "Carte XP · {0}", {source.substr(card.size())});
    return std::string(source);
}

}  // namespace Vorlane
