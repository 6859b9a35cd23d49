#pragma once
// A session's access and refresh tokens are signed by the server, but anybody may read what they say: the phone
// restores its session from the two texts alone.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace Vorlane {

struct TokenClaims {
    std::string uid;
    std::string name;
    int64_t exp = 0;  // Unix seconds
    std::string sid;
    std::string kind;  // "access" or "refresh"

    VORLANE_RECORD(uid, name, exp, sid, kind)
};

/// What a token says, without asking whether the server signed it. None when it isn't a token.
std::optional<TokenClaims> ReadToken(std::string_view token);

std::string ToBase64Url(std::string_view bytes);  // without padding
std::optional<std::string> FromBase64Url(std::string_view text);

}  // namespace Vorlane
