/*
 * Turns claims into a token and back: the claims as JSON in Base64url, a dot, then an HMAC-SHA256
 * of that JSON under the server's secret. Verifying needs no stored state, only the same secret.
 */
#include "server/Tokens.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace Vorlane {

std::string Tokens::Sign(const TokenClaims& claims) const {
    const std::string text = ToJson(claims);
    return ToBase64Url(text) + '.' + SignatureOf(text);
}

std::optional<TokenClaims> Tokens::Verify(std::string_view token, std::string_view kind, int64_t now) const {
    const size_t dot = token.find('.');
    if (dot == token.npos) return {};
    const auto text = FromBase64Url(token.substr(0, dot));
    if (!text) return {};
    // The signature covers the decoded JSON, so it is computed again from that and compared in its
    // encoded form.
    const std::string expected = SignatureOf(*text);
    const std::string_view signature = token.substr(dot + 1);
    // CRYPTO_memcmp reads the same number of bytes from both, so the sizes must match first. Its
    // time doesn't tell how many bytes were right.
    if (signature.size() != expected.size() || CRYPTO_memcmp(signature.data(), expected.data(), expected.size()) != 0)
        return {};
    auto claims = FromJson<TokenClaims>(*text);
    // A token is already expired in the second that equals its exp.
    if (!claims || claims->kind != kind || claims->exp <= now) return {};
    return claims;
}

std::string Tokens::SignatureOf(std::string_view claims) const {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha256(), secret.data(), int(secret.size()), reinterpret_cast<const unsigned char*>(claims.data()),
         claims.size(), digest, &size);
    return ToBase64Url({reinterpret_cast<const char*>(digest), size});
}

}  // namespace Vorlane
