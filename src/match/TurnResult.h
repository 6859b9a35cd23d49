#pragma once

#include <vector>

#include "match/PiecePose.h"

namespace Vorlane::Match {

/// Something useful that a piece did during a shot. `fromPionId` is the piece the ball came from.
struct MatchAction {
    static constexpr int Pass = 1;
    static constexpr int Interception = 2;
    static constexpr int Save = 3;  // by the keeper, or by a power's parry

    int kind = 0;
    int pionId = 0;
    int fromPionId = 0;

    bool operator==(const MatchAction&) const = default;
    VORLANE_RECORD(kind, pionId, fromPionId)
};

/// What one shot did, once everything on the pitch lies still. The masks hold bit 0 for slot 0 and bit 1 for slot 1.
struct TurnResult {
    static constexpr int BallId = -1;

    std::vector<MatchAction> actions;  // in the order in which they happened
    bool finalRush = false;
    bool passReceived = false;
    int rattanReceiver = -1;
    int moabiTriggeredMask = 0;
    int sanctuaryBrokenMask = 0;
    int shotIndex = 0;
    int turnIndex = 0;
    bool ballMovedEnough = false;
    std::vector<PiecePose> poses;  // every piece and the ball
    int scoringSlot = -1;
    int foulSlot = -1;
    int trappedShots = 0;  // shots in a row, this one included, that couldn't move an enclosed ball

    bool HasGoal() const { return scoringSlot >= 0; }
    bool HasFoul() const { return foulSlot >= 0; }

    bool operator==(const TurnResult&) const = default;
    VORLANE_RECORD(actions, finalRush, passReceived, rattanReceiver, moabiTriggeredMask, sanctuaryBrokenMask, shotIndex,
                   turnIndex, ballMovedEnough, poses, scoringSlot, foulSlot, trappedShots)
};

}  // namespace Vorlane::Match
