#pragma once

#include "base/Json.h"
#include "match/Pitch.h"

namespace Vorlane::Match {

/// Where a piece stands on the pitch; the ball's id is -1. y is the height.
struct PiecePose {
    int pieceId = 0;
    float x = 0, y = 0, z = 0;

    bool IsOnPitch() const { return Pitch::Contains(x, y, z); }

    bool operator==(const PiecePose&) const = default;
    VORLANE_RECORD(pieceId, x, y, z)
};

}  // namespace Vorlane::Match
