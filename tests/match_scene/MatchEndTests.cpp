// The result screen after a match, and what its buttons do.

#include "engine/Display.h"
#include "engine/Time.h"
#include "match_hud/MatchEndScreen.h"
#include "match_hud/VictoryCelebration.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchFixture.h"
#include "scenes/MatchHudScene.h"
#include "scenes/Scenes.h"

namespace Vorlane::Match::Runtime {
namespace {

/// A match that can be ended at any time, with its result screen.
struct Finale {
    // `here` makes the phone's world the current one before the screen is added to the active
    // scene. The screen exists before play starts, so it is there for every shot and goal.
    explicit Finale(const Phone::Setup& setup = {.opponent = OpponentKind::Ai}) : phone(setup), here(phone.world) {
        screen = Scenes::Active().Add("Fin du match").Add<MatchEndScreen>();
        phone.StartPlay();
    }

    void End() {
        phone.Rules().EndMatch();
        // Four seconds cover the pause before the window, which lasts over 1.5 s and at most 3.5
        // s, and leave some time for its fade.
        phone.Run(4);
    }

    // Declared before `here`, which refers to its world: members are built in this order and
    // destroyed in reverse.
    Phone phone;
    World::Use here;
    Ref<MatchEndScreen> screen;
};

TEST(MatchEnd, ShowsTheResultAfterADelay) {
    struct Case {
        OpponentKind opponent;
        int localSlot, home, away;
        const char* banner;
        bool celebrated = false;
    };
    // Against the computer the result is told from localSlot, so 3-1 is a defeat for slot 1. Two
    // players on one phone see the winner's name instead, and that win is celebrated whichever
    // slot it belongs to.
    for (const Case& c : {Case{OpponentKind::Ai, 0, 3, 1, "VICTOIRE", true}, Case{OpponentKind::Ai, 1, 3, 1, "DÉFAITE"},
                          Case{OpponentKind::Ai, 0, 0, 0, "MATCH NUL"},
                          Case{OpponentKind::LocalHotSeat, 0, 1, 3, "<B>ROUGE GAGNE !", true},
                          Case{OpponentKind::LocalHotSeat, 0, 2, 2, "MATCH NUL"}}) {
        Finale finale({.opponent = c.opponent, .localSlot = c.localSlot});
        finale.phone.Runner().Context().playerNameSlot1 = "<b>Rouge";  // names are shown as they are, without markup
        finale.phone.Rules().SetScores(c.home, c.away);
        finale.phone.Rules().EndMatch();
        finale.phone.Run(1.5f);
        EXPECT_FALSE(finale.screen->Look().window->Active()) << c.banner;
        ASSERT_TRUE(finale.phone.RunUntil([&] { return finale.screen->Look().window->Active(); }, 2)) << c.banner;
        EXPECT_LT(finale.screen->Look().group->Alpha(), 0.2f) << "it fades in from its first picture on";
        finale.phone.Run(2);
        EXPECT_EQ(finale.screen->Look().result->Text(), c.banner);
        EXPECT_EQ(Scenes::FindFirst<VictoryCelebration>() != nullptr, c.celebrated) << c.banner;
        EXPECT_EQ(finale.screen->Look().score->Text(), std::to_string(c.home) + " - " + std::to_string(c.away));
        for (const Label* label : finale.screen->Look().window->GetAllInChildren<Label>())
            EXPECT_FALSE(label->Style().tags);
    }
}

TEST(MatchEnd, CountsEveryGoalOfASideAsAccuracy) {
    Finale finale;
    Phone& phone = finale.phone;
    ASSERT_TRUE(phone.Shoot(2, {1, 0}, 0.3f));
    phone.Rules().RegisterGoal(0, 2);
    // The next shot needs the aiming phase, so this waits until the goal has been dealt with.
    phone.RunUntil([&] { return phone.State().phase == MatchPhase::Aiming; }, 5);
    ASSERT_TRUE(phone.Shoot(7, {-1, 0}, 0.3f));
    phone.Rules().RegisterGoal(1, 2);  // an own goal, like the next one
    phone.RunUntil([&] { return phone.State().phase == MatchPhase::Aiming; }, 5);
    phone.Rules().RegisterGoal(0, 7);
    finale.End();
    const auto& [home, away] = finale.screen->Look().sides;
    EXPECT_EQ(finale.screen->Look().score->Text(), "2 - 1");
    EXPECT_EQ(home.shots->Text(), "1");
    // Home has two goals from one shot, the second an own goal by piece 7; the share stops at 100
    // % instead of reaching 200 %.
    EXPECT_EQ(home.accuracy->Text(), "100 %");
    EXPECT_EQ(away.accuracy->Text(), "100 %");
    // Pieces are numbered from 1 on the screen, so piece 2 is "Pion 3". An own goal names no
    // scorer, which leaves the other side's list empty in spite of its goal.
    EXPECT_EQ(home.scorers->Object().GetInChildren<Label>()->Text(), "Pion 3");
    EXPECT_TRUE(away.scorers->Object().Children().empty());
}

TEST(MatchEnd, ShowsPointsOnlyWhereTheyCount) {
    for (bool counts : {false, true}) {
        MatchPlan plan;
        // An empty function is enough, since a plan that saves its result is what makes the points
        // count.
        if (counts) plan.saveResult = [](const MatchOutcome&) {};
        Finale finale({.opponent = OpponentKind::Ai, .plan = plan});
        finale.End();
        EXPECT_EQ(finale.screen->Look().reward->Object().Active(), counts);
        // A text shows the reward even where the match doesn't count, and an empty one hides it
        // even where it does.
        finale.screen->SetRewardText("+12");
        EXPECT_TRUE(finale.screen->Look().reward->Object().Active());
        EXPECT_EQ(finale.screen->Look().rewardText->Text(), "+12");
        finale.screen->SetRewardText("");
        EXPECT_FALSE(finale.screen->Look().reward->Object().Active());
    }
}

TEST(MatchEnd, OffersWhatTheLeadHasNext) {
    for (const auto& next : {std::optional<NextMatch>(), {{.caption = "SUIVANT"}}}) {
        Finale finale;
        // Set after the screen was made, so the screen has to ask the lead when the match ends,
        // not when it starts.
        finale.phone.lead->next = next;
        finale.End();
        const SceneObject& button = finale.screen->Look().replayButton->Object();
        EXPECT_EQ(button.Active(), next.has_value());
        if (next) EXPECT_EQ(button.GetInChildren<Label>()->Text(), "SUIVANT");
    }
}

TEST(MatchEnd, HasOneGoldenButtonWhereThereIsOneWayOn) {
    Finale finale;
    Scenes::Register("Navigation", [](Scene&) {});
    finale.phone.lead->home = {.caption = "VOIR MA COUPE"};
    finale.End();
    // With no next match the replay button is hidden, so just the way home is left.
    EXPECT_EQ(finale.screen->Look().buttons->Object().GetAllInChildren<Button>().size(), 1u);
    finale.screen->Look().menuButton->Click();
    finale.phone.Run(0.1f);
    EXPECT_EQ(finale.phone.lead->shownAfterEndScreen, 1);
}

TEST(MatchEnd, WaitsForWhatTheLeadShowsAfterwards) {
    Finale finale;
    Scenes::Register("Navigation", [](Scene&) {});
    finale.End();
    // Only the first of the three clicks may count; otherwise the lead would be asked more than
    // once.
    for (int tap = 0; tap < 2; ++tap) finale.screen->Look().menuButton->Click();
    finale.screen->Look().replayButton->Click();
    finale.phone.Run(1);
    EXPECT_EQ(finale.phone.lead->shownAfterEndScreen, 1);
    EXPECT_FALSE(LoadingCurtain::IsVisible());
    // The way out waits for this task: the curtain is still absent a second after the clicks and
    // there within 0.1 s of its completion.
    finale.phone.lead->afterEndScreen.Complete();
    finale.phone.Run(0.1f);
    EXPECT_TRUE(LoadingCurtain::IsVisible());
}

/// Both buttons must leave the match, even if the game has no menu scene.
TEST(MatchEnd, AlwaysLeadsOn) {
    for (const char* button : {"Menu", "Rejouer"}) {
        World world;
        World::Use here(world);
        int matches = 0;
        Scenes::Register("Match", [&](Scene& scene) {
            // Counts each build of the match scene, so 2 at the end means one new match.
            ++matches;
            BuildMatchSandbox(scene);
        });
        const auto run = [&](float seconds) {
            for (float t = 0; t < seconds; t += Phone::Frame) world.Step(Phone::Frame);
        };
        const auto phase = [] { return Scenes::FindFirst<MatchRunner>()->State().phase; };
        // No scene of that name is registered, so the menu button cannot go back and has to start
        // the match again.
        Matches::Expect({.back = {.scene = "Nulle part"}, .scene = "Match"});
        Scenes::Load("Match");
        run(2);
        Scenes::FindFirst<MatchRunner>()->Simulation().EndMatch();
        run(3);
        for (Button* b : Scenes::FindAll<Button>())
            if (b->Object().name == button) b->Click();
        // Eight seconds leave time for the curtain to load the scene and open.
        run(8);
        EXPECT_EQ(matches, 2) << button;
        EXPECT_NE(phase(), MatchPhase::Finished) << button;
        EXPECT_EQ(Time::Scale(), 1) << button;
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
