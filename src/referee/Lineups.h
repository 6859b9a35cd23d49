#pragma once
#include "protocol/MatchPlay.h"
#include "referee/MatchTerms.h"

namespace Vorlane {

/// Which card plays on which piece. Phones announce their choice; ratings, levels and ownership come from the server.
struct Lineups {
    /// The lineup of that side: the announced cards where they are allowed, otherwise others of its squad.
    static LineupMessage Check(const MatchSeat& seat, int slot, const OnlineConfig& rules,
                               const LineupMessage& announced);
    /// The power on that piece's card.
    static Match::PowerId PowerOf(const LineupMessage& lineup, int pion);
};

}  // namespace Vorlane
