#include "ScreenFixture.h"
#include "home/Home.h"
#include "home/LocalMatch.h"
#include "match_scene/MatchLaunchRequest.h"

using namespace Vorlane;

namespace {

class Home : public ScreenTest {
protected:
    Home() {
        Scenes::Register("Navigation", BuildNavigation);
        Scenes::Register("MatchSandbox", [](Scene&) {});
        RegisterHomeWindows();
    }
    void Arrive() {
        SignIn();
        Scenes::Load("Navigation");
        Pass(1);
    }
};

}  // namespace

TEST_F(Home, LeadsToAMatchInTwoTaps) {
    Arrive();
    Picture("home");
    Tap("MATCH LOCAL");
    Pass(0.5f);
    Picture("local");
}
