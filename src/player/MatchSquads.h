#pragma once
#include "cards/BotSquad.h"
#include "cards/CardSquadSource.h"
#include "match/MatchOutcome.h"
#include "save/Profile.h"

namespace Vorlane {

/// What a match asks of the player's squad. A new one asks nothing.
struct SquadTerms {
    CardLimits limits;
    std::vector<std::string> squad;             // for this match alone; empty: the saved one
    std::optional<Match::Formation> formation;  // the same
};

/// Who plays for a team: the player's cards for their own, a squad of its club's people for an opponent of this phone.
/// When too few cards may play, or there are none, anybody plays rather than nobody.
struct MatchSquads {
    static Match::MatchLineup Own(const SquadTerms& terms, std::span<const Match::PionSlotRequest> pions);
    static Match::Formation OwnFormation(const SquadTerms& terms);
    static Match::MatchLineup OfClub(int teamId, std::span<const Match::PionSlotRequest> pions);
    static Match::MatchLineup OfBot(const BotSquad& bot, int teamId, std::span<const Match::PionSlotRequest> pions);

    /// What the players of a finished match have learnt. Counts for squads without cards.
    static void AwardExperience(ProfileData& profile, const Match::MatchOutcome& outcome);
};

}  // namespace Vorlane
