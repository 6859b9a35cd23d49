#pragma once
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// Shows the number of new notices on the bell, and opens a friend's challenge as soon as the player isn't busy.
class SocialNews : public Tracked {
public:
    SocialNews();

private:
    void HandleNotices();
    Task<> OpenWhenFree(std::string challenge);
    static bool MayInterrupt();

    std::string lastChallenge;  // id of the newest challenge so far
};

}  // namespace Vorlane
