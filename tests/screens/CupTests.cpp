#include "ScreenFixture.h"
#include "cups/CupsRoom.h"
#include "player/TournamentService.h"

using namespace Vorlane;

TEST_F(ScreenTest, TournamentsReloadWhenOneHasEnded) {
    RegisterCupWindows();
    SignIn();
    const auto league = [] { return The<TournamentService>().Current().tournaments.back(); };
    ASSERT_TRUE(Finish(The<TournamentService>().Refresh()));
    const Tournament old = league();
    now = double(old.end) - 2.5;
    ASSERT_TRUE(Finish(The<TournamentService>().Refresh()));
    Windows::Open("tournaments");
    Wait(0.5f);
    now += 4;
    world.Step(4);  // a long frame skips the second in which the league ends
    Wait(2);
    EXPECT_NE(league().id, old.id);
}
