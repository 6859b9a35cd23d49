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
    void SetResult(const Match::TurnResult& result);
    /// For positions that are reported between two results, of every piece and the ball.
    void SetAll(std::span<const Match::PiecePose> poses);
    /// Moves only these pieces.
    void Move(std::span<const Match::PiecePose> poses);
    void AddRisenStones(StoneRise rise) { rises.push_back(std::move(rise)); }

    bool AtKickoff() const { return !lastResult; }
    Match::PiecePose Ball() const;
    void AddTo(OnlineSyncMessage& sync) const;

private:
    /// With the latest positions. None while everything is in its kick-off place.
    std::optional<Match::TurnResult> lastResult;
    std::vector<StoneRise> rises;  // since those positions
};

}  // namespace Vorlane
