#include <gtest/gtest.h>

#include "engine/Display.h"
#include "match/AllocationCount.h"
#include "match_fx/MatchEffects.h"
#include "match_hud/MatchDisplays.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/MatchScript.h"
#include "scenes/Scenes.h"

namespace Vorlane::Match::Runtime {

/// The complete match scene while a player is aiming.
class SteadyPitch : public testing::TestWithParam<PowerId> {};

TEST_P(SteadyPitch, DrawsLittleAndAllocatesNothing) {
    const PowerId power = GetParam();
    ASSERT_TRUE(Display::Open({.width = 320, .height = 144, .headless = true, .samples = 0}));
    {
        World world;
        World::Use here(world);
        AddMatchEffects();
        AddMatchDisplays();
        RegisterScenes();
        ASSERT_TRUE(Scenes::Load("MatchSandbox"));
        const auto play = [&](int frames) {
            for (int i = 0; i < frames; ++i) world.Step(1 / 60.0f), world.Draw();
        };
        play(1);
        Scenes::FindFirst<MatchRunner>()->Config().turnDuration = 60;  // long enough that no warning sound plays
        play(150);                                                     // the countdown and the displays' animations
        ASSERT_TRUE(Scenes::FindFirst<MatchRunner>()->MyTurnToAim());
        if (power != PowerId::None) {
            ASSERT_TRUE(MatchScript::GivePower(1, power));
            ASSERT_TRUE(MatchScript::UsePower(1));
        }
        for (int i = 0; i < 50; ++i) world.Step(0.2f), world.Draw();  // until the clock has shown every digit once

        const size_t before = AllocationCount();
        play(90);  // the clock keeps running
        EXPECT_EQ(AllocationCount() - before, 0u);
        EXPECT_LE(Display::DrawCalls(), 100);
    }
    Display::Close();
}

INSTANTIATE_TEST_SUITE_P(SteadyMatch, SteadyPitch,
                         testing::Values(PowerId::None, PowerId::ForestSanctuary, PowerId::StoneField));

}  // namespace Vorlane::Match::Runtime
