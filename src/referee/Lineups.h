#pragma once
#include "protocol/MatchPlay.h"
#include "referee/MatchTerms.h"

namespace Vorlane {

/// Who plays on which piece. Phones say whom they have put where; ratings, levels and ownership are the server's.
struct Lineups {
    /// What that side fields: the announced card where it may play there, else one of its squad.
    static LineupMessage Check(const MatchSeat& seat, int slot, const OnlineConfig& rules,
                               const LineupMessage& announced);
    /// The saved squad, for who says nothing.
    static LineupMessage Saved(const MatchSeat& seat, int slot, const OnlineConfig& rules) {
        return Check(seat, slot, rules, {});
    }
    /// The power on that piece's card.
    static Match::PowerId PowerOf(const LineupMessage& lineup, int pion);
};

}  // namespace Vorlane
