#include "ScreenFixture.h"
#include "home/Home.h"
#include "home/LocalMatch.h"
#include "match_scene/MatchBriefing.h"
#include "match_scene/MatchLaunchRequest.h"
#include "player/CollectionService.h"
#include "player/MatchSquads.h"
#include "player/Wallet.h"

using namespace Vorlane;
using Match::Runtime::MatchLaunchRequest;

namespace {

class Home : public ScreenTest {
protected:
    Home() {
        Scenes::Register("Navigation", BuildNavigation);
        Scenes::Register("MatchSandbox", [](Scene&) {});
        RegisterHomeWindows();
        MatchLaunchRequest::CancelPending();
    }
    void Arrive(const std::string& nickname = "Amina_237") {
        SignIn(nickname);
        Scenes::Load("Navigation");
        Pass(1);
    }
    void Back() {
        InputSource::Back();
        Pass(0.4f);
    }
    bool AtPlayPage() { return Shows("MATCH CLASSÉ"); }
};

}  // namespace

TEST_F(Home, LeadsToAMatchInTwoTaps) {
    Arrive();
    Picture("home");
    Tap("MATCH LOCAL");
    Pass(0.5f);
    Tap("CONTRE L'IA");
    Picture("local");
    ASSERT_TRUE(Windows::Top());
    const auto squad = The<LocalMatch>().Squad(1);
    Windows::Top()->Object().FindDeep("Action Jouer")->Get<Button>()->Click();
    Windows::Top()->Object().FindDeep("Action Jouer")->Get<Button>()->Click();
    ASSERT_TRUE(MatchLaunchRequest::Pending());
    const auto& launch = MatchLaunchRequest::Last();
    EXPECT_EQ(launch.opponent, Match::OpponentKind::Ai);
    EXPECT_EQ(launch.playerNameSlot0, "Amina_237");
    EXPECT_EQ(launch.teamIdSlot1, The<DataManager>().ProfilActu()->rencontresActuel.team2Id);
    EXPECT_FALSE(launch.countsForProfile);
    const auto& dealt = Match::Runtime::MatchBriefing::Of(1).squad;
    ASSERT_EQ(dealt.size(), squad.size());
    for (size_t i = 0; i < dealt.size(); ++i) EXPECT_EQ(dealt[i].name, squad[i].card->ShortName());
}

TEST_F(Home, TakesAHurriedPlayerBackToWhereTheyWere) {
    Arrive();
    Tap("MATCH LOCAL");
    Tap("MATCH LOCAL");  // it is on its way already
    Pass(0.4f);
    EXPECT_FALSE(AtPlayPage());
    Back();
    EXPECT_TRUE(AtPlayPage());
    Back();
    EXPECT_TRUE(AtPlayPage());
    Tap("CLASSEMENT");
    Pass(0.4f);
    EXPECT_TRUE(Shows("Bientôt disponible !"));
    EXPECT_TRUE(AtPlayPage());
}

TEST_F(Home, ShowsWhatIsOwnedAsSoonAsItChanges) {
    Arrive();
    The<Wallet>().SetAfterMatch(9999999, 0);
    Pass(0.7f);
    EXPECT_TRUE(Shows("9 999 999"));
}

TEST_F(Home, StillOpensWithoutAServer) {
    Arrive();
    server->Hook("down", R"({"seconds":1e9})");
    Scenes::Load("Navigation");
    Pass(30);
    EXPECT_TRUE(AtPlayPage());
    Tap("MATCH LOCAL");
    Pass(0.4f);
    EXPECT_EQ(The<LocalMatch>().Squad(0).size(), 5u);
}

TEST_F(Home, FitsTheLongestNamesAndNumbers) {
    Arrive("WWWWWWWWWWWWWWWW");
    Texts::SetLanguage("DE");
    The<DataManager>().ProfilActu()->stats.NbrPoint = 9999999;
    The<DataManager>().OnSaveChanged();
    The<Wallet>().SetAfterMatch(9999999, 9999999);
    Pass(1);
    Picture("home-de");
    The<LocalMatch>().againstComputer = true;
    Windows::Open("local");
    Pass(0.5f);
    Picture("local-de");
    // No text may be cut: whatever it says fits its place at the size that it is drawn in.
    for (Label* label : Scenes::FindAll<Label>()) {
        const float needed = label->PreferredSize().x * label->DrawnSize() / label->Style().size;
        if (!label->Style().wrap && label->Style().overflow == Overflow::Show)
            EXPECT_LE(needed, label->GetRect().Size().x + 2) << label->Text();
    }
}
