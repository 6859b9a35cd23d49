/*
 * Tests the line-ups that are computed from a team id instead of being stored. Names and player
 * ids follow the place in the request list, whereas the piece id is taken over from the request.
 */
#include <gtest/gtest.h>

#include "match/ProceduralSquadSource.h"

using namespace Vorlane::Match;

static MatchLineup Build(int teamId, std::vector<PionSlotRequest> pions) {
    return ProceduralSquadSource::BuildLineup(teamId, pions);
}

// Both phones calculate these numbers themselves: if they differ, the matches differ.
TEST(ProceduralSquads, AreTheSameOnEveryPhone) {
    using enum PlayerRole;
    const MatchLineup team = Build(7, {{5, Gardien}, {6, Defenseur}, {7, Defenseur}, {8, Attaquant}, {9, Attaquant}});
    const PionRatings expected[] = {
        {54, 44, 61, 64, 56}, {45, 62, 56, 50, 54}, {56, 67, 48, 46, 46}, {66, 56, 50, 54, 68}, {60, 48, 54, 44, 62}};
    // The number counts through the whole team, not within a role: the first defender is 2.
    const char* names[] = {"G 1", "DEF 2", "DEF 3", "ATT 4", "ATT 5"};
    ASSERT_EQ(team.Count(), 5);
    for (int i = 0; i < 5; ++i) {
        const LineupSlot& player = team.players[size_t(i)];
        EXPECT_EQ(player.ratings, expected[i]) << i;
        EXPECT_EQ(player.displayName, names[i]);
        EXPECT_EQ(player.pionId, 5 + i);
        EXPECT_EQ(player.playerId, 700 + i);
    }
    EXPECT_EQ(ProceduralSquadSource::TeamLevel(7), 54);
    EXPECT_EQ(ProceduralSquadSource::TeamLevel(-3), 58);
}

TEST(ProceduralSquads, WorkForAnyTeamId) {
    EXPECT_EQ(Build(7, {}).Count(), 0);
    // A hundred times the team id plus the place: -300 + 1.
    EXPECT_EQ(ProceduralSquadSource::PlayerId(-3, 1), -299);
    // A hundred times this id does not fit into a 32-bit int, yet the ratings have to come out the
    // same.
    EXPECT_EQ(Build(1520384411, {{0, PlayerRole::Gardien}}).players[0].ratings, (PionRatings{49, 50, 73, 69, 56}));
}
