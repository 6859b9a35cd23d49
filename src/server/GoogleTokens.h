#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>

namespace Vorlane {

/// The owner of a Google token that has been checked.
struct GoogleIdentity {
    std::string id, picture;
};

/// Checking a Google token may take seconds, too long to hold the store's lock. As with SlowHashes, a call that needs
/// the result throws `Needed` and is rolled back; it restarts once the token is checked.
class GoogleTokens {
public:
    using Check = std::function<std::optional<GoogleIdentity>(const std::string& idToken)>;
    explicit GoogleTokens(const Check& check) : check(check) {}

    /// Aborts the call, which restarts after `Prepare`.
    struct Needed {
        std::string idToken;
    };

    /// None when the token is invalid or this server can't check Google tokens.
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
