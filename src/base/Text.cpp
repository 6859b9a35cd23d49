/*
 * Converts, examines and compares UTF-8 text by code point, with the Unicode tables of utf8proc.
 * Conversions take text apart with TakeCodePoint and put it together with Utf8, so an invalid byte
 * becomes U+FFFD instead of an error. Comparisons that ignore case build on ToUpper. Split, Join
 * and Replace work on plain bytes and leave invalid ones as they are.
 */
#include "base/Text.h"

#include <utf8proc.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace Vorlane {
namespace {

constexpr char32_t Replacement = 0xFFFD;

/// Removes the next code point from the front of `rest`; an invalid byte counts as one.
char32_t TakeCodePoint(std::string_view& rest) {
    utf8proc_int32_t codePoint = -1;
    auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(rest.data());
    const auto length = utf8proc_iterate(bytes, utf8proc_ssize_t(rest.size()), &codePoint);
    // `rest` must not be empty. At least one byte is removed even after an error, or EachCodePoint
    // would never end.
    rest.remove_prefix(length > 0 ? size_t(length) : 1);
    return length > 0 ? char32_t(codePoint) : Replacement;
}

template <class Visit>
void EachCodePoint(std::string_view text, Visit visit) {
    while (!text.empty()) visit(TakeCodePoint(text));
}

template <class Change>
std::string Changed(std::string_view text, Change change) {
    std::string out;
    // Only a first guess, as a changed letter may take more or fewer bytes.
    out.reserve(text.size());
    EachCodePoint(text, [&](char32_t c) { out += Utf8(change(c)); });
    return out;
}

char32_t Upper(char32_t c) {
    if (c == U'ß') return c;  // its capital form is unusual in captions, and few fonts have it
    return char32_t(utf8proc_toupper(utf8proc_int32_t(c)));
}

utf8proc_category_t Category(char32_t c) {
    return utf8proc_category(utf8proc_int32_t(c));
}

}  // namespace

std::u16string Utf16(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    EachCodePoint(text, [&](char32_t c) {
        if (c < 0x10000) {
            out += char16_t(c);
        } else {
            // Code points from 0x10000 need two units, with ten bits in each: U+1F600 leaves
            // 0xF600, which becomes 0xD83D and 0xDE00.
            out += char16_t(0xD800 + ((c - 0x10000) >> 10));
            out += char16_t(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    });
    return out;
}

std::u32string CodePoints(std::string_view text) {
    std::u32string out;
    out.reserve(text.size());
    EachCodePoint(text, [&](char32_t c) { out += c; });
    return out;
}

std::string Utf8(std::u32string_view codePoints) {
    std::string out;
    out.reserve(codePoints.size());
    for (char32_t c : codePoints) out += Utf8(c);
    return out;
}

std::string Utf8(char32_t codePoint) {
    // Surrogates and values above 0x10FFFF have no valid UTF-8 form.
    const bool valid = codePoint <= 0x10FFFF && (codePoint < 0xD800 || codePoint > 0xDFFF);
    utf8proc_uint8_t bytes[4];
    const auto length = utf8proc_encode_char(utf8proc_int32_t(valid ? codePoint : Replacement), bytes);
    return {reinterpret_cast<char*>(bytes), size_t(length)};
}

std::string Trim(std::string_view text) {
    // Starts with an empty range the wrong way round, which remains if there is nothing but white
    // space. For " a b " the range becomes 1 to 2 and then 1 to 4, so inner spaces are kept.
    size_t begin = text.size(), end = 0;
    for (std::string_view rest = text; !rest.empty();) {
        const size_t at = text.size() - rest.size();
        if (IsWhiteSpace(TakeCodePoint(rest))) continue;
        begin = std::min(begin, at);
        end = text.size() - rest.size();
    }
    return begin < end ? std::string(text.substr(begin, end - begin)) : std::string();
}

std::string ToUpper(std::string_view text) {
    // Maps one code point to one, so their number stays the same.
    return Changed(text, Upper);
}

std::string ToLower(std::string_view text) {
    return Changed(text, [](char32_t c) { return char32_t(utf8proc_tolower(utf8proc_int32_t(c))); });
}

std::string Decompose(std::string_view text) {
    // utf8proc_map refuses invalid UTF-8, so bad bytes are replaced first. This is also the result
    // if the decomposition fails.
    const std::string valid = Utf8(CodePoints(text));
    utf8proc_uint8_t* result = nullptr;
    const auto length =
        utf8proc_map(reinterpret_cast<const utf8proc_uint8_t*>(valid.data()), utf8proc_ssize_t(valid.size()), &result,
                     utf8proc_option_t(UTF8PROC_STABLE | UTF8PROC_DECOMPOSE));
    // utf8proc_map allocates the result with malloc and leaves it to the caller. On failure it may
    // be null, which free accepts.
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owned(result, &std::free);
    return length >= 0 ? std::string(reinterpret_cast<char*>(result), size_t(length)) : valid;
}

bool IsLetter(char32_t c) {
    const auto category = Category(c);
    // Relies on the letter categories being consecutive in utf8proc: Lu, Ll, Lt, Lm, Lo.
    return category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO;
}
bool IsDigit(char32_t c) {
    // Decimal digits of any script count, not just 0 to 9.
    return Category(c) == UTF8PROC_CATEGORY_ND;
}
bool IsNonSpacingMark(char32_t c) {
    return Category(c) == UTF8PROC_CATEGORY_MN;
}

bool IsWhiteSpace(char32_t c) {
    // Tabs and line breaks are control characters to Unicode, so the categories below don't cover
    // them.
    if ((c >= 0x09 && c <= 0x0D) || c == 0x85) return true;
    const auto category = Category(c);
    return category >= UTF8PROC_CATEGORY_ZS && category <= UTF8PROC_CATEGORY_ZP;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    // Only case is ignored: "é" and "e" differ, and so do "ß" and "ss".
    return ToUpper(a) == ToUpper(b);
}

bool ContainsIgnoreCase(std::string_view text, std::string_view part) {
    // An empty part is contained in every text.
    return ToUpper(text).find(ToUpper(part)) != std::string::npos;
}

int ReadNumber(std::string_view text) {
    int number = 0;
    // 0 may mean a failure or a real zero; the overload with two arguments tells them apart.
    return ReadNumber(text, number) ? number : 0;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (size_t begin = 0;;) {
        const size_t end = text.find(separator, begin);
        // For the last part `end` is npos, and substr cuts the excessive length. Empty parts are
        // kept: "a,,b" gives three, and an empty text gives one.
        parts.emplace_back(text.substr(begin, end - begin));
        if (end == std::string_view::npos) return parts;
        begin = end + 1;
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string out;
    for (size_t i = 0; i < parts.size(); ++i) {
        if (i) out += separator;
        out += parts[i];
    }
    return out;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view by) {
    // An empty `what` would be found at the same place forever.
    if (what.empty()) return std::string(text);
    std::string out;
    for (size_t begin = 0;;) {
        const size_t found = text.find(what, begin);
        out += text.substr(begin, found - begin);
        if (found == std::string_view::npos) return out;
        out += by;
        // Goes on after the match, so inserted text isn't searched: replacing "aa" by "b" in "aaa"
        // gives "ba".
        begin = found + what.size();
    }
}

}  // namespace Vorlane
