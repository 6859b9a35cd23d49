/*
 * Gives each power one fixed colour, usable in constant expressions, so that whatever is drawn for
 * a power can match.
 */
#pragma once
#include "base/Color.h"
#include "match/PowerId.h"

namespace Vorlane::Match::Runtime {

/// Each power's colour.
constexpr Color PowerTint(PowerId power) {
    switch (power) {
        case PowerId::Roots: return {0.39f, 0.91f, 0.55f};
        case PowerId::Eruption: return {1, 0.36f, 0.12f};
        case PowerId::RockSphere: return {0.95f, 0.84f, 0.56f};
        case PowerId::ForestSanctuary: return {0.32f, 0.94f, 0.77f};
        case PowerId::RattanWeave: return {0.95f, 0.72f, 0.32f};
        case PowerId::MoabiWall: return {0.7f, 0.44f, 0.18f};
        case PowerId::BambooBurst: return {0.61f, 0.83f, 0.24f};
        case PowerId::FernVeil: return {0.23f, 0.81f, 0.57f};
        // Also catches any value without a case above, so a newly added power gets this orange.
        default: return {1, 0.72f, 0.32f};  // stone
    }
}

}  // namespace Vorlane::Match::Runtime
