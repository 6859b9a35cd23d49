#pragma once
#include <span>
#include <string>
#include <string_view>

#include "base/Outcome.h"

namespace Vorlane {

/// The text that players read for one of the server's codes.
struct CodeText {
    std::string_view code, key, french;
};

/// The last text is used for unknown codes.
std::string TextFor(std::string_view code, std::span<const CodeText> texts);
/// Error text for the player; empty on success or when the account has changed. `refusals` are used as in `TextFor`.
std::string ExplainOutcome(const Outcome& outcome, std::span<const CodeText> refusals);

}  // namespace Vorlane
