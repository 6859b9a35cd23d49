#pragma once
// Text is UTF-8 everywhere; these helpers give the Unicode answers that the standard library does not.

#include <charconv>
#include <string>
#include <string_view>
#include <vector>

namespace Vorlane {

std::u16string Utf16(std::string_view text);
std::u32string CodePoints(std::string_view text);  // invalid bytes become U+FFFD
std::string Utf8(std::u32string_view codePoints);
std::string Utf8(char32_t codePoint);

std::string Trim(std::string_view text);     // Unicode white space at both ends
std::string ToUpper(std::string_view text);  // without regard to language
std::string ToLower(std::string_view text);
std::string Decompose(std::string_view text);  // canonical decomposition (NFD)
bool IsLetter(char32_t c);
bool IsDigit(char32_t c);
bool IsNonSpacingMark(char32_t c);
bool IsWhiteSpace(char32_t c);

bool EqualsIgnoreCase(std::string_view a, std::string_view b);
bool ContainsIgnoreCase(std::string_view text, std::string_view part);
/// Reads the whole text as an integer. False when it is none, or too large for the type.
template <class T>
bool ReadNumber(std::string_view text, T& value, int base = 10) {
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value, base);
    return error == std::errc() && stop == end;
}
int ReadNumber(std::string_view text);  // 0 when it is no whole number
std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string_view text, std::string_view what, std::string_view by);

}  // namespace Vorlane
