/*
 * Converts bytes to and from base64url through a small bit buffer, and reads a token's claims from
 * the JSON encoded before its first dot.
 */
#include "protocol/SessionToken.h"

namespace Vorlane {
namespace {

constexpr std::string_view Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

}  // namespace

std::string ToBase64Url(std::string_view bytes) {
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (unsigned char byte : bytes) {
        bits = (bits << 8 | byte) & 0xFFFFFF;
        for (count += 8; count >= 6; count -= 6) text += Digits[(bits >> (count - 6)) & 63];
    }
    // Zero bits fill the last digit: "A" leaves 01 after "Q", which becomes 010000, so the text is
    // "QQ".
    if (count) text += Digits[(bits << (6 - count)) & 63];
    return text;
}

std::optional<std::string> FromBase64Url(std::string_view text) {
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        const size_t digit = Digits.find(c);
        // Padding with "=" fails here too.
        if (digit == std::string_view::npos) return {};
        bits = (bits << 6 | uint32_t(digit)) & 0xFFFFFF;
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes += char(bits >> count & 255);
    }
    // Fewer than 8 bits may remain; they make no byte and are dropped.
    return bytes;
}

std::optional<TokenClaims> ReadToken(std::string_view token) {
    const size_t dot = token.find('.');
    if (dot == std::string_view::npos) return {};
    const auto text = FromBase64Url(token.substr(0, dot));
    return text ? FromJson<TokenClaims>(*text) : std::nullopt;
}

}  // namespace Vorlane
