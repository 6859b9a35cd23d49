#include "ScreenFixture.h"
#include "player/RankedService.h"
#include "social/LegalWindow.h"
#include "social/Social.h"

namespace Vorlane {
namespace {

class ProfileTest : public ScreenTest {
protected:
    ProfileTest() {
        RegisterSocialWindows();
        Windows::Register<LegalWindow>("ranked");  // any window: divisions only show where there are ranked matches
    }
};

TEST_F(ProfileTest, ShowsWhoThePlayerIs) {
    SignIn();
    ProfileData& profile = *The<DataManager>().ProfilActu();
    profile.stats = {2, 3, 1, 4, 8, 15, 17, 10};
    for (int i = 0; i < 13; ++i) profile.AddToHistory({2, i % 4, 5, 1});
    Windows::Open("profile");
    Pass(0.5f);
    EXPECT_TRUE(Shows("Amina_237"));
    EXPECT_TRUE(Shows("38 % de victoires"));
    EXPECT_TRUE(Shows("ARGENT"));
    profile.nickname = "Zoé";
    The<DataManager>().SaveGame();
    Pass(0.1f);
    EXPECT_TRUE(Shows("Zoé"));
    Picture("profile");
    Texts::SetLanguage("DE");
    Pass(0.2f);
    Picture("profile-de");
}

TEST_F(ProfileTest, SaysThatTheServerIsAwayAndComesBackToIt) {
    SignIn();
    server->Hook("down", R"({"seconds":20})");
    Windows::Open("profile");
    Pass(5);
    EXPECT_TRUE(Shows("Amina_237"));
    EXPECT_TRUE(Shows("Hors ligne"));
    Pass(45);  // it asks after 3, 6, 12 and 24 s
    EXPECT_TRUE(Shows("ARGENT"));
}

}  // namespace
}  // namespace Vorlane
