/*
 * Tests the parsing of search queries and the pairing of players who wait for a match. A search
 * either returns a waiting opponent, who is then taken off the list, or stays on the list itself.
 * Later lines in a test therefore depend on who is still waiting from earlier ones.
 */
#include <gtest/gtest.h>

#include "referee/Matchmaker.h"

using namespace Vorlane;

TEST(SearchQueries, RefuseUnknownTerms) {
    const auto query = SearchQuery::Parse("+properties.mode:ranked +properties.rating:>=-50 +properties.rating:<=250");
    ASSERT_TRUE(query);
    EXPECT_EQ(query->least, -50);
    EXPECT_EQ(query->most, 250);
    EXPECT_TRUE(SearchQuery::Parse("+properties.mode:tournament +properties.tournament:ligue_2026_11"));
    for (const char* text :
         {"", "+properties.mode:friendly", "+properties.mode:tournament", "*",
          "+properties.mode:ranked -properties.rating:>=1", "+properties.mode:ranked +properties.rating:5",
          "+properties.mode:ranked +properties.rating:>=1x", "+properties.mode:ranked +properties.tournament:a",
          "+properties.mode:tournament +properties.tournament:a'b"})
        EXPECT_FALSE(SearchQuery::Parse(text)) << text;
}

TEST(Matchmaking, FindsTheClosestRating) {
    Matchmaker matchmaker;
    const auto search = [&](std::string account, int rating, int window, int protocol = 3, double since = 0) {
        const auto opponent = matchmaker.Search({.id = "t" + account,
                                                 .account = account,
                                                 .mode = "ranked",
                                                 .protocol = protocol,
                                                 .rating = rating,
                                                 .query = {"ranked", "", rating - window, rating + window},
                                                 .since = since});
        return opponent ? opponent->account : "";
    };
    EXPECT_EQ(search("a", 1000, 150), "");
    EXPECT_EQ(search("old", 1000, 300, 2), "");
    // Player b accepts 900 to 1500, which includes a, but a's range ends at 1150.
    EXPECT_EQ(search("b", 1200, 300), "") << "both must accept";
    EXPECT_EQ(search("a", 1000, 300), "b") << "the second search replaces the first";
    EXPECT_EQ(search("far", 1250, 300), "");
    EXPECT_EQ(search("late", 1150, 50, 3, 5), "");
    EXPECT_EQ(search("early", 1050, 50, 3, 4), "");
    // Player c accepts 950 to 1250. Both early and late are 50 away, and early has waited since 4
    // rather than 5; far is 150 away. The fourth search finds nobody, as old has another protocol,
    // so c itself stays on the list.
    for (const char* opponent : {"early", "late", "far", ""}) EXPECT_EQ(search("c", 1100, 150), opponent);
    for (const char* account : {"c", "old"}) matchmaker.RemoveAll(account);
    EXPECT_FALSE(matchmaker.Any());
}

/// Somebody with many accounts could otherwise keep all others apart.
TEST(Matchmaking, IgnoresSearchesThatAcceptNobody) {
    Matchmaker matchmaker;
    const auto search = [&](std::string account, int rating, long long least) {
        return matchmaker
            .Search({.account = account, .mode = "ranked", .rating = rating, .query = {"ranked", "", least}})
            .has_value();
    };
    // The idle players at 1000 are closer to b than a is, 10 points against 20, but they accept
    // nobody below 9000. The search must look past all hundred of them to a.
    EXPECT_FALSE(search("a", 990, 0));
    for (int i = 0; i < 100; ++i) EXPECT_FALSE(search("idle" + std::to_string(i), 1000, 9000));
    EXPECT_TRUE(search("b", 1010, 0));
}
