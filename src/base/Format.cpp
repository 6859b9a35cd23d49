/*
 * Fills numbered placeholders in texts and writes numbers by short patterns. A placeholder goes
 * from TryFormat through Fill and WriteArgument to WriteNumber, which turns its pattern into digit
 * counts, splits the number with Read and lets Write round, trim and pad the digits. What can't be
 * understood comes back as an empty optional, for which Format and FormatNumber put in a fallback
 * text. The decimal sign is one shared setting.
 */
#include "base/Format.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <cmath>

namespace Vorlane {
namespace {

// Atomic, so the sign can change while another thread formats. TryFormat reads it again for each
// number.
std::atomic<bool> decimalComma = false;

// Patterns come from translation files: a typo there must not pad a text with a million zeros.
constexpr size_t MostDigits = 32;

/// A number as decimal digits. Rounding these instead of the binary value turns 2.675 into 2.68.
struct Decimal {
    bool negative = false;
    std::string whole, fraction;
};

/// How many digits a pattern shows on either side of the decimal sign.
struct Digits {
    size_t leastWhole = 1, leastFraction = 0, mostFraction = 0;
};

// Takes the shortest digits that give back the same value of this type and cuts them at the point:
// -2.675 becomes negative, "2" and "675". A whole number gets an empty fraction. The value must be
// finite.
template <class Number>
Decimal Read(Number value) {
    char text[512];  // the longest double takes some 350
    char* end = text;
    if constexpr (std::is_floating_point_v<Number>) {
        end = std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr;
    } else {
        end = std::to_chars(text, std::end(text), value).ptr;
    }
    const bool negative = text[0] == '-';
    const char* begin = text + negative;
    const char* point = std::find(begin, static_cast<const char*>(end), '.');
    return {negative, {begin, point}, {point == end ? point : point + 1, static_cast<const char*>(end)}};
}

// Looks only at the first digit to be cut off, then adds one by hand. 2.675 to two decimals:
// "0267" becomes "0268", split into "02" and "68"; Write removes the leading zero.
void Round(Decimal& number, size_t decimals) {
    if (number.fraction.size() <= decimals) return;
    const bool up = number.fraction[decimals] >= '5';
    number.fraction.resize(decimals);
    if (!up) return;
    // The extra 0 stops the loop and takes the last carry: 9.96 to one decimal is "099", then
    // "100", so "10" and "0".
    std::string digits = "0" + number.whole + number.fraction;
    size_t last = digits.size() - 1;
    while (digits[last] == '9') digits[last--] = '0';
    ++digits[last];
    number.whole = digits.substr(0, digits.size() - decimals);
    number.fraction = digits.substr(digits.size() - decimals);
}

std::string Write(Decimal number, const Digits& digits, bool comma) {
    Round(number, digits.mostFraction);
    // If there are only zeros, npos erases the whole string here, and npos + 1 is 0 in the next
    // line, so both parts end up empty.
    number.whole.erase(0, number.whole.find_first_not_of('0'));
    number.fraction.erase(number.fraction.find_last_not_of('0') + 1);
    const bool zero = number.whole.empty() && number.fraction.empty();

    // -0.04 by "0.0" has no digits left here and is written as "0.0", without a minus.
    std::string out = number.negative && !zero ? "-" : "";
    if (number.whole.size() < digits.leastWhole) out.append(digits.leastWhole - number.whole.size(), '0');
    out += number.whole;
    if (number.fraction.size() < digits.leastFraction) number.fraction.resize(digits.leastFraction, '0');
    if (!number.fraction.empty()) out += (comma ? ',' : '.') + number.fraction;
    return out;
}

/// "F2" and "D4": a letter and a count.
std::optional<Digits> LetterPattern(std::string_view pattern, bool integer) {
    const bool fixed = pattern[0] == 'F' || pattern[0] == 'f';
    const bool padded = pattern[0] == 'D' || pattern[0] == 'd';
    if (!fixed && !(padded && integer)) return {};
    size_t count = fixed ? 2 : 1;
    const char* end = pattern.data() + pattern.size();
    if (pattern.size() > 1) {
        const auto [stop, error] = std::from_chars(pattern.data() + 1, end, count);
        // The count must fill the rest of the pattern: "F2x" is rejected, and so is "F33".
        if (error != std::errc() || stop != end || count > MostDigits) return {};
    }
    return fixed ? Digits{1, count, count} : Digits{std::max<size_t>(count, 1), 0, 0};
}

/// "00", "0.0", "0.##": a 0 always shows a digit, a # only when it is needed.
std::optional<Digits> PicturePattern(std::string_view pattern) {
    if (pattern.size() > MostDigits || pattern.find_first_not_of("0#.") != std::string_view::npos) return {};
    const size_t point = std::min(pattern.find('.'), pattern.size());
    const std::string_view whole = pattern.substr(0, point);
    const std::string_view fraction = pattern.substr(std::min(point + 1, pattern.size()));
    if (fraction.find('.') != std::string_view::npos) return {};
    // Each place from the first 0 on counts, even a later #. "#00" asks for two digits, "#.#" for
    // none, so 0.5 becomes ".5".
    const size_t firstZero = std::min(whole.find('0'), whole.size());
    // Without a 0, npos + 1 is 0: "0.##" shows from zero to two decimals.
    return Digits{whole.size() - firstZero, fraction.find_last_of('0') + 1, fraction.size()};
}

template <class Number>
std::optional<std::string> WriteNumber(Number value, std::string_view pattern, bool comma) {
    constexpr bool integer = std::is_integral_v<Number>;
    // Without a pattern, npos decimals are allowed, so Round cuts nothing.
    std::optional<Digits> digits = Digits{1, 0, std::string::npos};
    if (!pattern.empty()) {
        const bool picture = pattern.find_first_of("0#.") == 0;
        digits = picture ? PicturePattern(pattern) : LetterPattern(pattern, integer);
    }
    if (!digits) return {};
    if constexpr (!integer) {
        // Checked after the pattern, so a broken one fails for NaN too, but before Read, which
        // needs real digits.
        if (std::isnan(value)) return "NaN";
        if (std::isinf(value)) return value > 0 ? "∞" : "-∞";
    }
    return Write(Read(value), *digits, comma);
}

std::optional<std::string> WriteArgument(const FormatArg& arg, std::string_view pattern) {
    return std::visit(
        [&](const auto& value) -> std::optional<std::string> {
            if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::string>)
                return value;
            else
                return WriteNumber(value, pattern, DecimalComma());
        },
        arg.value);
}

/// The inside of one pair of braces: "0" or "0:00".
std::optional<std::string> Fill(std::string_view field, std::initializer_list<FormatArg> args) {
    const size_t colon = std::min(field.find(':'), field.size());
    size_t index = 0;
    const auto [stop, error] = std::from_chars(field.data(), field.data() + colon, index);
    // The index must reach up to the colon: "{}", "{ 0}" and "{0x}" fail.
    if (error != std::errc() || stop != field.data() + colon || index >= args.size()) return {};
    // Without a colon, colon + 1 would lie beyond the end, where substr throws.
    return WriteArgument(args.begin()[index], field.substr(std::min(colon + 1, field.size())));
}

}  // namespace

void SetDecimalComma(bool comma) {
    decimalComma = comma;
}
bool DecimalComma() {
    return decimalComma;
}

std::optional<std::string> TryFormat(std::string_view pattern, std::initializer_list<FormatArg> args) {
    if (args.size() == 0) return std::string(pattern);
    std::string out;
    for (size_t at = 0; at < pattern.size(); ++at) {
        const char c = pattern[at];
        if (c != '{' && c != '}') {
            out += c;
        } else if (at + 1 < pattern.size() && pattern[at + 1] == c) {
            out += c;
            ++at;
        } else {
            const size_t end = pattern.find('}', at);
            if (c == '}' || end == std::string_view::npos) return {};
            const auto filled = Fill(pattern.substr(at + 1, end - at - 1), args);
            if (!filled) return {};
            out += *filled;
            at = end;
        }
    }
    return out;
}

std::string Format(std::string_view pattern, std::initializer_list<FormatArg> args) {
    return TryFormat(pattern, args).value_or(std::string(pattern));
}

std::string FormatNumber(double value, std::string_view pattern, std::optional<bool> comma) {
    const bool sign = comma.value_or(DecimalComma());
    // Most of the game's numbers are single precision: 0.35f must read as 0.35, not as 0.3499999940395355.
    if (std::abs(value) < 0x1p24 && double(float(value)) == value) {
        // From 2^24 = 16777216 on, a float can't hold every whole number, so such values keep the
        // double's digits.
        if (auto text = WriteNumber(float(value), pattern, sign)) return *text;
    }
    if (auto text = WriteNumber(value, pattern, sign)) return *text;
    // An empty pattern is never rejected, so there is a value to dereference.
    return *WriteNumber(value, "", sign);
}

}  // namespace Vorlane
