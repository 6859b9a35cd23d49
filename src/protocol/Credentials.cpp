#include "protocol/Credentials.h"

#include <algorithm>

#include "base/Text.h"

namespace Vorlane {
namespace {

/// Whether the text is made of non-empty parts joined by dots, with only characters that `fits` accepts.
bool IsDotted(std::string_view text, bool (*fits)(char32_t)) {
    for (const std::string& part : Split(text, '.'))
        if (part.empty() || !std::ranges::all_of(CodePoints(part), fits)) return false;
    return true;
}

bool FitsName(char32_t c) {
    return IsLetter(c) || IsDigit(c) || std::u32string_view(U"_+-'&=~").find(c) != std::u32string_view::npos;
}

/// ASCII letters only: mail programs turn several others into the same one.
bool FitsHost(char32_t c) {
    return c < 0x80 && (IsLetter(c) || IsDigit(c) || c == '-');
}

}  // namespace

std::string FoldEmail(std::string_view email) {
    return ToLower(Trim(email));
}

bool IsEmail(std::string_view address) {
    const size_t at = address.find('@');
    if (at == address.npos || address.size() > 254 || address.starts_with('-')) return false;
    const std::string_view host = address.substr(at + 1);
    return IsDotted(address.substr(0, at), FitsName) && IsDotted(host, FitsHost) && host.find('.') != host.npos;
}

bool IsPassword(std::string_view password) {
    return int(Utf16(password).size()) >= PasswordMinLength && password.size() <= 1024;
}

bool HasNameLettersOnly(std::string_view name) {
    constexpr std::u16string_view signs = u"-._", blankLetters = u"\u115F\u1160\u3164\uFFA0";  // Hangul fillers
    return std::ranges::all_of(Utf16(name), [&](char16_t c) {
        return signs.find(c) != signs.npos ||
               ((IsLetter(c) || IsDigit(c)) && blankLetters.find(c) == blankLetters.npos);
    });
}

}  // namespace Vorlane
