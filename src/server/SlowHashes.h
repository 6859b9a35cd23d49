#pragma once
#include <map>
#include <string>
#include <string_view>

namespace Vorlane {

class RandomSource;

/// Hashes of passwords and codes take a tenth of a second on purpose, too long to hold the store's lock. A call that
/// needs one throws `Needed` and is rolled back; it restarts once the hash is made.
class SlowHashes {
public:
    explicit SlowHashes(RandomSource& random) : random(random) {}

    /// Aborts the call, which restarts after `Prepare`.
    struct Needed {
        std::string password, parameters;
    };

    /// A new record for this password: parameters, a random salt, and the hash.
    std::string Make(std::string_view password);
    /// Six digits to send by mail; they stay the same when the call restarts.
    const std::string& NewCode();
    /// An empty record, for an unknown user, takes as long to check but never matches.
    bool Matches(std::string_view password, std::string_view record);

    void Prepare(const Needed& needed);

private:
    const std::string& Hash(std::string_view password, const std::string& parameters);

    RandomSource& random;
    std::string code;
    std::map<std::string, std::string> newParameters;  // by password, each with a new salt
    std::map<std::string, std::string> hashes;         // by parameters and password
};

}  // namespace Vorlane
