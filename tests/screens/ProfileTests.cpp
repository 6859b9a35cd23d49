/*
 * Opens the profile window on a signed-in player and compares its texts and picture with the data
 * behind them. Each test changes that data while the window stays open, through the saved profile,
 * the server's outage or the account given to the avatar service, and expects the window to follow
 * by itself.
 */
#include "ScreenFixture.h"
#include "player/AvatarService.h"
#include "social/SocialRoom.h"

namespace Vorlane {
namespace {

class ProfileTest : public ScreenTest {
protected:
    ProfileTest() { RegisterSocialWindows(); }
};

TEST_F(ProfileTest, ShowsNameStatisticsAndDivision) {
    SignIn();
    ProfileData& profile = *The<DataManager>().ProfilActu();
    profile.stats = {2, 3, 1, 4, 8, 15, 17, 10};
    for (int i = 0; i < 13; ++i) profile.AddToHistory({2, i % 4, 5, 1});
    Windows::Open("profile");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Amina_237"));
    EXPECT_TRUE(Shows("38 % de victoires"));
    EXPECT_TRUE(Shows("ARGENT"));
    profile.nickname = "Zoé";
    The<DataManager>().SaveGame();
    Wait(0.1f);
    EXPECT_TRUE(Shows("Zoé"));
    Picture("profile");
    Texts::SetLanguage("DE");
    Wait(0.2f);
    Picture("profile-de");
}

TEST_F(ProfileTest, ShowsOfflineAndRecovers) {
    SignIn();
    ASSERT_TRUE(Finish(Backend::Call("email_link", EmailLink{"amina@example.org", "longenough"})));
    // The outage outlasts the 5 s wait below, so the name must come from data the game already
    // holds.
    server->Hook("down", R"({"seconds":20})");
    Windows::Open("profile");
    Wait(5);
    EXPECT_TRUE(Shows("Amina_237"));
    EXPECT_TRUE(Shows("Hors ligne"));
    EXPECT_FALSE(Shows("SE DÉCONNECTER"));
    Wait(95);  // the server is back after 20 s, the next attempt follows within a minute
    EXPECT_TRUE(Shows("ARGENT"));
    EXPECT_TRUE(Shows("SE DÉCONNECTER"));
}

TEST_F(ProfileTest, ShowsTheCrestOnceThePhotoIsRemoved) {
    SignIn();
    AccountInfo account{.user = {.avatar_url = "https://lh3.googleusercontent.com/amina=s256-c", .google_id = "1"}};
    const auto folder = Resources::CacheFolder() / "pictures";
    std::filesystem::create_directories(folder);
    // The picture is cached under the hash of its address, which lets the avatar service show it
    // without a download.
    ASSERT_TRUE(Display::SavePng(folder / Sha256(account.user.avatar_url), Image32(8, 8)));
    Windows::Open("profile");
    Wait(0.5f);
    // Looks the image up anew each time, so the comparisons see the sprite currently set.
    const auto shown = [] { return Scenes::Find("Blason")->Get<Image>()->GetSprite(); };
    const auto crest = shown();
    The<AvatarService>().Put(account);
    Wait(0.1f);
    EXPECT_NE(shown(), crest);
    EXPECT_TRUE(Shows("PHOTO"));
    account.user.avatar_url.clear();  // removed on another phone
    The<AvatarService>().Put(account);
    Wait(0.1f);
    EXPECT_EQ(shown(), crest);
}

}  // namespace
}  // namespace Vorlane
