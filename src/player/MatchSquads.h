#pragma once
#include "cards/BotSquad.h"
#include "cards/CardSquadSource.h"
#include "match/MatchOutcome.h"
#include "save/Profile.h"

namespace Vorlane {

/// A match's rules for the player's squad; by default there are none.
struct SquadTerms {
    CardLimits limits;
    std::vector<std::string> squad;             // for this match only; empty: the saved one
    std::optional<Match::Formation> formation;  // the same
};

/// Builds lineups: the player's own cards, or a squad for a computer opponent's club. If too few cards may play, the
/// club's players or generated ones are used instead.
struct MatchSquads {
    static Match::MatchLineup Own(const SquadTerms& terms, std::span<const Match::PionSlotRequest> pions);
    static Match::Formation OwnFormation(const SquadTerms& terms);
    static Match::MatchLineup OfBot(const BotSquad& bot, int teamId, std::span<const Match::PionSlotRequest> pions);

    /// Gives the players of a finished match their experience. It only matters for lineups without cards.
    static void AwardExperience(ProfileData& profile, const Match::MatchOutcome& outcome);
};

}  // namespace Vorlane
