#pragma once
#include <map>
#include <string>
#include <string_view>

namespace Vorlane {

class Chance;

/// Hashes of passwords and codes take a tenth of a second, on purpose, and nobody else should wait for them. So a call
/// that needs one is broken off and undone; the hash is made while others are served, and the call starts again.
class SlowHashes {
public:
    explicit SlowHashes(Chance& chance) : chance(chance) {}

    /// Thrown out of the call; `Prepare` answers it.
    struct Needed {
        std::string password, parameters;
    };

    /// A new record of this password, with its own salt and the parameters that it was made with.
    std::string Make(std::string_view password);
    /// Six digits to send by mail; the same ones when the call starts again.
    const std::string& NewCode();
    /// An empty record is nobody's: it takes as long, and is wrong.
    bool Matches(std::string_view password, std::string_view record);

    void Prepare(const Needed& needed);

private:
    const std::string& Hash(std::string_view password, const std::string& parameters);

    Chance& chance;
    std::string code;
    std::map<std::string, std::string> fresh;   // password → parameters with a new salt
    std::map<std::string, std::string> hashes;  // parameters + password → hash
};

}  // namespace Vorlane
