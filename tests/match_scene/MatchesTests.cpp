// How matches start, each in its own world.

#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchFixture.h"
#include "scenes/Scenes.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {
namespace {

/// A game with two scenes: home and the match.
struct Game {
    // The world is in use only during this constructor. Later code has to enter it again, either
    // through Run or with its own World::Use.
    Game() {
        World::Use here(world);
        Scenes::Register("Navigation", [](Scene&) {});
        Scenes::Register("MatchSandbox", BuildMatchSandbox);
        Scenes::Load("Navigation");
        world.Step(Phone::Frame);
    }
    // Entering the world on each call lets two games take turns, and it also works inside a test
    // that already uses the same world.
    void Run(float seconds) {
        World::Use here(world);
        for (float t = 0; t < seconds; t += Phone::Frame) world.Step(Phone::Frame);
    }
    World world;
};

// The result is dereferenced without a check, so the match scene must be loaded and its world in
// use.
MatchRunner& Pitch() {
    return *Scenes::FindFirst<MatchRunner>();
}

TEST(Matches, OfTwoPhonesHaveNothingInCommon) {
    Game first, second;
    {
        World::Use here(first.world);
        const Side four{.teamId = 1, .club = "Jengi", .formation = Formation{.defenders = 2, .attackers = 1}};
        Matches::Start({.sides = {four, four},
                        .opponent = OpponentKind::LocalHotSeat,
                        .rules = {.matchDuration = 90, .pionsPerSide = 4},
                        .poster = Poster{.title = "COUPE"}});
    }
    {
        World::Use here(second.world);
        // The first side has only a club and the second only a player. The labels checked below
        // show that either one can serve as the name on the display.
        Matches::Start({.sides = {Side{.teamId = 7, .club = "Moabi"}, Side{.teamId = 8, .player = "Awa"}},
                        .localSlot = 1,
                        .poster = Poster{.title = "AMICAL"}});
        EXPECT_EQ(Matches::Plan().poster->title, "AMICAL");
    }
    // Both games advance in turns of 0.1 seconds, 60 times, about 6 seconds each. Running them
    // alternately, rather than one after the other, lets anything shared between them show up as a
    // mix.
    for (int i = 0; i < 60; ++i) first.Run(0.1f), second.Run(0.1f);

    {
        World::Use here(first.world);
        EXPECT_EQ(Pitch().Context().opponentKind, OpponentKind::LocalHotSeat);
        EXPECT_EQ(Pitch().Context().GetDisplayLabel(1), "Jengi");
        EXPECT_EQ(Pitch().arena->OrderedTeam(0).size(), 4u);
        EXPECT_LE(Pitch().State().matchTimeRemaining, 90);
        EXPECT_TRUE(Pitch().State().IsRunning());
    }
    World::Use here(second.world);
    EXPECT_EQ(Pitch().Context().localSlot, 1);
    EXPECT_EQ(Pitch().Context().GetDisplayLabel(0), "Moabi");
    EXPECT_EQ(Pitch().Context().GetDisplayLabel(1), "Awa");
    // This match asked for no team size and gets five pieces a side, although the other world
    // plays with four at the same time.
    EXPECT_EQ(Pitch().arena->OrderedTeam(0).size(), 5u);
    EXPECT_TRUE(Pitch().State().IsRunning());
    EXPECT_FALSE(LoadingCurtain::IsVisible());
    // The poster was still in the plan right after Start. It has to be gone once the match runs,
    // since the plan would otherwise keep holding its pictures.
    EXPECT_FALSE(Matches::Plan().poster) << "its pictures may go";
}

TEST(Matches, ArePlayedAgainAsTheyWere) {
    Game game;
    World::Use here(game.world);
    Matches::Start({.sides = {Side{.club = "Jengi"}}});
    game.Run(5);
    Matches::Again();
    game.Run(5);
    EXPECT_EQ(Pitch().Context().teamNameSlot0, "Jengi");
    // Loading the scene directly goes around Matches::Start. The earlier plan must not be used
    // again, so the default name appears instead of Jengi.
    Scenes::Load("MatchSandbox");
    game.Run(0.1f);
    EXPECT_EQ(Pitch().Context().teamNameSlot0, "Domicile") << "opened by itself";
    Matches::Leave();
    game.Run(3);
    EXPECT_EQ(Scenes::Active().Name(), "Navigation");
}

/// The player chose to search again, but a gift was shown first and then a friend's challenge was accepted.
TEST(Matches, ForgetWhereToReturnWhenAnotherBegins) {
    struct AnyWindow : Window {
        void Build(Rect&) override {}
    };
    Game game;
    World::Use here(game.world);
    for (const char* name : {"search", "rewards"}) Windows::Register<AnyWindow>(name);
    Windows::Offer("rewards");
    // This asks for the search window on the return home. The Start that follows must drop that
    // wish, while the reward offered before it has to survive.
    Matches::Leave({.window = "search"});
    Matches::Start({});
    Matches::Leave();
    game.Run(3);
    // Opening twice gives a second waiting window its chance too. With a single call, a search
    // window queued behind the rewards would go unnoticed.
    for (int i = 0; i < 2; ++i) Windows::OpenOffered();
    EXPECT_TRUE(Windows::Find("rewards"));
    EXPECT_FALSE(Windows::Find("search"));
    Windows::Clear();
}

/// The loading screen stays until the lead is ready. If the preparation fails, the player returns home.
TEST(Matches, WaitForTheirLead) {
    // Prepare waits on a task that the test completes or fails by hand. A failure is thrown again
    // at co_await, so StartMatch isn't reached.
    struct Slow : MatchLead {
        TaskCompletion<> known;
        Task<> Prepare(MatchRunner& match) override {
            co_await known.GetTask();
            match.StartMatch();
        }
    };
    for (const bool succeeds : {true, false}) {
        Game game;
        World::Use here(game.world);
        // The test keeps its own share of the lead, because it has to settle the task long after
        // the match has been started.
        const auto lead = std::make_shared<Slow>();
        Matches::Start({.lead = lead});
        // Eight seconds is longer than the other tests here give a match to begin, so a curtain
        // that lifted on time alone would be gone by now.
        game.Run(8);
        EXPECT_TRUE(LoadingCurtain::Covers());
        EXPECT_FALSE(Pitch().State().IsRunning());
        succeeds ? lead->known.Complete() : lead->known.Fail(std::runtime_error("nobody there"));
        game.Run(4);
        EXPECT_FALSE(LoadingCurtain::IsVisible());
        EXPECT_EQ(Scenes::Active().Name(), succeeds ? "MatchSandbox" : "Navigation");
    }
}

// A squad that isn't set, one that returns nothing and one that throws all have to end the same
// way: the single requested slot still gets a player.
TEST(Matches, FindPlayersWhenASquadFails) {
    const PionSlotRequest keeper{3, PlayerRole::Gardien};
    Side side{.teamId = 4};
    EXPECT_EQ(side.LineUp({&keeper, 1}).Count(), 1);
    side.squad = [](auto) { return std::nullopt; };
    EXPECT_EQ(side.LineUp({&keeper, 1}).Count(), 1);
    side.squad = [](auto) -> std::optional<MatchLineup> { throw std::runtime_error("no cards"); };
    EXPECT_EQ(side.LineUp({&keeper, 1}).Count(), 1);
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
