#pragma once
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// What makes a newcomer a player: a name that nobody else has, and a club.
class ProfileCreator {
public:
    static constexpr int NicknameMinLength = 3, NicknameMaxLength = 16;  // UTF-16 units, as the server counts

    /// What is wrong with it, in the player's language; empty when it may be asked for.
    static std::string Validate(const std::string& nickname);
    /// Takes the name for the present account. Empty when it is the player's now, else why not.
    static Task<std::string> Reserve(std::string nickname);
    /// False when nobody is signed in.
    static bool Create(const std::string& nickname, int teamId);
};

}  // namespace Vorlane
