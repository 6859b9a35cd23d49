#pragma once
#include "protocol/MatchSearch.h"
#include "referee/MatchTerms.h"
#include "server/TournamentMatches.h"

namespace Vorlane {

/// A player's data for a match, from the server's own records. The phone only chooses among emote packs that it owns.
struct MatchSeats {
    static MatchSeat Of(Work& work, const std::string& account, const JoinAbout& about,
                        const std::optional<TournamentMatch>& tournament);
    /// A computer opponent with a random name and about the same rating.
    static MatchSeat Bot(RandomSource& random, const OnlinePlayer& opponent);
};

}  // namespace Vorlane
