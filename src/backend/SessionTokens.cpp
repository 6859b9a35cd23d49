/*
 * Reads the user and the expiry times out of the two tokens. The part before a token's first dot
 * is Base64url text that holds JSON claims.
 */
#include "backend/SessionTokens.h"

#include "base/Json.h"

namespace Vorlane {
namespace {

struct Claims {
    std::string uid, name;
    int64_t exp = 0;
    VORLANE_RECORD(uid, name, exp)
};

std::optional<std::string> FromBase64Url(std::string_view text) {
    constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    std::string out;
    uint32_t bits = 0;
    int held = 0;
    for (char c : text.substr(0, text.find('='))) {
        const size_t digit = digits.find(c);
        if (digit == digits.npos) return {};
        bits = bits << 6 | uint32_t(digit);
        // Each digit adds 6 bits. After two digits 12 are held: the upper 8 leave as a byte and 4
        // wait for the next digit. The cast drops older bits.
        if ((held += 6) >= 8) out += char(bits >> (held -= 8));
    }
    return out;
}

std::optional<Claims> ReadClaims(std::string_view token) {
    const auto text = FromBase64Url(token.substr(0, token.find('.')));
    return text ? FromJson<Claims>(*text) : std::nullopt;
}

}  // namespace

std::optional<SessionTokens> SessionTokens::Read(std::string access, std::string refresh) {
    const auto who = ReadClaims(access);
    if (!who || who->uid.empty()) return {};
    const int64_t refreshExpires = ReadClaims(refresh).value_or(Claims{}).exp;
    return SessionTokens{std::move(access), std::move(refresh), who->uid, who->name, who->exp, refreshExpires};
}

}  // namespace Vorlane
