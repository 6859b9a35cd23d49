/*
 * Keeps the football database in one static content and turns it into match lineups. Load fills
 * it; BuildLineup then finds the team's club and gives its players to the slots, or falls back on
 * the team's own squad. Both ways start from a procedurally built lineup and overwrite slots
 * through Take, which tracks used players by address. Pointers returned from here lead into
 * content, so a later successful Load makes them invalid.
 */
#include "cards/FootballDatabase.h"

#include <algorithm>
#include <set>

#include "base/Log.h"
#include "base/Text.h"
#include "match/ProceduralSquadSource.h"

namespace Vorlane {

using Match::MatchLineup;
using Match::PionSlotRequest;
using Match::PlayerRole;

namespace {

// Shared without a lock, so Load must not run while another thread reads it.
FootballDatabase::Content content;

template <class Entry, class Key>
const Entry* Find(const std::vector<Entry>& entries, std::string_view key, Key Entry::*field) {
    // The comparison is exact: case and spaces count, and the first match wins.
    const auto found = std::ranges::find(entries, key, field);
    return found == entries.end() ? nullptr : &*found;
}

template <class Entry>
const Entry* PrimaryOf(const std::vector<Entry>& entries) {
    const auto primary = std::ranges::find(entries, true, &Entry::isPrimary);
    return primary == entries.end() ? nullptr : &*primary;
}

PlayerRole RoleOf(const FootballPlayer& player) {
    return player.GetVorlRole();
}
PlayerRole RoleOf(const JoueurData& player) {
    return player.poste;
}

/// A player of that role, otherwise any unused one.
template <class Player>
const Player* Take(const std::vector<Player>& squad, PlayerRole role, std::set<const Player*>& used) {
    // First unused player of another role, kept in case the loop finds no exact match. With a
    // keeper and an attacker left, a request for a defender returns whichever of them comes first
    // in the squad.
    const Player* spare = nullptr;
    for (const Player& player : squad) {
        if (used.contains(&player)) continue;
        if (RoleOf(player) == role) {
            used.insert(&player);
            return &player;
        }
        if (!spare) spare = &player;
    }
    if (spare) used.insert(spare);
    return spare;
}

MatchLineup LineupOf(const FootballClub& club, const EquipeData& team, std::span<const PionSlotRequest> pions) {
    // Supplies every slot up front, so slots that no club player reaches stay playable.
    auto lineup = Match::ProceduralSquadSource::BuildLineup(team.Id, pions);
    std::set<const FootballPlayer*> used;
    for (Match::LineupSlot& slot : lineup.players) {
        const FootballPlayer* player = Take(club.effectif, slot.role, used);
        // Take returns null only once the whole squad is used, so no later slot could find a
        // player either.
        if (!player) break;  // generated players fill the remaining places
        slot.playerId = player->GetGameplayId();
        slot.displayName = player->GetDisplayName();
        slot.ratings = player->notes;
    }
    // The test also keeps the unsigned subtraction below from wrapping. With 3 players for 5
    // pieces, the message reports 2 replacements.
    if (used.size() < pions.size())
        LogWarning("[Effectif] « " + club.displayName + " » ne compte que " + std::to_string(used.size()) +
                   " joueur(s) pour " + std::to_string(pions.size()) +
                   " postes : " + std::to_string(pions.size() - used.size()) +
                   " remplaçant(s) généré(s). Ajouter des joueurs à l'effectif du club les fera disparaître.");
    return lineup;
}

MatchLineup LineupOf(const EquipeData& team, std::span<const PionSlotRequest> pions) {
    auto lineup = Match::ProceduralSquadSource::BuildLineup(team.Id, pions);
    std::set<const JoueurData*> used;
    for (Match::LineupSlot& slot : lineup.players) {
        const JoueurData* player = Take(team.effectif, slot.role, used);
        // Unlike the club version, this one goes on after the squad runs out: the remaining slots
        // keep their generated id and name but get default ratings.
        slot.ratings = player ? player->notes : Match::PionRatings::Default;
        if (!player) continue;
        slot.playerId = player->id;
        slot.displayName = player->DisplayName();
        // A spare brings his own role, so the slot may end up with another one than was requested.
        // The club version leaves the slot's role alone.
        slot.role = player->poste;
    }
    return lineup;
}

}  // namespace

// --- one player ---

std::string FootballPlayer::GetDisplayName() const {
    // Blanks count as missing, but a name that is used is returned untrimmed.
    if (!Trim(knownAs).empty()) return knownAs;
    return Trim(firstName).empty() ? lastName : firstName + " " + lastName;
}

const FootballPosition* FootballPlayer::GetPrimaryPosition() const {
    const Position* primary = PrimaryOf(positions);
    // A player stores just the code; the label comes from the shared table, so a code missing
    // there gives null.
    return primary ? Find(content.positions, primary->code, &FootballPosition::code) : nullptr;
}

const FootballCountry* FootballPlayer::GetPrimaryNationality() const {
    const Nationality* primary = PrimaryOf(nationalities);
    return primary ? Find(content.countries, primary->country, &FootballCountry::id) : nullptr;
}

PlayerRole FootballPlayer::GetVorlRole() const {
    const FootballPosition* position = GetPrimaryPosition();
    // Trimming and upper case apply to the table's code, after the exact look-up. A player marked
    // "GK" therefore becomes an attacker if the table has no "GK".
    const std::string code = position ? ToUpper(Trim(position->code)) : "";
    if (code == "GK") return PlayerRole::Gardien;
    for (const char* defends : {"CB", "RB", "LB", "DM"})
        if (code == defends) return PlayerRole::Defenseur;
    return PlayerRole::Attaquant;
}

int FootballPlayer::GetGameplayId() const {
    // The fallback hashes the id, not the name, so renaming a player keeps his number.
    return gameplayId > 0 ? gameplayId : Match::StableId::FromName(id);
}

// --- clubs ---

bool FootballClub::Matches(const EquipeData& team) const {
    // A set id decides alone; equal names can't make up for a different id.
    if (equipeId >= 0) return equipeId == team.Id;
    // Without this test, a team with an empty name would match a club whose short name is empty.
    return !Trim(team.NomEquipe).empty() &&
           (EqualsIgnoreCase(displayName, team.NomEquipe) || EqualsIgnoreCase(shortName, team.NomEquipe));
}

bool FootballDatabase::Load(std::string_view text) {
    auto read = FromJson<Content>(text);
    // Replaced only after the whole text was read, so a failed load keeps the previous content.
    if (read) content = std::move(*read);
    return read.has_value();
}

const FootballClub* FootballDatabase::ClubOf(const EquipeData& team) {
    const auto found =
        std::ranges::find_if(content.clubs, [&](const FootballClub& club) { return club.Matches(team); });
    return found == content.clubs.end() ? nullptr : &*found;
}

std::optional<MatchLineup> FootballDatabase::BuildLineup(const EquipeData& team,
                                                         std::span<const PionSlotRequest> pions) {
    const FootballClub* club = ClubOf(team);
    // A club without players doesn't end the search: after the warning, the team's own squad gets
    // its turn.
    if (club && !club->effectif.empty()) return LineupOf(*club, team, pions);
    if (club)
        LogWarning("[Effectif] Le club « " + club->displayName + " » n'a aucun joueur : l'équipe " + team.NomEquipe +
                   " retombe sur un effectif généré.");
    if (team.effectif.empty()) return {};
    return LineupOf(team, pions);
}

}  // namespace Vorlane
