#pragma once
#include <initializer_list>
#include <string>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Named screen elements that others, such as the guide, can point at. A screen registers them while it is built;
/// registering a name again replaces the old entry, and destroyed elements are no longer found.
///
///     Landmarks::Set("tabs", {bar});
class Landmarks {
public:
    /// Several parts form one landmark.
    static void Set(const std::string& name, std::initializer_list<Ref<Rect>> parts);
    /// Empty when it isn't on screen.
    static std::vector<Rect*> Find(const std::string& name);
};

}  // namespace Vorlane
