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

/// Texts that can be read right now, the lowest canvas first.
std::vector<std::string> Texts();
bool Shows(std::string_view text);  // as a part of one of them
std::string WhatIsShown();          // for a complaint

/// Something that a finger can be asked to touch.
struct Target {
    const SceneObject* object;
    Area area;  // pixels: what clips and the screen's edges leave of it
};
/// The topmost visible thing of that name, path (or its end) or shown text; the control, when it is a part of one.
std::optional<Target> Find(std::string_view name);
/// Any pixel of the target that a touch would reach. None when something lies over all of it.
std::optional<Vec2> PlaceForFinger(const Target& target, Random& chance);

/// Every active object, a line each: path, rectangle in pixels or position, text.
std::string Tree();

}  // namespace Vorlane::ScreenReader
