/*
 * Checks how a rating maps to a division's key, its floor and the next floor. Ratings below 700
 * still count as bronze, whose next floor is then its own, and -1 marks the top. Keys are
 * case-sensitive, and an unknown key serves as its own name.
 */
#include "player/RankedService.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(Division, EveryRatingHasOne) {
    for (const auto& [rating, key, floor, next] : {std::tuple{0, "bronze", 700, 700},
                                                   {899, "bronze", 700, 900},
                                                   {900, "argent", 900, 1100},
                                                   {1250, "or", 1100, 1300},
                                                   {1699, "diamant", 1500, 1700},
                                                   {5000, "legende", 1700, -1}}) {
        EXPECT_EQ(DivisionOf(rating), key) << rating;
        EXPECT_EQ(Division::Floor(rating), floor) << rating;
        EXPECT_EQ(Division::NextFloor(rating), next) << rating;
    }
    EXPECT_EQ(Division::Icon("Bronze"), "");
    EXPECT_EQ(Division::Name("gold"), "gold");
}
