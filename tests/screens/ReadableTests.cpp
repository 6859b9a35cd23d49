#include "ScreenFixture.h"
#include "collection/Collection.h"
#include "home/Home.h"
#include "player/RewardService.h"
#include "ranked/Ranked.h"
#include "rewards/Rewards.h"
#include "shop/Shop.h"
#include "social/Social.h"

using namespace Vorlane;

/// In millimetres, on a phone whose screen is 15 cm wide.
static float HeightInHand(const Label& label) {
    const Mat4 toPixels = label.GetRect().LocalToPixels();
    return label.DrawnSize() * glm::length(Vec3(toPixels[1])) * 150 / Screen::Size().x;
}

TEST_F(ScreenTest, TextsAreReadableAtArmsLength) {
    Scenes::Register("Navigation", BuildNavigation);
    RegisterHomeWindows();
    RegisterCollectionWindows();
    RegisterShopWindows();
    RegisterSocialWindows();
    RegisterRewardWindows();
    RegisterRankedWindows();
    SignIn();
    ASSERT_TRUE(Finish(The<RewardService>().ClaimOthers()));  // or they would lie over everything
    Scenes::Load("Navigation");
    Pass(1);
    struct View {
        const char *window, *about = "";
    };
    const View views[] = {{"local"},
                          {"training"},
                          {"collection"},
                          {"card", "player_jengi"},
                          {"card", "ball_lune"},
                          {"formation"},
                          {"downloads"},
                          {"shop"},
                          {"purchase", "ball_lune"},
                          {"draw"},
                          {"draw_odds"},
                          {"draw_pool"},
                          {"settings"},
                          {"profile"},
                          {"account"},
                          {"delete-account"},
                          {"legal"},
                          {"daily"},
                          {"wheel"},
                          {"wheel_odds"},
                          {"ranked"},
                          {"ranking"},
                          {"friends"},
                          {"notifications"},
                          {"progress", R"({"rating":{"before":890,"after":905}})"},
                          {"promotion", R"({"before":890,"after":905})"}};
    for (const char* language : {"FR", "DE"}) {
        Texts::SetLanguage(language);
        for (auto [width, height] : {std::pair{1600, 720}, {1280, 720}, {1024, 768}}) {
            Display::Resize(width, height);
            for (const View& view : views) {
                Windows::Open(view.window, view.about);
                Pass(0.6f);
                world.Draw();  // lays out for the new screen
                for (Label* label : Scenes::FindAll<Label>())
                    if (!label->Text().empty())
                        EXPECT_GT(HeightInHand(*label), 1.9f)
                            << view.window << ' ' << width << 'x' << height << ' ' << label->Text();
                Windows::CloseAll();
                Pass(0.3f);
            }
        }
    }
}
