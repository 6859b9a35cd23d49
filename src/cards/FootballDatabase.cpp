#include "cards/FootballDatabase.h"

#include <algorithm>
#include <set>

#include "base/Log.h"
#include "base/Text.h"
#include "match/ProceduralSquadSource.h"

namespace Vorlane {

using Match::PlayerRole;

namespace {

struct ClubList {
    std::vector<FootballClub> clubs;
    VORLANE_RECORD(clubs)
};

std::vector<FootballClub>& Clubs() {
    static std::vector<FootballClub> clubs;
    return clubs;
}

/// Somebody of that role, or else whoever is left.
const FootballPlayer* Take(const std::vector<FootballPlayer>& squad, PlayerRole role,
                           std::set<const FootballPlayer*>& used) {
    const FootballPlayer* spare = nullptr;
    for (const FootballPlayer& player : squad) {
        if (used.contains(&player)) continue;
        if (player.GetVorlRole() == role) {
            used.insert(&player);
            return &player;
        }
        if (!spare) spare = &player;
    }
    if (spare) used.insert(spare);
    return spare;
}

}  // namespace

// --- one player ---

std::string FootballPlayer::GetDisplayName() const {
    if (!Trim(knownAs).empty()) return knownAs;
    return Trim(firstName).empty() ? lastName : firstName + " " + lastName;
}

PlayerRole FootballPlayer::GetVorlRole() const {
    const auto primary = std::ranges::find(positions, true, &Position::isPrimary);
    const std::string code = primary == positions.end() ? "" : ToUpper(Trim(primary->code));
    if (code == "GK") return PlayerRole::Gardien;
    for (const char* defends : {"CB", "RB", "LB", "DM"})
        if (code == defends) return PlayerRole::Defenseur;
    return PlayerRole::Attaquant;
}

int FootballPlayer::GetGameplayId() const {
    return gameplayId > 0 ? gameplayId : Match::StableId::FromName(id);
}

// --- clubs ---

bool FootballClub::Matches(const EquipeData& team) const {
    if (equipeId >= 0) return equipeId == team.Id;
    return !Trim(team.NomEquipe).empty() &&
           (EqualsIgnoreCase(displayName, team.NomEquipe) || EqualsIgnoreCase(shortName, team.NomEquipe));
}

bool FootballDatabase::Load(std::string_view text) {
    auto list = FromJson<ClubList>(text);
    if (list) Clubs() = std::move(list->clubs);
    return list.has_value();
}

const FootballClub* FootballDatabase::ClubOf(const EquipeData& team) {
    const auto found = std::ranges::find_if(Clubs(), [&](const FootballClub& club) { return club.Matches(team); });
    return found == Clubs().end() ? nullptr : &*found;
}

std::optional<Match::MatchLineup> FootballDatabase::BuildLineup(const EquipeData& team,
                                                                std::span<const Match::PionSlotRequest> pions) {
    const FootballClub* club = ClubOf(team);
    if (!club || club->effectif.empty()) return {};
    auto lineup = Match::ProceduralSquadSource().BuildLineup(team.Id, pions);
    std::set<const FootballPlayer*> used;
    for (Match::LineupSlot& slot : lineup->players) {
        const FootballPlayer* player = Take(club->effectif, slot.role, used);
        if (!player) break;  // the generated ones play on
        slot.playerId = player->GetGameplayId();
        slot.displayName = player->GetDisplayName();
        slot.ratings = player->notes;
    }
    return lineup;
}

}  // namespace Vorlane
