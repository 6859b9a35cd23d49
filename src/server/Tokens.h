#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "protocol/SessionToken.h"

namespace Vorlane {

/// Signs sessions and reads back only what it signed itself.
class Tokens {
public:
    explicit Tokens(std::string secret) : secret(std::move(secret)) {}

    std::string Sign(const TokenClaims& claims) const;
    /// None when somebody else wrote it, it is of another kind, or its time is over.
    std::optional<TokenClaims> Verify(std::string_view token, std::string_view kind, int64_t now) const;

private:
    std::string SignatureOf(std::string_view claims) const;

    std::string secret;
};

}  // namespace Vorlane
