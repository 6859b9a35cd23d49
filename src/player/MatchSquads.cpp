#include "player/MatchSquads.h"

#include "base/Log.h"
#include "cards/BotSquad.h"
#include "cards/FootballDatabase.h"
#include "match/ProceduralSquadSource.h"
#include "match/SquadProgression.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"

namespace Vorlane {

using Match::SquadProgression;

/// The profile whose own team this is, or null.
static const ProfileData* OwnerOf(int teamId) {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    return profile && profile->idEquipe == teamId ? profile : nullptr;
}

/// Players without cards grow with the experience that the profile keeps for them.
static void Grow(Match::MatchLineup& lineup, const SquadProgressData& progress) {
    for (Match::LineupSlot& slot : lineup.players) {
        const int level = SquadProgression::LevelForXp(progress.GetXp(slot.playerId));
        if (level > SquadProgression::MinLevel) slot.ratings = SquadProgression::Apply(slot.ratings, slot.role, level);
    }
}

std::span<const std::string> MatchSquads::OwnSquad() const {
    return terms.squad.empty() ? The<CollectionService>().Squad() : terms.squad;
}

std::optional<Match::MatchLineup> MatchSquads::BuildLineup(int teamId, std::span<const Match::PionSlotRequest> pions) {
    const ProfileData* owner = OwnerOf(teamId);
    if (owner)
        if (auto cards =
                CardSquadSource::BuildLineup(The<CollectionService>().Current(), OwnSquad(), terms.limits, pions))
            return cards;
    const EquipeData* team = Teams::Find(teamId);
    auto lineup = team ? FootballDatabase::BuildLineup(*team, pions) : std::nullopt;
    if (!lineup) lineup = Match::ProceduralSquadSource().BuildLineup(teamId, pions);
    if (!lineup) return lineup;
    if (owner) {
        Grow(*lineup, owner->squad);
    } else if (terms.localOpponent) {
        if (auto cards = BotSquad::OfClub(teamId).Build(*lineup)) return cards;
    }
    return lineup;
}

std::optional<Match::Formation> MatchSquads::FormationOf(int teamId) const {
    if (terms.formation) return terms.formation;
    const auto& collection = The<CollectionService>();
    if (!OwnerOf(teamId) || !SquadRules::IsComplete(collection.Squad())) return {};
    return Match::Formation::TryParse(collection.Formation());
}

void MatchSquads::AwardExperience(ProfileData& profile, const Match::MatchOutcome& outcome) {
    for (const Match::PlayerContribution& player : outcome.ContributionsFor(outcome.localSlot)) {
        const int before = SquadProgression::LevelForXp(profile.squad.GetXp(player.playerId));
        const int earned = SquadProgression::XpEarned(player.goalsScored, outcome.result);
        const int after = SquadProgression::LevelForXp(profile.squad.AddXp(player.playerId, earned));
        if (after > before)
            LogInfo("[Effectif] Le joueur " + std::to_string(player.playerId) + " passe niveau " +
                    std::to_string(after) + ".");
    }
}

}  // namespace Vorlane
