#pragma once

namespace Vorlane::Match {

/// The powers that a card may carry. They travel as numbers, so their values never change. What each one is stands in
/// Powers.cpp, in a row.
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
