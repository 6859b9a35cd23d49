#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "protocol/SessionToken.h"

namespace Vorlane {

/// Signs session tokens and verifies their signatures.
class Tokens {
public:
    explicit Tokens(std::string secret) : secret(std::move(secret)) {}

    std::string Sign(const TokenClaims& claims) const;
    /// None when the signature or the kind is wrong, or the token has expired.
    std::optional<TokenClaims> Verify(std::string_view token, std::string_view kind, int64_t now) const;

private:
    std::string SignatureOf(std::string_view claims) const;

    std::string secret;
};

}  // namespace Vorlane
