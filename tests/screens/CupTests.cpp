/*
 * Drives the tournament and cup windows against a server that the tests can configure, and
 * compares what appears with what TournamentService holds. The windows are registered before they
 * are opened, and a cup is joined before its entry is used. Tests that need other rules replace
 * the server before signing in, so that the session belongs to the new one.
 */
#include "ScreenFixture.h"
#include "cups/CupsRoom.h"
#include "player/TournamentService.h"
#include "server/Cups.h"

using namespace Vorlane;

TEST_F(ScreenTest, TournamentsReloadWhenOneHasEnded) {
    RegisterCupWindows();
    SignIn();
    const auto league = [] { return The<TournamentService>().Current().tournaments.back(); };
    ASSERT_TRUE(Finish(The<TournamentService>().Refresh()));
    const Tournament old = league();
    // The league has 2.5 seconds left here; adding 4 later puts the clock at least 1.5 seconds
    // past its end.
    now = double(old.end) - 2.5;
    ASSERT_TRUE(Finish(The<TournamentService>().Refresh()));
    Windows::Open("tournaments");
    Wait(0.5f);
    now += 4;
    world.Step(4);  // a long frame skips the second in which the league ends
    Wait(2);
    EXPECT_NE(league().id, old.id);
}

TEST_F(ScreenTest, CupsAnnounceTheServersMatchLengthAndTranslateTeamsByTheirId) {
    RegisterCupWindows();
    ServerOptions options = Options();
    options.settings.matches.rules.match_duration = 90;
    server = ServeInSameFrame(std::move(options));
    Backend::Use(server);
    SignIn();
    auto& cups = The<TournamentService>();
    Finish(cups.Refresh());
    Finish(cups.Join("exhibition_champions"));
    const auto before = std::exchange(Texts::ReadTable, [](const std::string&) -> std::optional<std::string> {
        std::string teams;
        // Each entry begins with a comma because it follows the Cup_GroupTime item. That item
        // isn't passed through Format, so its {0} remains for the window to fill in: 90 seconds
        // become 1 min 30.
        for (int i = 0; i < 15; ++i) teams += Format(R"(,{{"key":"Cup_Team_{0:00}","value":"Team {0}"}})", {i});
        return R"({"items":[{"key":"Cup_GroupTime","value":"GROUPS  {0}"})" + teams + "]}";
    });
    Texts::SetLanguage("EN");
    Windows::Open("cup", "exhibition_champions");
    Wait(0.4f);
    EXPECT_TRUE(Shows("GROUPS  1 min 30"));
    const int opponent = TournamentService::OpponentOf(*cups.Find("exhibition_champions"));
    // Opponent ids count down from -1001: -1001 gives Team 0, and -1015 gives Team 14, the last
    // one in the table.
    EXPECT_TRUE(Shows("Team " + std::to_string(-1001 - opponent)));
    Texts::ReadTable = before;
    Texts::SetLanguage("FR");
}

TEST_F(ScreenTest, ARepeatedCupNamesThePrizesThatTheDaysLimitCuts) {
    RegisterCupWindows();
    ServerOptions options = Options();
    options.settings.matches.pieces_per_day = 40;
    server = ServeInSameFrame(std::move(options));
    Backend::Use(server);
    SignIn();
    auto& cups = The<TournamentService>();
    Finish(cups.Refresh());
    Finish(cups.Join(Cups::Id));
    server->Get()->Do([](Work& work) {
        for (int match = 0; match < 6; ++match) Cups::Count(work, The<BackendSession>().UserId(), 1, 0, "m");
    });
    const CupFormationCall again{Cups::Id, "2-1", cups.Find(Cups::Id)->squad, true};
    ASSERT_TRUE(Finish(Backend::Call<TournamentReply>("cpu_tournament_formation", again)));
    Windows::Open("cup", Cups::Id);
    Wait(0.4f);
    for (const auto& [stage, cut] : {std::pair("group", false), {"quarter", true}, {"semi", true}, {"final", true}})
        EXPECT_EQ(Windows::Top()->Object().FindDeep(std::string("Etape ") + stage)->FindDeep("Plafond") != nullptr, cut)
            << stage;
}

TEST_F(ScreenTest, ACupsFormationKeepsTheSquadOfAnotherPhone) {
    RegisterCupWindows();
    SignIn();
    auto& cups = The<TournamentService>();
    const std::string id = "exhibition_champions";
    Finish(cups.Refresh());
    Finish(cups.Join(id));
    CupFormationCall call{id, "2-1", cups.Find(id)->squad};
    // The swapped squad is sent past TournamentService, as a second phone would do. Saving 0-3 in
    // the window must change the formation without bringing back the older order.
    std::swap(call.squad[1], call.squad[3]);
    ASSERT_TRUE(Finish(Backend::Call<TournamentReply>("cpu_tournament_formation", call)));

    Windows::Open("cup_formation", id);
    Tap("0-3");
    Tap("ENREGISTRER");
    Wait(0.5f);
    EXPECT_EQ(cups.Find(id)->formation, "0-3");
    EXPECT_EQ(cups.Find(id)->squad, call.squad);
}
