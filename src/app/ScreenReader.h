#pragma once
// The interface as a player sees it, for scripts that look for a text or a button.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Math.h"

namespace Vorlane::ScreenReader {

/// Texts that can be read right now, the lowest canvas first.
std::vector<std::string> Texts();
bool Shows(std::string_view text);  // as a part of one of them
/// The middle, in pixels, of the topmost visible thing of that name, path (or its end) or shown text.
std::optional<Vec2> Find(std::string_view name);
/// Every active object, a line each: path, rectangle in pixels or position, text.
std::string Tree();

}  // namespace Vorlane::ScreenReader
