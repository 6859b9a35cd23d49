/*
 * Drives the ranked, ranking, progress and promotion windows with ratings set on the test server
 * or passed in as JSON, then checks the division rules without any window. The window tests use
 * simulated time: they wait for loading and animation, or press the button that skips them. The
 * last two tests feed plain rating changes to MatchGains and RatingProgress, whose results decide
 * whether a promotion counts and how the bar is drawn.
 */
#include "PeopleFixture.h"
#include "player/RankedService.h"
#include "ranked/MatchGains.h"
#include "ranked/RatingProgress.h"
#include "server/TestHooks.h"

using namespace Vorlane;

namespace {

class Ranked : public People {
protected:
    static MatchGains Victory() {
        // The rating change of 1306 - 1284 = 22 is what the progress window must show as "+22
        // ELO".
        MatchGains gains{.ranked = true, .rating = OnlineRatingChange{0, 1284, 1306, "platine"}};
        const auto& squad = The<CollectionService>().Squad();
        // One pair of values before and after the match for each squad card; the loop below
        // indexes this table by squad position, so the squad may hold at most five cards.
        const std::pair<int, int> xp[] = {{2090, 2128}, {1376, 1411}, {1274, 1304}, {742, 764}, {462, 480}};
        gains.progress.cards.emplace();
        for (size_t i = 0; i < squad.size(); ++i)
            gains.progress.cards->push_back({squad[i], xp[i].first, xp[i].second, i < 2 ? 2 - int(i) : 0});
        gains.progress.pieces = OnlineCurrencyChange{1000, 1120, 120, false};
        gains.progress.billets = OnlineCurrencyChange{0, 2, 2, false};
        return gains;
    }
};

}  // namespace

TEST_F(Ranked, ShowsTheRatingAndTheNextDivision) {
    // Two failed reads keep the rating unknown long enough to see the loading text; the 6 s wait
    // below then covers the retries.
    server->Hook("fail", ToJson(TestHooks::Failure{"ranked_profile", "400", 2}));
    Arrive();
    AddLadder();
    Windows::Open("ranked");
    Wait(0.3f);
    EXPECT_TRUE(Shows("CHARGEMENT DU PROFIL…"));
    EXPECT_FALSE(Shows("ARGENT")) << "nothing is known yet";
    Picture("ranked-unknown");
    Wait(6);
    EXPECT_TRUE(Shows("ARGENT") && Shows("1100") && Shows("Premier match à jouer"));
    Picture("ranked-new");
    Rate(1284);
    ASSERT_TRUE(Finish(The<RankedService>().Refresh()));
    Wait(1.2f);
    EXPECT_TRUE(Shows("OR") && Shows("1284 ELO") && Shows("1300") && Shows("Rang #13") && Shows("24 V · 6 N · 11 D"));
    EXPECT_TRUE(Shows("Nkwenti"));
    Picture("ranked");
    Rate(1760);
    ASSERT_TRUE(Finish(The<RankedService>().Refresh()));
    Wait(1.2f);
    EXPECT_TRUE(Shows("Sommet atteint"));
    Picture("ranked-top");
}

TEST_F(Ranked, ListsAllPlayersOrOnlyFriends) {
    Arrive();
    Windows::Open("ranking");
    Wait(0.6f);
    EXPECT_TRUE(Shows("Aucun joueur classé pour le moment."));
    Picture("ranking-empty");
    AddLadder();
    Rate(1284);
    The<RankedService>().Refresh();
    Windows::Top()->Close();
    Wait(0.5f);
    Windows::Open("ranking");
    Wait(0.9f);
    EXPECT_TRUE(Shows("1912") && Shows("Kwame.XI"));
    EXPECT_TRUE(Shows("Amina_237") && Shows("13"));
    Picture("ranking");
    Befriend("Imani", FriendState::Friends);
    // Only asked, not yet accepted, so this player must be missing from the friends' list.
    Befriend("Tiko", FriendState::Asked);
    Tap("MES AMIS");
    Wait(0.9f);
    EXPECT_TRUE(Shows("Imani"));
    EXPECT_FALSE(Shows("Tiko") || Shows("Nkwenti"));
    EXPECT_TRUE(Windows::Top()->Object().FindDeep("Ligne Imani"))
        << "with few players, those on the podium are listed too";
    Picture("ranking-friends");
}

TEST_F(Ranked, ShowsWhatAMatchEarned) {
    Arrive();
    Windows::Open("progress", ToJson(Victory()));
    Wait(0.5f);
    EXPECT_TRUE(Shows("PASSER"));
    Press("Continuer");  // skips the animation
    Wait(0.1f);
    EXPECT_TRUE(Shows("CONTINUER") && Shows("1306 ELO") && Shows("+22 ELO") && Shows("PROMOTION : PLATINE !"));
    Picture("progress");
    InputSource::Back();
    Wait(0.5f);
    EXPECT_FALSE(Windows::Top());

    MatchGains loss = Victory();
    loss.rating = OnlineRatingChange{0, 1310, 1290, "or"};
    loss.progress.pieces->capped = true;
    loss.progress.billets.reset();
    Windows::Open("progress", ToJson(loss));
    // Nothing is pressed this time, so the animation has to reach its end by itself.
    Wait(3);
    EXPECT_TRUE(Shows("RETOUR EN OR") && Shows("plafond du jour atteint"));
    Picture("progress-loss");
}

TEST_F(Ranked, CelebratesANewDivision) {
    Arrive();
    const std::string about = ToJson(*Victory().rating);
    Windows::Open("promotion", about);
    // Each pair holds the further wait and the total time since opening: 0.2 + 1.1 = 1.3, and so
    // on up to 2.3 s.
    for (const auto& [passed, name] :
         {std::pair{0.2f, "0.2"}, {1.1f, "1.3"}, {0.3f, "1.6"}, {0.3f, "1.9"}, {0.4f, "2.3"}}) {
        Wait(passed);
        // Picture is no use here, because it lets 0.4 s pass for each screen size and would run
        // the animation on.
        if (pictures) {
            world.Draw();
            Display::SavePng(std::string(pictures) + "/promotion-at-" + name + ".png", Display::Capture());
        }
    }
    EXPECT_TRUE(Shows("PASSER"));
    // The first press only ends the animation; the second one, below, closes the window.
    Press("Continuer");
    Wait(0.1f);
    EXPECT_TRUE(Shows("CONTINUER") && Shows("PLATINE") && Shows("1306 ELO"));
    Picture("promotion");
    Press("Continuer");
    Wait(0.5f);
    EXPECT_FALSE(Windows::Top());
}

TEST(Promotion, NeedsARankedMatchAndAHigherDivision) {
    // A promotion needs a ranked match that ends in a higher division: 890 to 905 crosses into
    // one, 880 to 1120 skips one on the way, and 905 to 1090 gains more points than the first but
    // stays where it was.
    for (const auto& [ranked, before, after, promotes] : {std::tuple{true, 890, 905, true},
                                                          {true, 880, 1120, true},
                                                          {true, 905, 1090, false},
                                                          {true, 905, 890, false},
                                                          {true, 650, 850, false},
                                                          {false, 890, 905, false}})
        EXPECT_EQ((MatchGains{ranked, OnlineRatingChange{0, before, after, ""}, {}}.Promotes()), promotes) << before;
}

TEST(RatingBar, StaysInItsDivisionUntilALowerOneIsReached) {
    const auto at = [](int before, int after, int rating) {
        return RatingProgress::StateAt(OnlineRatingChange{0, before, after, ""}, rating);
    };
    // After a rise the bar keeps the old division and stands full, instead of starting over in the
    // new one.
    const auto risen = at(880, 905, 905);
    EXPECT_EQ(risen.division + ">" + risen.next, "bronze>argent");
    EXPECT_TRUE(risen.promoted && risen.now == 1);
    // After a fall the bar belongs to the lower division at once: it starts full, at 905, and
    // shrinks to 890.
    const auto fallen = at(905, 890, 890);
    EXPECT_EQ(fallen.division + ">" + fallen.next, "bronze>argent");
    EXPECT_TRUE(fallen.relegated && fallen.before == 1 && fallen.now < 1);
    EXPECT_EQ(at(650, 680, 680).now, 0) << "below every floor";
    // The highest division has nothing to climb to, so its bar is simply full.
    EXPECT_TRUE(at(1750, 1760, 1760).next.empty() && at(1750, 1760, 1760).now == 1);
}
