#pragma once
#include <string>

#include "base/Event.h"

namespace Vorlane {

/// What waits behind a button of the home, by the name of the window that it opens: "3", "!", or nothing. Services say
/// so, the home shows it, and neither knows the other.
///
///     Badges::Set("daily", canClaim ? "!" : "");
class Badges {
public:
    static void Set(const std::string& window, const std::string& text);
    static std::string Of(const std::string& window);
    static Event<>& Changed();
};

}  // namespace Vorlane
