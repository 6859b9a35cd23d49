#include "ScreenFixture.h"
#include "home/HomeRoom.h"
#include "match_hud/MatchDisplays.h"
#include "online/SearchWindow.h"
#include "player/RewardService.h"
#include "scenes/Rooms.h"

using namespace Vorlane;

/// The text height in millimetres on a phone with a 15 cm wide screen.
static float HeightInHand(const Label& label) {
    const Mat4 toPixels = label.GetRect().LocalToPixels();
    return label.DrawnSize() * glm::length(Vec3(toPixels[1])) * 150 / Screen::Size().x;
}

/// Arguments for windows that are empty without one.
static const std::map<std::string, std::string> Abouts{{"card", "player_jengi"},
                                                       {"purchase", "ball_lune"},
                                                       {"progress", R"({"rating":{"before":890,"after":905}})"},
                                                       {"promotion", R"({"before":890,"after":905})"}};

/// Opens the window and checks the size of all its texts.
static void ExpectReadable(World& world, const std::string& name, const std::function<void(float)>& pass) {
    const auto about = Abouts.find(name);
    Windows::Open(name, about == Abouts.end() ? "" : about->second);
    pass(0.6f);
    world.Draw();  // updates the layout for the new screen size
    for (Label* label : Scenes::FindAll<Label>())
        if (!label->Text().empty())
            EXPECT_GT(HeightInHand(*label), 1.9f)
                << name << ' ' << Screen::Size().x << 'x' << Screen::Size().y << ' ' << label->Text();
    Windows::CloseAll();
    pass(0.3f);
}

TEST_F(ScreenTest, TextsAreReadableAtArmsLength) {
    Scenes::Register("Navigation", BuildNavigation);
    RegisterRooms();
    Match::Runtime::AddMatchDisplays();
    SignIn();
    auto& gifts = The<RewardService>();
    ASSERT_TRUE(Finish(gifts.Refresh()));
    ASSERT_TRUE(Finish(gifts.ClaimShown(gifts.OtherPending())));  // otherwise they would cover every window
    Scenes::Load("Navigation");
    Wait(1);
    const auto pass = [this](float seconds) { Wait(seconds); };
    for (const char* language : {"FR", "DE"}) {
        Texts::SetLanguage(language);
        for (auto [width, height] : {std::pair{1600, 720}, {1280, 720}, {1024, 768}}) {
            Display::Resize(width, height);
            for (const std::string& name : Windows::Names())
                if (name != SearchWindow::Name) ExpectReadable(world, name, pass);
        }
    }
    Display::Resize(1600, 720);
    ExpectReadable(world, SearchWindow::Name, pass);  // last, because a search leads to a match
}
