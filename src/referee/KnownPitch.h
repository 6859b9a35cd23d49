#pragma once
// How things lie, for a referee who has no physics: what a phone has reported last, and which stone walls have risen
// since. From both, a phone that comes back finds the very places that the other one shows.

#include <optional>
#include <span>

#include "protocol/MatchPlay.h"

namespace Vorlane {

class KnownPitch {
public:
    void PlaceForKickoff() { *this = {}; }
    void ShotEnds(const Match::TurnResult& result);
    /// Every piece and the ball, at some moment between two results.
    void See(std::span<const Match::PiecePose> poses);
    /// Some of them; the others stay.
    void Move(std::span<const Match::PiecePose> poses);
    void StonesRise(StoneRise rise) { rises.push_back(std::move(rise)); }

    bool AtKickoff() const { return !lying; }
    float BallX() const;
    void Describe(OnlineSyncMessage& sync) const;

private:
    std::optional<Match::TurnResult> lying;  // none: as a kick-off puts them
    std::vector<StoneRise> rises;
};

}  // namespace Vorlane
