#pragma once
#include "protocol/MatchSearch.h"
#include "referee/MatchTerms.h"
#include "server/TournamentMatches.h"

namespace Vorlane {

/// Who sits down at a match. Of what a phone brings along, only its choice among what it owns is believed.
struct MatchSeats {
    static MatchSeat Of(Work& work, const std::string& account, const JoinAbout& about,
                        const std::optional<TournamentMatch>& tournament);
    /// An invented player of about the same strength.
    static MatchSeat Bot(Chance& chance, const OnlinePlayer& opponent);
    static MatchSeat Team(Chance& chance, OnlinePlayer team);
};

}  // namespace Vorlane
