#pragma once
#include "cards/BotSquad.h"
#include "cards/CardSquadSource.h"
#include "protocol/MatchPlay.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

/// Converts the players that the server sends into lineups for the pitch.
struct OnlineSquads {
    /// A lineup checked by the server. Pieces that it doesn't contain stay as in `current`.
    static Match::MatchLineup Checked(const LineupMessage& message, const Match::MatchLineup& current);
    /// A computer team's players, or a bot's cards, in the positions of `current`. None when there are too few.
    static std::optional<Match::MatchLineup> OfComputer(const OnlinePlayer& computer,
                                                        const Match::MatchLineup& current);
    static BotSquad OfBot(const OnlinePlayer& bot) { return {.id = bot.user_id, .games = bot.games}; }
};

}  // namespace Vorlane
