/*
 * Checks that the campaign returns to the next stage if there is one, otherwise to the stage just
 * remembered, and that signing in as another player clears it.
 */
#include "../backend/BackendFixture.h"
#include "player/AdventureService.h"

using namespace Vorlane;

TEST_F(BackendFixture, TheCampaignReturnsToTheLastStageOfTheAccount) {
    auto& campaign = The<AdventureService>();
    EXPECT_EQ(Finish(campaign.Refresh()), Outcome::Refusal("coming_soon"));
    for (const auto& [next, back] : {std::pair{"", "ngowoun-2"}, {"ngowoun-3", "ngowoun-3"}}) {
        campaign.Remember({.stage_id = "ngowoun-2", .next_stage_id = next});
        EXPECT_EQ(campaign.ReturnStageId(), back);
    }
    SignIn("bob");
    EXPECT_EQ(campaign.ReturnStageId(), "");
}
