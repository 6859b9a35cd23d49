#pragma once

namespace Vorlane::Match {

/// The powers that a card may carry. Their values are sent as numbers, so never change them. Powers.cpp has a row with
/// the properties of each.
enum class PowerId {
    None,
    Roots,
    Eruption,
    RockPrison,
    StoneField,
    RockSphere,
    ForestSanctuary,
    RattanWeave,
    MoabiWall,
    BambooBurst,
    FernVeil
};

}  // namespace Vorlane::Match
