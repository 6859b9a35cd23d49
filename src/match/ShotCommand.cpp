/*
 * Measures, checks and prints a shot request without changing it.
 */
#include "match/ShotCommand.h"

#include <fmt/format.h>

#include <cmath>

namespace Vorlane::Match {

float ShotCommand::DirectionMagnitude() const {
    return std::sqrt(dirX * dirX + dirZ * dirZ);
}

bool ShotCommand::IsPlayable() const {
    const float magnitude = DirectionMagnitude();
    // A NaN power fails the comparisons. The finite check also rejects components so large that
    // their squares overflow, and the minimum rules out a direction too short to normalize.
    return power > 0 && power <= 1 && std::isfinite(magnitude) && magnitude > 0.0001f;
}

std::string ShotCommand::ToText() const {
    return fmt::format("Shot(turn={}, slot={}, pion={}, dir=({:.2f},{:.2f}), power={:.2f})", turnIndex, playerSlot,
                       pionId, dirX, dirZ, power);
}

}  // namespace Vorlane::Match
