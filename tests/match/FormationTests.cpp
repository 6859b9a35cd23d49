/*
 * Checks how formations are read from text, written as labels, fitted to a number of players and
 * turned into roles. Parsing judges only the form of a text, while reading a saved one always ends
 * with a standard formation.
 */
#include "match/Formation.h"

#include <gtest/gtest.h>

using namespace Vorlane::Match;

TEST(Formation, EveryStandardOneComesBackFromItsLabel) {
    for (const Formation& formation : Formation::All()) {
        EXPECT_EQ(Formation::TryParse(formation.Label()), formation);
        EXPECT_EQ(Formation::StandardFromSaved(formation.Label()), formation);
    }
    // A negative count is written as 0, and variant A is left out because it is the default.
    EXPECT_EQ((Formation{-1, 3, "B"}).Label(), "0-3 B");
    EXPECT_EQ((Formation{2, 2, "A"}).Label(), "2-2");
}

// Outer spaces and a small letter are accepted, but not a double space inside or a number too big
// for an int. 5-3 is well formed although it is not standard.
TEST(Formation, ReadsOnlyWellFormedTexts) {
    EXPECT_EQ(Formation::TryParse("  3-1 b "), (Formation{3, 1, "B"}));
    EXPECT_EQ(Formation::TryParse("5-3"), (Formation{5, 3, ""}));
    for (const char* text :
         {"", "  ", "3-1  B", "3-1 D", "0-0", "-1-3", "3-1-0", "3", "a-b", "3-99999999999", "3-1 B C"})
        EXPECT_FALSE(Formation::TryParse(text)) << text;
}

TEST(Formation, FitsASmallerSide) {
    // The number of players includes the goalkeeper: 3 leaves two others, so 4-0 becomes 1-1. A
    // larger side does not stretch the formation, and the variant is kept.
    for (auto [from, players, fitted] : {std::tuple{"4-0", 3, "1-1"},
                                         {"1-3", 3, "1-1"},
                                         {"0-4", 3, "0-2"},
                                         {"3-1", 6, "3-1"},
                                         {"3-1 B", 1, "0-0 B"},
                                         {"3-1 B", 0, "0-0 B"}})
        EXPECT_EQ(Formation::TryParse(from)->Fit(players).Label(), fitted) << from << " for " << players;
}

TEST(Formation, WhateverWasSavedBecomesAStandardOne) {
    // The two largest ints would overflow if added as ints, yet must give the default 2-2.
    for (auto [saved, standard] : {std::pair{"4-1", "3-1"},
                                   {"5-3", "2-2"},
                                   {"2-2 C", "2-2 C"},
                                   {"2-2 A", "2-2"},
                                   {"4-0 B", "2-2"},
                                   {"2147483647-2147483647", "2-2"},
                                   {"n'importe quoi", "2-2"}})
        EXPECT_EQ(Formation::StandardFromSaved(saved).Label(), standard) << saved;
}

// Index 0 is the goalkeeper, 1 to 3 are the three defenders, and 4 is the attacker. A negative
// index also counts as the goalkeeper.
TEST(Formation, GivesEachPieceItsRole) {
    const Formation formation{3, 1, ""};
    EXPECT_EQ(formation.RoleAt(-1), PlayerRole::Gardien);
    EXPECT_EQ(formation.RoleAt(0), PlayerRole::Gardien);
    EXPECT_EQ(formation.RoleAt(1), PlayerRole::Defenseur);
    EXPECT_EQ(formation.RoleAt(3), PlayerRole::Defenseur);
    EXPECT_EQ(formation.RoleAt(4), PlayerRole::Attaquant);
}
