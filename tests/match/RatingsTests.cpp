/*
 * Tests the numbers behind a card, from its five ratings to the physics they drive and the growth
 * that raises them. CardGrowth moves a rating towards a ceiling set by talent, training and
 * temperament; SquadProgression turns experience into a level and a level into rating points. Both
 * favour the stats of the player's role. The expected values pin the limits and the rounding,
 * where a small change would otherwise go unnoticed.
 */
#include "match/Ratings.h"

#include <gtest/gtest.h>

#include "match/CardGrowth.h"
#include "match/SquadProgression.h"

using namespace Vorlane::Match;

static PionRatings All(int rating) {
    return {rating, rating, rating, rating, rating};
}

TEST(Ratings, AFactorRoundsAwayFromZeroAndStaysInBounds) {
    EXPECT_EQ(PionRatings::Default.WithFactor(1), PionRatings::Default);
    // In the last two ratings 0 means "not set" and counts as 50; in the first three it is a real
    // 0. The aim spread and ball strike checks below rest on the same rule.
    EXPECT_EQ((PionRatings{0, 0, 0, 0, 0}).WithFactor(1), (PionRatings{0, 0, 0, 50, 50}));
    // 45 x 1.5 = 67.5 becomes 68, and 100 x 1.3 = 130 is cut to 120. Negative and infinite factors
    // end at the limits 0 and 120.
    for (auto [value, factor, expected] : {std::tuple{45, 1.5f, 68},
                                           {100, 1.3f, 120},
                                           {50, -1.0f, 0},
                                           {50, std::numeric_limits<float>::infinity(), 120}})
        EXPECT_EQ(PionRatings::Modified(value, factor), expected) << value << " x " << factor;
}

TEST(Ratings, DriveThePhysicsBetweenTheirEndValues) {
    const PionRatings none = All(0), best = All(PionRatings::Reference), unset = {-5, 0, 0, 0, 0};
    EXPECT_FLOAT_EQ(unset.ShotSpeedMultiplier(), 0.85f);
    // This factor runs the other way: a better rating brakes the piece less, from 1.25 down to
    // 0.8.
    EXPECT_FLOAT_EQ(none.DecelerationMultiplier(), 1.25f);
    EXPECT_FLOAT_EQ(none.MassMultiplier(), 0.7f);
    EXPECT_EQ(none.AimSpreadDegrees(), All(50).AimSpreadDegrees());
    EXPECT_EQ(none.BallStrikeMultiplier(), All(50).BallStrikeMultiplier());
    EXPECT_FLOAT_EQ(best.ShotSpeedMultiplier(), 1.15f);
    EXPECT_FLOAT_EQ(best.DecelerationMultiplier(), 0.8f);
    EXPECT_FLOAT_EQ(best.MassMultiplier(), 1.4f);
    EXPECT_FLOAT_EQ(best.AimSpreadDegrees(), 0);
    EXPECT_FLOAT_EQ(best.BallStrikeMultiplier(), 1.15f);
    EXPECT_EQ(All(500).ShotSpeedMultiplier(), All(120).ShotSpeedMultiplier());
    // The spread reaches 0 at Reference and goes on below it, so a caller can receive a negative
    // number.
    EXPECT_LT(All(120).AimSpreadDegrees(), 0);
}

TEST(Ratings, ANameKeepsItsIdentifier) {
    EXPECT_EQ(StableId::FromName(""), 0);
    EXPECT_EQ(StableId::FromName("a"), 1678518572);
    // The names with letters outside ASCII also pin how text is read: another encoding would give
    // other identifiers.
    EXPECT_EQ(StableId::FromName("Kévin"), 1518633814);
    EXPECT_EQ(StableId::FromName("Zoé ⚽😀"), 846214411);
}

TEST(CardGrowth, CeilingsFollowTalentTrainingAndTemperament) {
    const PionTalent gifted{15, 15, 15, 15, 15, PionTemperament::Regulier};
    const PionTalent hot{15, 15, 15, 15, 15, PionTemperament::Fougueux};
    const PionTraining full{100, 100, 100, 100, 100};
    for (PionStat stat : AllPionStats) {
        EXPECT_DOUBLE_EQ(CardGrowth::Ceiling(90, gifted, full, stat), 90);
        // No talent costs 9 and no training 6, so 90 becomes 75. The call without training leaves
        // out the 6 and gives 81. From 10 the same deductions would end below zero, so the result
        // stops at 0.
        EXPECT_DOUBLE_EQ(CardGrowth::Ceiling(90, {}, {}, stat), 75);
        EXPECT_DOUBLE_EQ(CardGrowth::Ceiling(90, {}, stat), 81);
        EXPECT_DOUBLE_EQ(CardGrowth::Ceiling(10, {}, {}, stat), 0);
    }
    // Full talent without training gives 84. This temperament adds 3 to Power and takes 3 from
    // Control.
    EXPECT_DOUBLE_EQ(CardGrowth::Ceiling(90, hot, {}, PionStat::Power), 87);
    EXPECT_DOUBLE_EQ(CardGrowth::Ceiling(90, hot, {}, PionStat::Control), 81);
}

TEST(CardGrowth, ALevelRaisesARatingButNeverLowersIt) {
    const PionRatings card{50, 50, 80, 50, 95};
    const PionTalent talent = PionTalent::Average;  // untrained: every rating is limited to 90 - 4.2 - 6 = 79.8
    auto at = [&](int level, int levels) {
        return CardGrowth::Ratings(card, PlayerRole::Attaquant, level, levels, 90, talent, {});
    };
    // Even at the first level 95 is cut to the limit of 90, while 80 stays although its ceiling is
    // 79.8.
    EXPECT_EQ(at(1, 10), (PionRatings{50, 50, 80, 50, 90}));
    EXPECT_EQ(at(4, 10), (PionRatings{60, 55, 80, 55, 90}));  // a third of the way: 59.93, 54.97
    // The role's own stat goes all the way to 79.8, the others half the way, to 64.9; both are
    // then rounded.
    EXPECT_EQ(at(10, 10), (PionRatings{80, 65, 80, 65, 90}));
    // With a single level there is no way to divide up, so it counts as the last one.
    EXPECT_EQ(at(1, 1), at(10, 10));
    EXPECT_EQ(CardGrowth::Potential(card, PlayerRole::Attaquant, 90, talent, {}), at(10, 10));
}

TEST(SquadProgression, LevelsStartWhereTheirExperienceSays) {
    // Level n starts at 10 x n x (n - 1) points: 20, 60 and so on up to 99000 for level 100, the
    // last. Negative experience is level 1 but keeps its debt: from -5 to 20 are 25 points.
    for (auto [xp, level, missing] : {std::tuple{-5, 1, 25},
                                      {0, 1, 20},
                                      {19, 1, 1},
                                      {20, 2, 40},
                                      {60, 3, 60},
                                      {98999, 99, 1},
                                      {99000, 100, 0},
                                      {2000000000, 100, 0}}) {
        EXPECT_EQ(SquadProgression::LevelForXp(xp), level) << xp;
        EXPECT_EQ(SquadProgression::XpToNextLevel(xp), missing) << xp;
    }
    EXPECT_EQ(SquadProgression::XpForLevel(100), 99000);
    EXPECT_EQ(SquadProgression::XpEarned(2, MatchResult::Win), 300);
    EXPECT_EQ(SquadProgression::XpEarned(0, MatchResult::Draw), 60);
    EXPECT_EQ(SquadProgression::XpEarned(0, MatchResult::Loss), 40);
}

TEST(SquadProgression, ALevelFavoursTheRolesOwnStats) {
    // Without a given cap the ratings stop at 99.
    EXPECT_EQ(SquadProgression::Apply(All(98), PlayerRole::Attaquant, 100), All(99));
    EXPECT_EQ(SquadProgression::Apply(All(50), PlayerRole::Gardien, 1), All(50));
    EXPECT_EQ(SquadProgression::Apply(All(50), PlayerRole::Attaquant, 100), (PionRatings{69, 56, 56, 56, 69}));
    EXPECT_EQ(SquadProgression::Apply(All(50), PlayerRole::Defenseur, 100), (PionRatings{56, 69, 56, 56, 56}));
    EXPECT_EQ(SquadProgression::Apply(All(50), PlayerRole::Gardien, 100), (PionRatings{56, 56, 69, 56, 56}));
    // Level 100 adds 19 to the role's own stat and 6 to the others. A cap of 500 does not lift the
    // upper bound of 120, so 129 becomes 120.
    EXPECT_EQ(SquadProgression::Apply(All(110), PlayerRole::Gardien, 100, 500), (PionRatings{116, 116, 120, 116, 116}));
    EXPECT_EQ(SquadProgression::Cap(All(50), -3), All(1));
}
