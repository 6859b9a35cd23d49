/*
 * Tests the home page and what starts from it: local matches, the world map, the review request,
 * balances, and behaviour while the server fails or stays silent. Arrive signs in and loads the
 * page; most tests then change something on the server or in a service and look at the screen or
 * at the plan in Matches. Services and settings are shared, so a test that replaces a static hook
 * or the catalogue puts it back at its end.
 */
#include "ScreenFixture.h"
#include "home/HomeRoom.h"
#include "home/HomeScreen.h"
#include "home/LocalMatch.h"
#include "home/LocalMatchWindow.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchCosmetics.h"
#include "match_scene/Matches.h"
#include "match_setup/MatchSetup.h"
#include "player/CollectionService.h"
#include "player/GuideProgress.h"
#include "player/RankedService.h"
#include "player/ResourceDownloads.h"
#include "player/Wallet.h"
#include "telemetry/PlayServices.h"
#include "world_map/WorldMapRoom.h"

using namespace Vorlane;
using Match::Runtime::Matches;

namespace {

class Home : public ScreenTest {
protected:
    Home() {
        Scenes::Register("Navigation", BuildNavigation);
        Scenes::Register("MatchSandbox", [](Scene&) {});
        RegisterHomeWindows();
    }
    void Arrive(const std::string& nickname = "Amina_237") {
        SignIn(nickname);
        Scenes::Load("Navigation");
        Wait(1);
    }
    // Waits after the key so that a closing window is gone before the page is examined.
    void Back() {
        InputSource::Back();
        Wait(0.4f);
    }
    bool AtPlayPage() { return Shows("MATCH CLASSÉ"); }
};

}  // namespace

TEST_F(Home, StartsALocalMatch) {
    Arrive();
    Picture("home");
    Tap("MATCH LOCAL");
    Wait(0.5f);
    Tap("CONTRE L'IA");
    Picture("local");
    ASSERT_TRUE(Windows::Top());
    // Taken before the start, to prove that the poster deals the squad the player was shown.
    const auto squad = The<LocalMatch>().Squad(1);
    // Both clicks come without a frame between them, so the second reaches the button before the
    // scene can change. The plan must still be complete and correct.
    Windows::Top()->Object().FindDeep("Action Jouer")->Get<Button>()->Click();
    Windows::Top()->Object().FindDeep("Action Jouer")->Get<Button>()->Click();
    ASSERT_TRUE(Matches::Expected());
    const auto& plan = Matches::Plan();
    EXPECT_EQ(plan.opponent, Match::OpponentKind::Ai);
    EXPECT_EQ(plan.sides[0].player, "Amina_237");
    EXPECT_EQ(plan.sides[1].teamId, The<DataManager>().ProfilActu()->rencontresActuel.team2Id);
    EXPECT_FALSE(plan.saveResult);
    const auto& dealt = plan.poster->sides[1].squad;
    ASSERT_EQ(dealt.size(), squad.size());
    for (size_t i = 0; i < dealt.size(); ++i) EXPECT_EQ(dealt[i].name, squad[i].card->ShortName());
}

TEST_F(Home, ReplaysTheGuidesPracticeAsANormalMatch) {
    Arrive();
    ASSERT_TRUE(The<LocalMatch>().Start());
    EXPECT_EQ(Matches::Plan().mode, "tutorial");
    // Kept by value because Again replaces the plan; the normal match must aim with less noise
    // than the practice.
    const float practice = Matches::Plan().computer.aimNoiseDegrees;
    // Once every match lesson counts as seen, repeating the same match no longer gives the
    // tutorial mode.
    for (TutorialLesson lesson : TutorialLessons::For(TutorialChapter::Match)) The<GuideProgress>().MarkSeen(lesson);
    Matches::Again();
    EXPECT_EQ(Matches::Plan().mode, "ai");
    EXPECT_LT(Matches::Plan().computer.aimNoiseDegrees, practice);
}

/// The computer's strength depends on it.
TEST_F(Home, KnowsTheLastRatingWithoutAConnection) {
    Arrive();
    Grant(R"("rating":1300)");
    ASSERT_TRUE(Finish(The<RankedService>().Refresh()));
    // A new service object has made no request of its own, so its rating can only come from what
    // the shared one left behind.
    EXPECT_EQ(RankedService().Rating(), 1300) << "as after a restart";
}

TEST_F(Home, ReloadsTheCollectionOnFocus) {
    Arrive();
    auto& mine = The<CollectionService>();
    ASSERT_TRUE(Finish(mine.SetSquad(mine.Squad(), "3-1")));
    InputSource::Focus(false);
    Wait(0.1f);
    // The formation changes on the server while the game has no focus. The collection still holds
    // 3-1, so reading 1-3 proves that regaining focus fetched it again.
    server->Get()->Do([](Work& work) { work.store.Run("UPDATE loadouts SET formation = '1-3'"); });
    InputSource::Focus(true);
    Wait(0.5f);
    EXPECT_EQ(mine.Formation(), "1-3");
}

TEST_F(Home, MatchUsesTheSquadAndItsCosmetics) {
    Arrive();
    Grant(R"("items":[{"id":"player_zibi","qty":1},{"id":"mascot_elephant","qty":1}])");
    auto& mine = The<CollectionService>();
    ASSERT_TRUE(Finish(mine.Refresh()));
    auto squad = mine.Squad();
    squad[1] = "player_zibi";
    ASSERT_TRUE(Finish(mine.SetSquad(squad, "3-1")));
    ASSERT_TRUE(Finish(mine.Equip(CollectionSpace::Mascots, "mascot_elephant")));
    SetUpMatches();
    for (const bool computer : {false, true}) {
        The<LocalMatch>().Choose(computer);
        ASSERT_TRUE(The<LocalMatch>().Start());
        // These are the places of the 3-1 formation saved above: one keeper, three defenders and
        // one attacker. They are listed in squad order, so player i of the lineup can be compared
        // with squad entry i.
        const Match::PionSlotRequest places[] = {{0, Match::PlayerRole::Gardien},
                                                 {1, Match::PlayerRole::Defenseur},
                                                 {2, Match::PlayerRole::Defenseur},
                                                 {3, Match::PlayerRole::Defenseur},
                                                 {4, Match::PlayerRole::Attaquant}};
        const auto lineup = Matches::Plan().sides[0].LineUp(places);
        ASSERT_EQ(lineup.players.size(), squad.size());
        for (size_t i = 0; i < squad.size(); ++i) EXPECT_EQ(lineup.players[i].cardId, squad[i]);
        EXPECT_TRUE(Match::Runtime::MatchCosmetics::For(0).mascot.model);
        EXPECT_FALSE(Match::Runtime::MatchCosmetics::For(1).mascot.model) << "the opponent has no mascot";
    }
}

TEST_F(Home, ALocalMatchIsAgainstWhomItWasBeforeTheRestart) {
    Arrive();
    The<GuideProgress>().Skip();
    for (const bool computer : {true, false}) {
        The<LocalMatch>().Choose(computer);
        // Asks a new object instead of the shared one, so the answer must come from the saved
        // choice. Both values are tried, since one of them could merely be the default.
        EXPECT_EQ(LocalMatch().AgainstComputer(), computer);
    }
}

TEST_F(Home, BackReturnsToThePlayPage) {
    Arrive();
    Tap("MATCH LOCAL");
    Tap("MATCH LOCAL");  // the match is already opening
    Wait(0.4f);
    EXPECT_FALSE(AtPlayPage());
    Back();
    EXPECT_TRUE(AtPlayPage());
    // With no window left to close, another press must keep the player on this page.
    Back();
    EXPECT_TRUE(AtPlayPage());
    Tap("CLASSEMENT");
    Wait(0.4f);
    EXPECT_TRUE(Shows("Bientôt disponible !"));
    EXPECT_TRUE(AtPlayPage());
}

TEST_F(Home, TheMapZoomsWithAStillThumbButNotWithOneThatHoldsThePhone) {
    RegisterWorldMap();
    // The first pass puts the second finger down after 0.2 seconds and must zoom; the second waits
    // 2 seconds, as with a thumb that merely holds the phone, and must not.
    for (const float rests : {0.2f, 2.0f}) {
        Windows::Open("world_map");
        Wait(1.5f);
        const Rect& map = *Windows::Top()->Object().FindDeep("Monde")->Get<Rect>();
        // Corners 0 and 2 are diagonal, so their x distance is the drawn width in pixels and grows
        // with the zoom.
        const auto width = [&] { return map.Corners()[2].x - map.Corners()[0].x; };
        const float before = width();
        const Vec2 thumb = Middle(Find("Ongola")->GetRect()), finger = thumb + Vec2(100, -60);
        InputSource::Touch(1, TouchPhase::Began, thumb);
        Wait(rests);
        InputSource::Touch(2, TouchPhase::Began, finger);
        // The finger moves from 100 to 190 pixels beside the thumb, at a constant height of 60.
        // The distance grows from about 117 to 199, a factor of 1.7, well above the 1.2 asked for
        // below.
        for (int i = 0; i < 10; ++i) {
            Wait(0.02f);
            InputSource::Touch(2, TouchPhase::Moved, finger + float(i) * Vec2(10, 0));
        }
        for (const int lifted : {2, 1}) {
            Wait(0.04f);
            // The finger is lifted where its last move ended, 9 times 10 pixels further on, so
            // that the release adds no movement of its own.
            InputSource::Touch(lifted, TouchPhase::Ended, lifted == 1 ? thumb : finger + Vec2(90, 0));
        }
        Wait(2);
        EXPECT_EQ(width() > 1.2f * before, rests < 1) << rests;
        EXPECT_TRUE(Shows("LE MONDE DE ZEZADOD")) << "no kingdom was tapped";
        Windows::Clear();
    }
}

TEST_F(Home, AsksForAReviewOnlyWithNothingElseOpen) {
    int asked = 0;
    // Stands in for the platform's dialog, counts the requests and answers at once. It refers to a
    // local variable, so it must be removed before the test ends.
    PlayServices::Platform = [&](PlayServices::Dialog, auto answer) { ++asked, answer({"started", ""}); };
    Arrive();
    The<PlayReview>().NoteWin(3);
    Windows::Offer("local");  // like the search after MATCH SUIVANT
    Wait(1);
    EXPECT_TRUE(Windows::Top());
    EXPECT_EQ(asked, 0);
    // The win noted earlier must still count: the request is only put off while a window is open,
    // not dropped.
    Windows::CloseAll();
    Wait(1);
    EXPECT_EQ(asked, 1);
    PlayServices::Platform = nullptr;
}

TEST_F(Home, ShowsANewBalanceAtOnce) {
    Arrive();
    The<Wallet>().SetAfterMatch(9999999, 0);
    Wait(0.7f);
    // The balance is set without asking the server, and the label groups its digits by thousands.
    EXPECT_TRUE(Shows("9 999 999"));
}

TEST_F(Home, OpensWithoutAServer) {
    Arrive();
    // The hook follows Arrive because signing in needs a working server; only the second loading
    // of the page meets the outage.
    server->Hook("down", R"({"seconds":1e9})");
    Scenes::Load("Navigation");
    Wait(30);
    EXPECT_TRUE(AtPlayPage());
    Tap("MATCH LOCAL");
    Wait(0.4f);
    // A local match still needs a full team of five, even though no collection can be fetched.
    EXPECT_EQ(The<LocalMatch>().Squad(0).size(), 5u);

    // Ends the outage and leaves 40 seconds to recover, so that the next part tests a silent
    // server and not the rest of the first failure.
    server->Hook("down", R"({"seconds":0})");
    Wait(40);
    server->Hook("delay", R"({"seconds":3600})");  // the server never answers
    Scenes::Load("Navigation");
    Wait(4);
    EXPECT_TRUE(Scenes::FindFirst<HomeScreen>()->Ready());
}

TEST_F(Home, RetriesARefusedWalletRead) {
    // Set before signing in, so that the refusal hits a wallet read made on arrival. The balance
    // shows … until a later attempt within the next 6 seconds succeeds.
    server->Hook("fail", R"({"procedure":"wallet_read","how":"400"})");
    Arrive();
    EXPECT_TRUE(Shows("…"));
    Wait(6);
    EXPECT_FALSE(Shows("…"));
}

TEST_F(Home, MatchStartsWithoutMissingPictures) {
    // The search text includes the comma after the id, so the new field can be inserted behind it
    // and the JSON stays valid. If the catalogue no longer contains this exact text, find returns
    // npos and replace throws.
    const std::string catalogue = *Resources::Text("Collection/Catalogue.json"), ball = "\"ball_lune\",";
    std::string changed = catalogue;
    CollectionCatalog::Load(changed.replace(changed.find(ball), ball.size(), ball + " \"resourcePackId\": \"balls\","));
    Arrive();
    Grant(R"("items":[{"id":"ball_lune","qty":1}])");
    ASSERT_TRUE(Finish(Backend::Call<CollectionReply>("equip_set", EquipRequest{"ball", "ball_lune"})));
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    SetUpMatches();
    The<LocalMatch>().Start();
    const auto media = Match::Runtime::LoadingCurtain::PrepareMedia();
    // Gives up after 3000 steps of 0.02 seconds, which is one minute of game time, so a download
    // that never ends fails the test instead of hanging it.
    for (int frame = 0; !media.Done() && frame < 3000; ++frame) Wait(0.02f);
    EXPECT_TRUE(media.Succeeded());
    // The preparation has succeeded although the ball's pack isn't there: a missing picture may
    // not hold up a match.
    EXPECT_FALSE(The<ResourceDownloads>().IsReady(*CollectionCatalog::Find("ball_lune")));
    CollectionCatalog::Load(catalogue);
}

/// Whether a text fits into its box at the size at which it is drawn.
static bool Fits(const Label& label) {
    const TextStyle& style = label.Style();
    const Vec2 room = label.GetRect().Size();
    // The scale by which the label shrank its text: drawn at 30 with a style size of 40, it is
    // 0.75.
    const float drawn = label.DrawnSize() / style.size;
    // Such a text is cut to its box by design, so there is nothing to measure.
    if (style.overflow == Overflow::Ellipsis) return true;
    // PreferredSize measures at the style's size, so the width is enlarged first and the height
    // reduced afterwards. At a scale of 0.75, a box 300 wide is measured as 400, and a height of
    // 80 counts as 60. A tenth more than the box is tolerated.
    if (style.wrap) return label.PreferredSize(room.x / drawn).y * drawn <= room.y * 1.1f;
    return label.PreferredSize().x * drawn <= room.x + 2;
}

TEST_F(Home, LongTextsFitInAllLanguages) {
    Windows::Register("ranked", [](SceneObject& object) -> Window& { return object.Add<LocalMatchWindow>(); });
    Arrive("WWWWWWWWWWWWWWWW");
    // Wide letters and seven-digit numbers give the labels their hardest case besides the
    // translations.
    The<DataManager>().ProfilActu()->stats.NbrPoint = 9999999;
    The<DataManager>().OnSaveChanged();
    The<Wallet>().SetAfterMatch(9999999, 9999999);
    The<LocalMatch>().Choose(true);
    for (const auto& [language, english, own] : Texts::Languages) {
        Texts::SetLanguage(language);
        for (auto [width, height] : {std::pair{1600, 720}, {1600, 900}, {1200, 900}}) {
            Display::Resize(width, height);
            // The empty name stands for the page itself, so it is measured before the window
            // covers it.
            for (const char* window : {"", "local"}) {
                if (*window) Windows::Open(window);
                Wait(0.7f);
                world.Draw();  // updates the layout for the new screen size
                for (Label* label : Scenes::FindAll<Label>())
                    EXPECT_TRUE(Fits(*label)) << language << ' ' << width << 'x' << height << ' ' << label->Text();
            }
            // Closed before the next size, because each round has to begin with the bare page.
            Windows::CloseAll();
            Wait(0.5f);
        }
        Picture("home-" + std::string(language));
    }
}
