#pragma once
#include <map>
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Where the lists below an object are scrolled to, so that they show the same items after the object was rebuilt.
class ListPlaces {
public:
    explicit ListPlaces(const SceneObject& root);
    void Restore(const SceneObject& root) const;

private:
    // By path. A grid may get another number of columns: there only the item counts.
    std::map<std::string, int> items;
    std::map<std::string, Vec2> positions;
};

}  // namespace Vorlane
