/*
 * Chooses who plays in a match. For the player's side a lineup of cards is tried first; if there
 * is none, the club's players take its place, or generated ones if the club gives no lineup
 * either. Experience from a finished match goes into the profile and raises the ratings of later
 * lineups without cards. A bot's squad has the same fallback when its cards give no lineup, but
 * without levels.
 */
#include "player/MatchSquads.h"

#include "base/Log.h"
#include "cards/FootballDatabase.h"
#include "match/ProceduralSquadSource.h"
#include "match/SquadProgression.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"

namespace Vorlane {

using Match::SquadProgression;

/// Players without cards level up with the experience stored in the profile.
static void ApplyLevels(Match::MatchLineup& lineup, const SquadProgressData& progress) {
    for (Match::LineupSlot& slot : lineup.players) {
        const int level = SquadProgression::LevelForXp(progress.GetXp(slot.playerId));
        // At the lowest level the slot keeps the ratings it was built with.
        if (level > SquadProgression::MinLevel) slot.ratings = SquadProgression::Apply(slot.ratings, slot.role, level);
    }
}

/// The club's players, or generated ones.
static Match::MatchLineup WithoutCards(int teamId, std::span<const Match::PionSlotRequest> pions) {
    const EquipeData* team = Teams::Find(teamId);
    auto lineup = team ? FootballDatabase::BuildLineup(*team, pions) : std::nullopt;
    return lineup ? std::move(*lineup) : Match::ProceduralSquadSource::BuildLineup(teamId, pions);
}

Match::MatchLineup MatchSquads::Own(const SquadTerms& terms, std::span<const Match::PionSlotRequest> pions) {
    const auto& mine = The<CollectionService>();
    const auto& squad = terms.squad.empty() ? mine.Squad() : terms.squad;
    // A lineup of cards returns here, so the profile's levels below don't touch it.
    if (auto cards = CardSquadSource::BuildLineup(mine.Current(), squad, terms.limits, pions)) return std::move(*cards);
    const ProfileData* profile = The<DataManager>().ProfilActu();
    // Without a profile the club id is 0 and no levels are applied.
    Match::MatchLineup lineup = WithoutCards(profile ? profile->idEquipe : 0, pions);
    if (profile) ApplyLevels(lineup, profile->squad);
    return lineup;
}

Match::Formation MatchSquads::OwnFormation(const SquadTerms& terms) {
    const auto& mine = The<CollectionService>();
    if (terms.formation) return *terms.formation;
    // The saved formation counts only together with a complete saved squad and if its text can be
    // parsed; otherwise the default is used.
    const auto saved =
        SquadRules::IsComplete(mine.Squad()) ? Match::Formation::TryParse(mine.Formation()) : std::nullopt;
    return saved.value_or(Match::Formation::Default());
}

Match::MatchLineup MatchSquads::OfBot(const BotSquad& bot, int teamId, std::span<const Match::PionSlotRequest> pions) {
    // Built even if the cards succeed, because `bot.Build` takes this lineup as its input.
    Match::MatchLineup lineup = WithoutCards(teamId, pions);
    if (auto cards = bot.Build(lineup)) return std::move(*cards);
    return lineup;
}

void MatchSquads::AwardExperience(ProfileData& profile, const Match::MatchOutcome& outcome) {
    for (const Match::PlayerContribution& player : outcome.ContributionsFor(outcome.localSlot)) {
        // Must be read before `AddXp` changes the total. A player who rises several levels at once
        // gets one log line, with the last level.
        const int before = SquadProgression::LevelForXp(profile.squad.GetXp(player.playerId));
        const int earned = SquadProgression::XpEarned(player.goalsScored, outcome.result);
        const int after = SquadProgression::LevelForXp(profile.squad.AddXp(player.playerId, earned));
        if (after > before)
            LogInfo("[Effectif] Le joueur " + std::to_string(player.playerId) + " passe niveau " +
                    std::to_string(after) + ".");
    }
}

}  // namespace Vorlane
