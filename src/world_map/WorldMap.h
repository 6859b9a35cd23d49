#pragma once
// Positions on the world's picture, in pixels from its upper left corner, y downwards.

#include <array>
#include <string>

#include "base/Color.h"
#include "base/Math.h"
#include "cards/Catalogue.h"

namespace Vorlane {

struct WorldMap {
    static constexpr Vec2 Size{2880, 1920};
    static constexpr Color Sea = Color::Hex(0x0F5C84);  // the colour of the picture's edges

    /// The part of the picture that the screen shows.
    struct View {
        Vec2 centre{0};
        float halfHeight = 0;  // of the visible part
    };
    /// `shape` is the screen's width divided by its height.
    static View WholeView(float shape);

    enum Continent { West, North, SouthEast, Whole = -1 };
    static View ContinentView(Continent continent, float shape);

    struct Region {
        Kingdom kingdom;
        Continent continent;
        Vec2 foot;
        float size;            // size of its landmark
        uint32_t top, bottom;  // gradient colours
    };
    static const std::array<Region, 10>& Regions();
    /// The one that is selected together with the continent.
    static const Region& FirstRegion(Continent continent);
    /// With its landmark in the middle.
    static View RegionView(const Region& region);
};

}  // namespace Vorlane
