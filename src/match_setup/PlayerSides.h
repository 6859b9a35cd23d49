#pragma once
#include "match_scene/MatchPlan.h"
#include "player/MatchSquads.h"

namespace Vorlane {

/// Builds the sides of a match from what this phone knows.
struct PlayerSides {
    /// The player's club, cards, photo and cosmetics.
    static Match::Runtime::Side Own(SquadTerms terms = {});
    /// A club with its default players, led by the computer or by a second player on this phone.
    static Match::Runtime::Side OfClub(int teamId);
    static Match::Runtime::Side OfBot(const BotSquad& bot, int teamId);
};

}  // namespace Vorlane
