#pragma once
#include <string>
#include <string_view>

#include "base/Outcome.h"
#include "engine/Task.h"

namespace Vorlane {

/// A short message over everything, that asks for nothing and goes by itself, or when the next one comes.
class Toast {
public:
    /// `picture`, of those below UI, stands before the text.
    static void Show(std::string text, std::string_view picture = "");
    /// Says why a call failed: nothing when it was done or no longer matters. `refusal` is what a refusal reads as.
    static void Tell(const Outcome& outcome, std::string refusal = "");
    /// Says so when the call fails, also to a player who has left the screen that made it.
    static Task<> TellFailure(Task<Outcome> call, std::string text);
};

}  // namespace Vorlane
