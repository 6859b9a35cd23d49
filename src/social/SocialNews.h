#pragma once
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// Tells the bell how much is new, and brings a friend's challenge before the player as soon as nothing is in the way.
class SocialNews : public Tracked {
public:
    SocialNews();

private:
    void Follow();
    Task<> Bring(std::string challenge);
    static bool MayDisturb();

    std::string newest;  // the challenge that was brought last
};

}  // namespace Vorlane
