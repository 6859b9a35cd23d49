#pragma once
// Where the pieces and the ball lie. The referee has no physics, so it keeps the last positions that a phone has
// reported, and the stone walls that have risen since. From both, a reconnecting phone works out the same positions as
// the other phone shows.

#include <optional>
#include <span>

#include "protocol/MatchPlay.h"

namespace Vorlane {

class LastPositions {
public:
    void PlaceForKickoff() { *this = {}; }
    void ShotEnds(const Match::TurnResult& result);
    /// Takes over the positions of every piece and the ball, reported between two results.
    void See(std::span<const Match::PiecePose> poses);
    /// Moves only these pieces.
    void Move(std::span<const Match::PiecePose> poses);
    void StonesRise(StoneRise rise) { rises.push_back(std::move(rise)); }

    bool AtKickoff() const { return !lying; }
    float BallX() const;
    void Describe(OnlineSyncMessage& sync) const;

private:
    std::optional<Match::TurnResult> lying;  // none: kick-off positions
    std::vector<StoneRise> rises;
};

}  // namespace Vorlane
