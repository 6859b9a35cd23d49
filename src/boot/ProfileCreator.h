#pragma once
#include <string>

#include "base/Outcome.h"
#include "engine/Task.h"

namespace Vorlane {

/// Creates a new player's profile: a unique name and a club.
class ProfileCreator {
public:
    /// Checks a name locally. Returns the error text, or an empty string.
    static std::string Validate(const std::string& nickname);
    /// Reserves the name on the server for the current account.
    static Task<Outcome> Reserve(std::string nickname);
    /// The error text, or an empty string.
    static std::string MessageFor(const Outcome& reserved);
    /// False when nobody is signed in.
    static bool Create(const std::string& nickname, int teamId);
};

}  // namespace Vorlane
