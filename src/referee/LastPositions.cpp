#include "referee/LastPositions.h"

#include <algorithm>

namespace Vorlane {

using namespace Match;

void LastPositions::ShotEnds(const TurnResult& result) {
    lying = result;
    rises.clear();
}

void LastPositions::See(std::span<const PiecePose> poses) {
    Move(poses);
    rises.clear();
}

void LastPositions::Move(std::span<const PiecePose> poses) {
    for (const PiecePose& pose : poses) {
        if (!lying) lying = TurnResult{};
        const auto known = std::ranges::find(lying->poses, pose.pieceId, &PiecePose::pieceId);
        if (known == lying->poses.end())
            lying->poses.push_back(pose);
        else
            *known = pose;
    }
}

float LastPositions::BallX() const {
    if (!lying) return 0;
    const auto ball = std::ranges::find(lying->poses, TurnResult::BallId, &PiecePose::pieceId);
    return ball == lying->poses.end() ? 0 : ball->x;
}

void LastPositions::Describe(OnlineSyncMessage& sync) const {
    sync.kickoff = AtKickoff();
    if (lying) sync.last_result = ToJson(*lying);
    sync.stone_rises = rises;
}

}  // namespace Vorlane
