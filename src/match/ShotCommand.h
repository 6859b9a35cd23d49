#pragma once

#include <string>

#include "base/Json.h"

namespace Vorlane::Match {

/// One flick of a piece, requested by a player, the computer or the other phone.
struct ShotCommand {
    int turnIndex = 0;
    int shotIndex = 0;  // 0 asks for the turn's next number; an accepted shot has its number
    int playerSlot = 0;
    int pionId = 0;
    float dirX = 0, dirZ = 0;  // of any length
    float power = 0;           // above 0, at most 1
    bool finalRush = false;    // taken in the last seconds of a timed match: its actions earn more essence

    float DirectionMagnitude() const;
    /// Whether direction and power are valid; ignores whose turn it is.
    bool IsPlayable() const;
    std::string ToText() const;

    bool operator==(const ShotCommand&) const = default;
    VORLANE_RECORD(turnIndex, shotIndex, playerSlot, pionId, dirX, dirZ, power, finalRush)
};

}  // namespace Vorlane::Match
