#include "world_map/WorldMap.h"

#include <algorithm>

namespace Vorlane {

WorldMap::View WorldMap::WholeView(float shape) {
    // Wide screens have buttons at the sides and the title in the upper right corner.
    const bool wide = shape > 1.5f;
    return {{wide ? 1465 : 1400, 1055}, std::max(684.0f, (wide ? 1560 : 1340) / std::max(shape, 0.5f))};
}

WorldMap::View WorldMap::ContinentView(Continent continent, float shape) {
    switch (continent) {
        case West: return {{655, 985}, 580};
        case North: return {{1540, 620}, 458};
        case SouthEast: return {{1880, 1186}, std::max(490.0f, 720 / std::max(shape, 0.5f))};
        case Whole: break;
    }
    return WholeView(shape);
}

const std::array<WorldMap::Region, 10>& WorldMap::Regions() {
    using enum Kingdom;
    // Sorted from top to bottom: landmarks further down are drawn over those behind them.
    static constexpr std::array<Region, 10> all{{{Djalonde, North, {1750, 730}, 320, 0x3F9E4A, 0x1C5F3A},
                                                 {Ngowoun, West, {650, 735}, 300, 0x4AA3D8, 0x24568F},
                                                 {Saokoto, North, {1320, 745}, 290, 0xE0A03E, 0x9A5A22},
                                                 {GwaRwe, West, {890, 1075}, 290, 0xC8563E, 0x7A2A2A},
                                                 {Abakwa, West, {420, 1085}, 300, 0x8E7BC8, 0x4E3F86},
                                                 {SiliconFako, SouthEast, {2340, 1110}, 350, 0xD8563A, 0x5E2A48},
                                                 {Ebolo, SouthEast, {1850, 1240}, 290, 0x3DAA86, 0x1B6652},
                                                 {Ongola, SouthEast, {1430, 1290}, 370, 0xF08A3C, 0xAE3A2C},
                                                 {Fussep, West, {690, 1455}, 300, 0x4B5FB4, 0x2B2F72},
                                                 {BellAkwa, SouthEast, {2150, 1530}, 300, 0x2FA0B4, 0x17567E}}};
    return all;
}

const WorldMap::Region& WorldMap::FirstRegion(Continent continent) {
    const Kingdom first = continent == West    ? Kingdom::Ngowoun
                          : continent == North ? Kingdom::Saokoto
                                               : Kingdom::Ongola;
    return *std::ranges::find(Regions(), first, &Region::kingdom);
}

WorldMap::View WorldMap::RegionView(const Region& region) {
    return {region.foot - Vec2(0, 0.4f * region.size), 458};
}

}  // namespace Vorlane
