#pragma once
#include <string>

#include "base/Event.h"

namespace Vorlane {

/// The badges on the home screen's buttons, by the name of the window that the button opens: "3", "!", or nothing.
/// Services set them and the home shows them, so that neither depends on the other.
///
///     Badges::Set("daily", canClaim ? "!" : "");
class Badges {
public:
    static void Set(const std::string& window, const std::string& text);
    static std::string Of(const std::string& window);
    static Event<>& Changed();
};

}  // namespace Vorlane
