/*
 * Writes amounts with an icon for the currency, and finds amounts in finished texts to do the same
 * there. Format cuts a text into tags and the stretches between them, and ReplaceUnits runs two
 * patterns over each stretch: number before unit, then unit, colon and number. Install hooks
 * Format into the labels' preprocessing.
 */
#include "ui/CurrencyText.h"

#include <algorithm>
#include <regex>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/ui/Label.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

// The regex works on bytes, so it can't ignore the case of accented letters: both cases are listed.
const std::string Units =
    "(pi(?:e|è|È)ces?|coins?|billets?|billetes?|bills?|tickets?|m(?:ü|Ü)nzen?|scheine?|moedas?|monedas?|bilhetes?|"
    "boletos?)";
// The no-break spaces are several bytes long in UTF-8, so they are alternatives here; a bracket
// would match their bytes one by one.
const std::string Space = "(?:\\s|\xC2\xA0|\xE2\x80\xAF)";
// Starts and ends with a digit, so "1 200" is one number and a comma or full stop after it stays
// outside. The inner groups don't capture: Replace relies on Number and Units having one captured
// group each.
const std::string Number = "((?:\\+|-|−)?\\d(?:(?:[\\d .,]|\xC2\xA0|\xE2\x80\xAF)*\\d)?)";

std::string Picture(const char* name) {
    return "<sprite name=\"" + std::string(name) + "\">";
}

std::string PictureFor(const std::string& unit) {
    // The patterns ignore case, so the unit may come in capitals and is lowered before its start
    // is compared.
    const std::string word = ToLower(unit);
    const bool ticket = std::ranges::any_of(std::array{"bill", "ticket", "bilhe", "bole", "schein"},
                                            [&](const char* start) { return word.starts_with(start); });
    return Picture(ticket ? "ticket" : "coin");
}

/// `amount` and `unit` are groups of `pattern`.
std::string Replace(const std::string& text, const std::regex& pattern, size_t amount, size_t unit) {
    std::string out;
    auto from = text.begin();
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match) {
        // Copies the text between the previous match and this one; the part after the last match
        // is added at the end.
        out.append(from, text.begin() + match->position());
        out += (*match)[amount].str() + " " + PictureFor((*match)[unit].str());
        from = text.begin() + match->position() + match->length();
    }
    return out.append(from, text.end());
}

std::string ReplaceUnits(const std::string& text) {
    // Static, so that the costly building of the patterns happens once and not for each text.
    static const auto flags = std::regex::icase | std::regex::optimize;
    static const std::regex after(Number + Space + "+" + Units + "\\b", flags);
    static const std::regex before("\\b" + Units + Space + "*(?::|：)" + Space + "*" + Number, flags);
    // "Billets : 3" becomes "3" and the ticket icon, the number moving to the front. The second
    // pass can't match an icon from the first, since a quotation mark and not a colon follows the
    // name in the tag.
    return Replace(Replace(text, after, 1, 2), before, 2, 1);
}

}  // namespace

std::string CurrencyText::Write(Currency currency, int64_t amount) {
    const char* name = currency == Currency::Billets ? "ticket" : currency == Currency::Jetons ? "token" : "coin";
    return GameUi::GroupDigits(amount) + " " + Picture(name);
}

std::string CurrencyText::Sign(Currency currency, int64_t amount) {
    // Zero and negative amounts take the singular too.
    if (currency == Currency::Jetons)
        return amount < 2 ? Texts::Get("Currency_Jeton", "jeton") : Texts::Get("Currency_Jetons", "jetons");
    return Picture(currency == Currency::Billets ? "ticket" : "coin");
}

/// Copies tags unchanged.
std::string CurrencyText::Format(const std::string& text) {
    // Both patterns need a digit, so other texts skip the search.
    if (std::ranges::none_of(text, [](char c) { return c >= '0' && c <= '9'; })) return text;
    std::string out;
    size_t at = 0;
    while (at < text.size()) {
        const size_t open = text.find('<', at), close = open == text.npos ? text.npos : text.find('>', open);
        // Reached when no complete tag is left; a "<" that is never closed counts as plain text.
        if (close == text.npos) return out + ReplaceUnits(text.substr(at));
        // Each stretch between tags is matched alone, so a number and its unit must not have a tag
        // between them to be replaced.
        out += ReplaceUnits(text.substr(at, open - at)) + text.substr(open, close + 1 - open);
        at = close + 1;
    }
    return out;
}

void CurrencyText::Install() {
    Label::PreprocessAll() = &CurrencyText::Format;
}

}  // namespace Vorlane
