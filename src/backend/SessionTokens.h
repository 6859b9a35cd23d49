#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace Vorlane {

/// Who is signed in, as the server's own two tokens tell it. They open the account: never log or show them.
struct SessionTokens {
    std::string access, refresh;
    std::string userId, username;             // read from the access token
    int64_t expires = 0, refreshExpires = 0;  // Unix seconds

    /// None when the access token can't be read. A refresh token that can't has expired.
    static std::optional<SessionTokens> Read(std::string access, std::string refresh);
};

}  // namespace Vorlane
