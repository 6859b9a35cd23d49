/*
 * Keeps one pose per piece id, merges partial reports into them, and drops the recorded stone
 * walls whenever a full set of positions replaces the old ones.
 */
#include "referee/LastPositions.h"

#include <algorithm>

namespace Vorlane {

using namespace Match;

void LastPositions::SetResult(const TurnResult& result) {
    lastResult = result;
    rises.clear();
}

void LastPositions::SetAll(std::span<const PiecePose> poses) {
    Move(poses);
    rises.clear();
}

// Keeps `rises`, because the pieces that aren't named still have their older positions.
void LastPositions::Move(std::span<const PiecePose> poses) {
    for (const PiecePose& pose : poses) {
        // Created inside the loop, so that an empty report leaves everything at kick-off.
        if (!lastResult) lastResult = TurnResult{};
        const auto known = std::ranges::find(lastResult->poses, pose.pieceId, &PiecePose::pieceId);
        if (known == lastResult->poses.end())
            lastResult->poses.push_back(pose);
        else
            *known = pose;
    }
}

PiecePose LastPositions::Ball() const {
    const PiecePose kickoff{.pieceId = TurnResult::BallId};
    if (!lastResult) return kickoff;
    const auto ball = std::ranges::find(lastResult->poses, TurnResult::BallId, &PiecePose::pieceId);
    return ball == lastResult->poses.end() ? kickoff : *ball;
}

void LastPositions::AddTo(OnlineSyncMessage& sync) const {
    sync.kickoff = AtKickoff();
    if (lastResult) sync.last_result = ToJson(*lastResult);
    sync.stone_rises = rises;
}

}  // namespace Vorlane
