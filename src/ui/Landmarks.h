#pragma once
#include <initializer_list>
#include <string>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Where on the screen the things stand that somebody may speak of, like the guide. Screens say so when they build
/// them, and the last one to say it holds; a landmark goes with its screen.
///
///     Landmarks::Set("tabs", {bar});
class Landmarks {
public:
    /// Several parts are one thing together.
    static void Set(const std::string& name, std::initializer_list<Ref<Rect>> parts);
    /// Empty when it isn't there now.
    static std::vector<Rect*> Find(const std::string& name);
};

}  // namespace Vorlane
