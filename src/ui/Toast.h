#pragma once
#include <string>
#include <string_view>

#include "base/Outcome.h"
#include "engine/Task.h"

namespace Vorlane {

/// A short message above everything else. It disappears by itself, or when the next one is shown.
class Toast {
public:
    /// `picture` is the name of a picture in UI/, shown before the text.
    static void Show(std::string text, std::string_view picture = "");
    /// Removes the current message, for example because the player has just done what it suggests.
    static void Hide();
    /// Shows why a call failed; nothing if it succeeded or is stale. `refusal` replaces the default text for a refused
    /// call.
    static void ShowFailure(const Outcome& outcome, std::string refusal = "");
    /// Shows `text` if the call fails, even after the player has left the screen that made it.
    static Task<> ShowIfFailed(Task<Outcome> call, std::string text);
};

}  // namespace Vorlane
