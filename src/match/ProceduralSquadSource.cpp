/*
 * Builds a lineup from a team id with no stored data: the team's level sets a base, the role
 * shifts it, and a hash of team, index and stat adds luck. BuildLineup works out the level once
 * and numbers the slots as it appends them; that number feeds the player id, the label and the
 * ratings, so the order of the requests matters too.
 */
#include "match/ProceduralSquadSource.h"

#include <algorithm>
#include <cstdint>

namespace Vorlane::Match {

namespace {

constexpr int PlayerSpread = 7;  // a rating differs from its base by at most this
constexpr int RoleBonus = 8, RolePenalty = 4;
constexpr int MinRating = 20, MaxRating = 88;

// Every use of the hash has a salt of its own. Changing one changes every generated team.
constexpr uint32_t LevelSalt = 0x7EA3;
constexpr uint32_t PowerSalt = 0x9011, GlideSalt = 0x6112, StabilitySalt = 0x3213, ControlSalt = 0x5C14,
                   StrikeSalt = 0x2D15;

// Unsigned on purpose: the products wrap around by definition, where signed ones would be
// undefined.
uint32_t Hash(uint32_t a, uint32_t b, uint32_t c) {
    uint32_t hash = 0x811C9DC5;
    for (uint32_t value : {a, b, c}) hash = (hash ^ value) * 16777619u;
    hash ^= hash >> 13;
    hash *= 0x5BD1E995u;
    return hash ^ (hash >> 15);
}

PionRatings RatingsFor(int teamId, int index, PlayerRole role, int teamLevel) {
    auto rating = [&](uint32_t salt, PlayerRole owner) {
        // Levels of 42 to 58 give ratings from 31 (42 - 4 - 7) to 73 (58 + 8 + 7), inside the
        // clamp. The role isn't hashed, so changing it moves the base by 12 or not at all and
        // keeps the luck.
        const int base = teamLevel + (role == owner ? RoleBonus : -RolePenalty);
        const int luck = int(Hash(uint32_t(teamId), uint32_t(index), salt) % (2 * PlayerSpread + 1)) - PlayerSpread;
        return std::clamp(base + luck, MinRating, MaxRating);
    };
    using enum PlayerRole;
    return {rating(PowerSalt, Attaquant), rating(GlideSalt, Defenseur), rating(StabilitySalt, Gardien),
            rating(ControlSalt, Gardien), rating(StrikeSalt, Attaquant)};
}

}  // namespace

MatchLineup ProceduralSquadSource::BuildLineup(int teamId, std::span<const PionSlotRequest> pions) {
    const int teamLevel = TeamLevel(teamId);
    MatchLineup lineup;
    for (const PionSlotRequest& pion : pions) {
        const int index = lineup.Count();
        LineupSlot slot;
        slot.pionId = pion.pionId;
        slot.playerId = PlayerId(teamId, index);
        slot.displayName = std::string(ShortLabel(pion.role)) + " " + std::to_string(index + 1);
        slot.role = pion.role;
        slot.ratings = RatingsFor(teamId, index, pion.role, teamLevel);
        lineup.players.push_back(std::move(slot));
    }
    return lineup;
}

int ProceduralSquadSource::PlayerId(int teamId, int index) {
    // Team 3's player at index 2 gets 302; an index of 100 or more would run into the next team's
    // ids.
    return int(uint32_t(teamId) * 100u + uint32_t(index));  // team ids may be hashes, so this may wrap around
}

int ProceduralSquadSource::TeamLevel(int teamId) {
    return int(Hash(uint32_t(teamId), 0, LevelSalt) % 17) + 42;
}

}  // namespace Vorlane::Match
