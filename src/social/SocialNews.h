#pragma once
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// Shows the number of new notices on the bell, and opens a friend's challenge as soon as nothing else needs the
/// player.
class SocialNews : public Tracked {
public:
    SocialNews();

private:
    void Follow();
    Task<> Bring(std::string challenge);
    static bool MayDisturb();

    std::string newest;  // id of the last challenge that was handled
};

}  // namespace Vorlane
