#pragma once
#include "cards/CardSquadSource.h"
#include "match/MatchServices.h"
#include "save/Profile.h"

namespace Vorlane {

/// What the coming match asks of its squads. Whoever launches a match sets it; a new one asks nothing.
struct MatchTerms {
    CardLimits limits;
    std::vector<std::string> squad;  // the player's own for this match alone; empty: the saved one
    std::optional<Match::Formation> formation;
    bool localOpponent = false;  // the other side is nobody from elsewhere: it plays with the cards of its club
};

/// Who plays for a team: the player's cards for their own, a squad of its club's people for one of this phone. Teams
/// from elsewhere bring their own lineup later; until then they have a made-up one.
class MatchSquads : public Match::ISquadSource {
public:
    MatchTerms terms;

    std::optional<Match::MatchLineup> BuildLineup(int teamId, std::span<const Match::PionSlotRequest> pions) override;
    /// None: as the scene has it.
    std::optional<Match::Formation> FormationOf(int teamId) const;

    /// What the players of a finished match have learnt. Counts for squads without cards.
    static void AwardExperience(ProfileData& profile, const Match::MatchOutcome& outcome);

private:
    std::span<const std::string> OwnSquad() const;
};

}  // namespace Vorlane
