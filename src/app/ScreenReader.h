#pragma once
// The interface as a player sees it, for scripts that look for a text or a button.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Math.h"
#include "base/Random.h"

namespace Vorlane {
class SceneObject;
}

namespace Vorlane::ScreenReader {

/// All texts that can be read now, the lowest canvas first.
std::vector<std::string> Texts();
bool Shows(std::string_view text);  // as a part of one of them
std::string DescribeTexts();        // for error messages

/// A visible object that a finger can touch.
struct Target {
    const SceneObject* object;
    Area area;  // pixels, without what masks and the screen's edges cut off
};
/// The topmost visible object with that name, path (or its end) or text. For a part of a control, the control itself.
std::optional<Target> Find(std::string_view name);
/// A random pixel of the target that a touch would reach. None if other objects cover all of it.
std::optional<Vec2> FindTouchPoint(const Target& target, Random& random);

/// Every active object, a line each: path, rectangle in pixels or position, text.
std::string Tree();

}  // namespace Vorlane::ScreenReader
