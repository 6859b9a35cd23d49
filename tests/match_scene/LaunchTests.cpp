/*
 * Checks how a requested match reaches the match scene: the launch request fills the context once,
 * can be repeated or called off, and leaves a way back in the next scene loaded. It also covers
 * the provider that answers when a scene is opened without a request, and the briefing with both
 * teams. All of these keep static state, so the fixture resets what its tests touch, and the
 * briefing test clears its own.
 */
#include <gtest/gtest.h>

#include "engine/World.h"
#include "match/MatchServices.h"
#include "match_hud/MatchDisplays.h"
#include "match_scene/MatchBriefing.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchLaunchRequest.h"
#include "match_scene/OfflineMatchContextProvider.h"

namespace Vorlane::Match::Runtime {
namespace {

class LaunchTest : public testing::Test {
protected:
    LaunchTest() {
        Scenes::Register("LaunchTest", [](Scene&) {});
        AddMatchDisplays();
    }
    ~LaunchTest() override {
        MatchLaunchRequest::CancelPending();
        MatchServices::Reset();
        MatchCompanions::Clear();
        MatchLaunchRequest::PlaceWayBack = nullptr;
    }
    /// How many ways back the new scene has got, before they look around.
    int WaysBackAfterLoading() {
        int ways = 0;
        // The listener writes to a local variable, so it is tied to an owner that ends with this
        // function.
        const EventOwner here;
        Scenes::Loaded().Add(&here, [&](Scene& scene) {
            for (SceneObject* root : scene.Roots()) ways += root->name == "RetourMenuApresMatch";
        });
        Scenes::Load("LaunchTest");
        world.Step(1 / 60.0f);
        return ways;
    }

    World world;
};

TEST_F(LaunchTest, IsAppliedOnceAndCanBeRepeated) {
    MatchContext context;
    EXPECT_FALSE(MatchLaunchRequest::Repeat());
    // Slot 2 is out of range, and the context ends up with slot 0.
    MatchLaunchRequest::Set({.opponent = OpponentKind::LocalHotSeat, .teamNameSlot1 = "Moabi", .localSlot = 2});
    ASSERT_TRUE(MatchLaunchRequest::TryApply(context));
    EXPECT_EQ(context.gameMode, "local_multiplayer");
    EXPECT_EQ(context.teamNameSlot1, "Moabi");
    EXPECT_EQ(context.localSlot, 0);

    EXPECT_FALSE(MatchLaunchRequest::TryApply(context));
    // Repeat brings back a request that was already applied, so TryApply works again;
    // CancelPending forgets that one as well.
    EXPECT_TRUE(MatchLaunchRequest::Repeat());
    EXPECT_TRUE(MatchLaunchRequest::TryApply(context));
    MatchLaunchRequest::CancelPending();
    EXPECT_FALSE(MatchLaunchRequest::Repeat());
}

TEST_F(LaunchTest, PlacesOneWayBackInTheNextSceneOnly) {
    const MatchLaunch launch{.returnScene = "Navigation"};
    MatchLaunchRequest::Set(launch);
    // Asking twice must not leave two ways back, and the first load uses the request up.
    MatchLaunchRequest::Set(launch);
    EXPECT_EQ(WaysBackAfterLoading(), 1);
    EXPECT_EQ(WaysBackAfterLoading(), 0);

    MatchLaunchRequest::Set(launch);
    MatchLaunchRequest::CancelPending();
    EXPECT_EQ(WaysBackAfterLoading(), 0) << "called off";
    MatchLaunchRequest::Set({});
    EXPECT_EQ(WaysBackAfterLoading(), 0) << "the end screen decides";
}

TEST_F(LaunchTest, ASceneOpenedByItselfTellsWhoPlays) {
    SceneObject& object = Scenes::NewObject("Contexte");
    object.Add<OfflineMatchContextProvider>().opponentKind = OpponentKind::LocalHotSeat;
    EXPECT_EQ(MatchServices::BuildContextOrDefault().teamNameSlot0, "Domicile");
    EXPECT_EQ(MatchServices::BuildContextOrDefault().opponentKind, OpponentKind::LocalHotSeat);
    // A pending request wins over the names that the provider would give.
    MatchLaunchRequest::Set({.teamNameSlot0 = "Jengi"});
    EXPECT_EQ(MatchServices::BuildContextOrDefault().teamNameSlot0, "Jengi");
    object.Destroy();
    // Destroying has taken effect after this step, and the component must have taken itself out of
    // the services.
    world.Step(1 / 60.0f);
    EXPECT_FALSE(MatchServices::ContextProvider);

    struct Other : IMatchContextProvider {
        std::optional<MatchContext> BuildContext() override { return {}; }
    };
    const auto metaGame = std::make_shared<Other>();
    MatchServices::ContextProvider = metaGame;
    // A component that finds another provider in place must neither replace it nor clear it when
    // it goes.
    Scenes::NewObject("Contexte").Add<OfflineMatchContextProvider>().Object().Destroy();
    world.Step(1 / 60.0f);
    EXPECT_EQ(MatchServices::ContextProvider, metaGame);
}

TEST(MatchBriefing, KeepsSquadsButForgetsDivisions) {
    const auto emblem = Sprite::Make("emblem", Texture::FromImage("emblem", Image32(1, 1)));
    MatchBriefing::SetSquads({{.name = "Yindé"}}, {});
    MatchBriefing::SetDivisions(emblem, emblem);
    // Set comes after the squads and the divisions: it keeps the former and drops the latter. The
    // 2 passed as the slot comes back as 1.
    MatchBriefing::Set("COUPE", 2, "Jengi", "", nullptr, "Moabi", "", nullptr, "");
    EXPECT_EQ(MatchBriefing::Of(0).squad.size(), 1u);
    EXPECT_FALSE(MatchBriefing::Of(0).division);
    EXPECT_EQ(MatchBriefing::LocalSlot(), 1);
    MatchBriefing::Clear();
    EXPECT_FALSE(MatchBriefing::Ready());
    EXPECT_TRUE(MatchBriefing::Of(0).squad.empty());
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
