#pragma once
#include "cards/BotSquad.h"
#include "cards/CardSquadSource.h"
#include "protocol/MatchPlay.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

/// The other side's players, as the server tells them, and as the pitch needs them.
struct OnlineSquads {
    /// A lineup that the server has checked. Pieces that it doesn't mention stay as they are.
    static Match::MatchLineup Checked(const LineupMessage& message, const Match::MatchLineup& current);
    /// A computer team's own people, or a bot's cards, in the places of `current`. None when there are too few.
    static std::optional<Match::MatchLineup> OfComputer(const OnlinePlayer& computer,
                                                        const Match::MatchLineup& current);
    static BotSquad OfBot(const OnlinePlayer& bot) { return {.id = bot.user_id, .games = bot.games}; }
};

}  // namespace Vorlane
