/*
 * Checks the lineups that are built from club data, first with the shipped file and then with a
 * small table full of gaps. Load fills static tables that Teams and BuildLineup read afterwards,
 * so each test loads its own content before it asks for a team. A request of five places goes in,
 * and the players come back in the order of those places. Places without a real player get a
 * generated one.
 */
#include "cards/FootballDatabase.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/Files.h"

namespace Vorlane {
namespace {

using enum Match::PlayerRole;

// The tests compare players[i] with the place at the same index, so the order counts.
const std::vector<Match::PionSlotRequest> Five{
    {0, Gardien}, {1, Defenseur}, {2, Defenseur}, {3, Attaquant}, {4, Attaquant}};

TEST(FootballDatabase, HasFiveNamedPlayersForEachClub) {
    ASSERT_TRUE(FootballDatabase::Load(Files::ReadText("content/Football/Clubs.json").value_or("")));
    std::set<int> ids;
    for (const EquipeData& team : Teams::All()) {
        const auto lineup = FootballDatabase::BuildLineup(team, Five);
        ASSERT_TRUE(lineup) << team.NomEquipe;
        for (size_t i = 0; i < Five.size(); ++i) {
            const auto& slot = lineup->players[i];
            EXPECT_EQ(slot.role, Five[i].role);
            // Generated names such as "DEF 3" contain a space. The shipped players therefore need
            // names of one word to pass.
            EXPECT_EQ(slot.displayName.find(' '), std::string::npos) << slot.displayName << " was generated";
            // The set lives across all teams, so a player number may not return in another club
            // either.
            EXPECT_TRUE(ids.insert(slot.playerId).second) << slot.displayName;
        }
    }
}

TEST(FootballDatabase, ReferencesOnlyWhatItContains) {
    const std::string text = Files::ReadText("content/Football/Clubs.json").value_or("");
    const auto content = FromJson<FootballDatabase::Content>(text);
    ASSERT_TRUE(content && FootballDatabase::Load(text));
    const auto find = [](const auto& table, const std::string& id) {
        const auto found = std::ranges::find(table, id, [](const auto& entry) { return entry.id; });
        return found == table.end() ? nullptr : &*found;
    };
    for (const FootballClub& club : content->clubs) {
        EXPECT_TRUE(find(content->countries, club.country) && find(content->leagues, club.league)) << club.displayName;
        const FootballStadium* stadium = find(content->stadiums, club.stadium);
        // A club may go without a stadium, but then its field must be empty; a stadium that is
        // named must exist and lie in the club's country.
        EXPECT_TRUE(stadium ? stadium->country == club.country : club.stadium.empty()) << club.displayName;
        for (const FootballPlayer& player : club.effectif) EXPECT_TRUE(player.GetPrimaryPosition()) << player.id;
    }
    FootballPlayer player{.nationalities = {{"Fussep"}, {"Ebolo", true}}};
    EXPECT_EQ(player.GetPrimaryNationality()->displayName, "Ébolo");
    // Without the mark there is no primary nationality; the first entry doesn't step in.
    player.nationalities[1].isPrimary = false;
    EXPECT_FALSE(player.GetPrimaryNationality() || player.GetPrimaryPosition());
}

TEST(FootballDatabase, FillsAShortSquadWithGeneratedPlayers) {
    ASSERT_TRUE(FootballDatabase::Load(R"({"positions":[{"code":" dm "},{"code":"GK"}],"clubs":[
        {"displayName":"Soleil d'Ongola","equipeId":9,"effectif":[{"id":"x","lastName":"Other"}]},
        {"shortName":"soleil D'ONGOLA","effectif":[
            {"id":"a","firstName":" ","lastName":"Abo","positions":[{"code":" dm ","isPrimary":true}]},
            {"id":"b","knownAs":"Bé","positions":[{"code":"GK"}]},
            {"id":"c","firstName":"Ci","lastName":"Co","positions":[{"code":"GK","isPrimary":true}],"gameplayId":5}]}]})"));
    const EquipeData& team = *Teams::Find(2);
    const auto lineup = FootballDatabase::BuildLineup(team, Five);
    ASSERT_TRUE(lineup);
    std::vector<std::string> names;
    for (const auto& slot : lineup->players) names.push_back(slot.displayName);
    // Co keeps goal, as GK is his primary position. Bé also has GK, but not as primary, and fills
    // the second defender's place. The two attackers are generated and numbered by their place, 4
    // and 5.
    EXPECT_EQ(names, (std::vector<std::string>{"Ci Co", "Abo", "Bé", "ATT 4", "ATT 5"}));
    EXPECT_EQ(lineup->players[0].playerId, 5);
    EXPECT_FALSE(FootballDatabase::BuildLineup(*Teams::Find(1), Five));

    // A team the loaded content doesn't know uses its own effectif.
    EquipeData unknown{.Id = 77, .effectif = {{.id = 8, .nom = "Do", .poste = Defenseur}, {.id = 9, .poste = Gardien}}};
    const auto own = FootballDatabase::BuildLineup(unknown, Five)->players;
    EXPECT_EQ(own[0].displayName, "Gardien");
    EXPECT_EQ(own[1].playerId, 8);
    EXPECT_EQ(own[2].displayName, "DEF 3");
    EXPECT_EQ(own[4].ratings, Match::PionRatings::Default);
}

}  // namespace
}  // namespace Vorlane
