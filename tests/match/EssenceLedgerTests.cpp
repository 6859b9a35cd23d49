/*
 * Checks how a side earns essence from the actions of a shot, spends it on powers, and waits for
 * cooldowns. Results are credited in order of turn and shot, and a repeated or older one changes
 * nothing. The fixture supplies the pieces, of which 2 and 3 play for side 0 and 5 and 7 for side
 * 1.
 */
#include "match/EssenceLedger.h"

#include "SimulationFixture.h"

namespace Vorlane::Match {
namespace {

TurnResult Did(int turn, int shot, std::vector<MatchAction> actions, bool rush = false) {
    return {.actions = std::move(actions), .finalRush = rush, .shotIndex = shot, .turnIndex = turn};
}

struct EssenceLedgers : testing::Test {
    SimulationFixture match;
    EssenceLedger ledger;

    void SetUp() override {
        match.Kickoff();
        // Essence belongs to the side, not to the piece: entries 0 and 3 disagree, and side 0
        // starts with 10.
        ledger.Restore(std::vector<PowerProgression>{{0, 10, 0}, {3, 20, 0}, {5, 10, 0}}, {}, {}, 0, false, -1, match);
    }
};

TEST_F(EssenceLedgers, CreditUsefulActionsOnce) {
    const auto [pass, interception, save] = std::array{MatchAction::Pass, MatchAction::Interception, MatchAction::Save};
    struct Case {
        std::vector<MatchAction> actions;
        bool rush;
        int left, right;  // essence of both sides afterwards; both start with 10
    };
    // A pass earns 30, or 38 in the final rush, and an interception 25. The last case earns
    // nothing: a pass to the other side, a pass to oneself, a save by piece 3, an unknown piece
    // and an unknown action.
    const Case cases[] = {
        {{{pass, 3, 2}}, false, 40, 10},
        {{{pass, 3, 2}}, true, 48, 10},
        {{{interception, 7, 2}}, false, 10, 35},
        {{{save, 5, 2}, {interception, 5, 2}}, true, 10, 60},  // a piece earns only once per shot
        {{{pass, 7, 2}, {pass, 3, 3}, {save, 3, 7}, {interception, 42, 2}, {9, 3, 2}}, false, 10, 10}};
    for (const Case& c : cases) {
        // Starts each case from a fresh match and ledger, or the essence and the last credited
        // shot of the previous case would carry over.
        SetUp();
        const TurnResult result = Did(1, 1, c.actions, c.rush);
        ledger.Credit(result, match);
        EXPECT_TRUE(ledger.Credit(result, match).empty());
        EXPECT_TRUE(ledger.Credit(Did(0, 9, c.actions), match).empty()) << "an older turn";
        EXPECT_EQ(ledger.Essence(0), c.left);
        EXPECT_EQ(ledger.Essence(1), c.right);
    }
}

TEST_F(EssenceLedgers, CountPassesUntilTheOtherSideHasTheBall) {
    ledger.Credit(Did(1, 1, {{MatchAction::Pass, 3, 2}}), match);
    EXPECT_EQ(ledger.Credit(Did(1, 2, {{MatchAction::Pass, 2, 3}}), match).at(0).passes, 2);
    EXPECT_TRUE(ledger.HasPassBonus(3));
    ledger.Credit(Did(1, 3, {{MatchAction::Interception, 7, 2}}), match);
    EXPECT_EQ(ledger.PassesInARow(0), 0);
    EXPECT_FALSE(ledger.HasPassBonus(3));
}

TEST_F(EssenceLedgers, AllowOnePowerATurnWithACooldown) {
    ledger = {};
    ledger.Spend(match.Power(PowerId::Eruption, {}, 2));
    // A new ledger gives each side 100, and Eruption costs 40.
    EXPECT_EQ(ledger.Essence(0), 60);
    EXPECT_EQ(ledger.Essence(1), 100);
    EXPECT_FALSE(ledger.CanArm(PowerId::FernVeil, 3, 0, 1)) << "one a turn, whoever carries it";
    EXPECT_TRUE(ledger.CanArm(PowerId::FernVeil, 3, 0, 2));
    EXPECT_FALSE(ledger.CanArm(PowerId::MoabiWall, 3, 0, 2)) << "too dear";
    // Used on turn 1 with a cooldown of 4, Eruption is refused on turn 4 and ready on turn 5.
    EXPECT_FALSE(ledger.CanArm(PowerId::Eruption, 2, 0, 4));
    EXPECT_TRUE(ledger.CanArm(PowerId::Eruption, 2, 0, 5));

    // A phone that reconnects restores the same values.
    EssenceLedger copy;
    copy.Restore(std::vector{ledger.ProgressionOf(2, 0), ledger.ProgressionOf(7, 1)}, {}, {}, 1, false,
                 ledger.LastPowerTurn(), match);
    EXPECT_EQ(copy.Essence(0), 60);
    EXPECT_EQ(copy.Cooldown(2, 1), 4);
    // Piece 3 used nothing, but still waits one turn because the turn of the last power is
    // restored too.
    EXPECT_EQ(copy.Cooldown(3, 1), 1);
}

}  // namespace
}  // namespace Vorlane::Match
