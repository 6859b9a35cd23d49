/*
 * Plays through the tutorial on the home screen and in its windows, and checks both the visible
 * lesson and the progress stored in the profile. The fixture signs in and loads the scene, so each
 * test starts at the first lesson. Taps go through the guide, which can hold them back, and
 * confirmed or skipped lessons change the stored progress.
 */
#include "ScreenFixture.h"
#include "guide/GuideRoom.h"
#include "home/HomeRoom.h"
#include "player/GuideProgress.h"
#include "player/Wallet.h"
#include "shop/ShopRoom.h"

using namespace Vorlane;

namespace {

class Guide : public ScreenTest {
protected:
    Guide() {
        Scenes::Register("Navigation", [](Scene& scene) {
            BuildNavigation(scene);
            AddHomeGuide(scene);
        });
        RegisterHomeWindows();
        RegisterGuide();
        SignIn();
        Scenes::Load("Navigation");
        Wait(2);
    }
    const TutorialProgress& Stored() { return The<DataManager>().ProfilActu()->tutorial; }
};

constexpr const char *First = "BIENVENUE SUR LE TERRAIN !", *Second = "TON CLUB, TON ÉQUIPE";

}  // namespace

TEST_F(Guide, FollowsThePlayerAndSavesConfirmedLessons) {
    EXPECT_TRUE(Shows(First));
    Tap("SUIVANT", 2);  // a double tap confirms only the first lesson
    Wait(0.5f);
    EXPECT_TRUE(Shows(Second));
    EXPECT_EQ(Stored().lessonsSeen, 1);
    Windows::Open("local");
    Wait(1);
    EXPECT_TRUE(Shows("À TOI DE JOUER"));
    Windows::Open("training");
    Wait(1);
    EXPECT_FALSE(Shows("Passer le tutoriel  ×")) << "this window has no lesson";
    Scenes::Load("Navigation");
    Wait(2);
    EXPECT_TRUE(Shows(Second));
}

TEST_F(Guide, ReplayRestartsTheChapter) {
    Tap("SUIVANT");
    Wait(0.5f);
    EXPECT_TRUE(Shows(Second));
    Windows::Open("tutorial");
    Wait(1.5f);
    EXPECT_TRUE(Shows(First));
}

TEST_F(Guide, OfferedWindowsWaitForTheLessons) {
    // The offer stays pending while lessons run: confirming the first one leaves no window on top,
    // and only skipping the tutorial lets it open.
    Windows::Offer("training");
    Tap("SUIVANT");
    Wait(1);
    EXPECT_TRUE(Shows(Second));
    EXPECT_FALSE(Windows::Top());
    Tap("Passer le tutoriel  ×");
    Wait(1);
    EXPECT_TRUE(Windows::Find("training"));
}

TEST_F(Guide, LessonsBlockTapsOnPaidButtons) {
    RegisterShopWindows();
    // With 5000 pieces in the wallet, a lack of money can't be what keeps the draw from starting.
    Grant(R"("pieces":5000)");
    Finish(The<Wallet>().Refresh());
    Windows::Open("draw");
    Wait(1.5f);
    ASSERT_TRUE(Shows("AGRANDIS TA COLLECTION"));
    // The pixel is kept so that the same spot can be tapped during the lesson and again after it
    // is confirmed.
    const Vec2 price = Middle(*Windows::Top()->Object().FindDeep("Tirer pieces")->Get<Rect>());
    TapAt(price);
    Wait(0.5f);
    EXPECT_FALSE(Windows::Find("draw_card"));
    Tap("×10");
    Wait(0.3f);
    EXPECT_TRUE(Shows("TIRER ×10")) << "what costs nothing stays usable";
    Tap("×1");
    Tap("J’AI COMPRIS");
    Wait(0.8f);
    TapAt(price);
    Wait(0.5f);
    EXPECT_TRUE(Windows::Find("draw_card"));
}

TEST_F(Guide, StaysSkippedUntilItIsReplayed) {
    Tap("Passer le tutoriel  ×");
    Wait(1);
    EXPECT_FALSE(Shows(First));
    EXPECT_TRUE(Stored().skipped);
    EXPECT_FALSE(The<GuideProgress>().HasUnseenMatchLessons());
    // Skipping leaves no match lesson unseen, yet doesn't count this one as shown; the two
    // questions have different answers.
    EXPECT_FALSE(The<GuideProgress>().WasShown(TutorialLesson::Shoot)) << "the first match still has to teach it";

    // Stored returns a reference into the profile, so the comparison at the end needs a copy.
    const TutorialProgress before = Stored();
    Windows::Open("tutorial");
    Wait(1.5f);
    EXPECT_TRUE(Shows(First));
    Tap("SUIVANT");
    Wait(0.5f);
    EXPECT_TRUE(Shows(Second));
    InputSource::Back();
    Wait(1);
    EXPECT_FALSE(Shows(Second));
    EXPECT_EQ(Stored(), before);
}
