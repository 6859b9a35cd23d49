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

TEST(Matchmaking, PairsTheClosestRatings) {
    Matchmaker matchmaker;
    const auto search = [&](std::string account, int rating, int window, int protocol = 3, double since = 0) {
        matchmaker.Add({.id = "t" + account,
                        .account = account,
                        .mode = "ranked",
                        .protocol = protocol,
                        .rating = rating,
                        .query = {"ranked", "", rating - window, rating + window},
                        .since = since});
    };
    search("a", 1000, 150);
    search("a", 1000, 300);  // replaces the first search
    search("b", 1200, 300);
    search("old", 1000, 300, 2);
    EXPECT_EQ(matchmaker.Pair().size(), 1u) << "the wider of the two reaches b";
    search("a", 1000, 300);
    search("a", 1000, 150);
    search("b", 1200, 300);
    EXPECT_TRUE(matchmaker.Pair().empty()) << "both must accept";
    search("c", 1100, 150, 3, 5);
    search("d", 1100, 150, 3, 4);
    const auto pairs = matchmaker.Pair();
    ASSERT_EQ(pairs.size(), 1u);
    EXPECT_EQ(pairs[0].first.rating, 1100);
    EXPECT_EQ(pairs[0].second.rating, 1100);
    matchmaker.RemoveAll("a");
    matchmaker.RemoveAll("b");
    matchmaker.RemoveAll("old");
    EXPECT_FALSE(matchmaker.Any());
}
