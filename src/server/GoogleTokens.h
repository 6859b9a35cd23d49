#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>

namespace Vorlane {

/// What a Google token says of its owner, once somebody has checked it.
struct GoogleIdentity {
    std::string id, picture;
};

/// Whoever checks Google's tokens may take seconds, and nobody else should wait for them. As with SlowHashes, a call
/// that needs an answer is broken off and undone; it starts again once the answer is there.
class GoogleTokens {
public:
    using Check = std::function<std::optional<GoogleIdentity>(const std::string& idToken)>;
    explicit GoogleTokens(const Check& check) : check(check) {}

    /// Thrown out of the call; `Prepare` answers it.
    struct Needed {
        std::string idToken;
    };

    /// None when the token isn't Google's, or nobody here can check it.
    std::optional<GoogleIdentity> OwnerOf(const std::string& idToken) const {
        const auto known = owners.find(idToken);
        if (known == owners.end()) throw Needed{idToken};
        return known->second;
    }
    void Prepare(const Needed& needed) { owners[needed.idToken] = check ? check(needed.idToken) : std::nullopt; }

private:
    const Check& check;
    std::map<std::string, std::optional<GoogleIdentity>> owners;
};

}  // namespace Vorlane
