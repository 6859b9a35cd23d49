#include "ScreenFixture.h"
#include "collection/Collection.h"
#include "guide/Guide.h"
#include "home/Home.h"
#include "home/LocalMatch.h"
#include "match_fx/MatchEffects.h"
#include "match_hud/MatchDisplays.h"
#include "match_setup/MatchSetup.h"
#include "player/GuideProgress.h"
#include "ranked/Ranked.h"
#include "scenes/Scenes.h"
#include "shop/Shop.h"
#include "social/Social.h"
#include "ui/Spotlight.h"

using namespace Vorlane;

namespace {

class Lessons : public ScreenTest {
protected:
    Lessons() {
        Scenes::Register("Navigation", [](Scene& scene) {
            BuildNavigation(scene);
            AddHomeGuide(scene);
        });
        RegisterHomeWindows();
        RegisterCollectionWindows();
        RegisterSocialWindows();
        RegisterRankedWindows();
        RegisterShopWindows();
        RegisterGuide();
        SignIn();
        Scenes::Load("Navigation");
        Pass(2);
    }
    /// Confirms the lesson that is open, after a look at whether it frames something on the screen.
    void Learn(TutorialLesson lesson, bool frames) {
        Pass(1);
        const SceneObject* guide = Scenes::Find("Tutoriel");
        ASSERT_TRUE(guide) << "lesson " << int(lesson);
        const SceneObject* veil = guide->FindDeep("Voile");
        EXPECT_EQ(veil->Active() && veil->Get<Spotlight>()->Framed(), frames) << "lesson " << int(lesson);
        guide->FindDeep("Suivant")->Get<Button>()->Click();
        Pass(0.4f);
        EXPECT_TRUE(The<GuideProgress>().HasSeen(lesson));
    }
};

}  // namespace

TEST_F(Lessons, FrameWhatEachLessonSpeaksOf) {
    using Lesson = TutorialLesson;
    for (TutorialLesson lesson : TutorialLessons::For(TutorialChapter::Navigation)) Learn(lesson, true);
    const struct {
        const char* window;
        TutorialLesson lesson;
        const char* about = "";
    } pages[] = {{"collection", Lesson::Collection},
                 {"card", Lesson::Card, "player_leko"},
                 {"formation", Lesson::Formation},
                 {"draw", Lesson::Draw},
                 {"shop", Lesson::Shop},
                 {"friends", Lesson::Friends},
                 {"ranking", Lesson::Ranking},
                 {"local", Lesson::Practice}};
    for (const auto& page : pages) {
        Windows::Open(page.window, page.about);
        Learn(page.lesson, true);
        Windows::CloseAll();
        Pass(0.5f);
    }

    Match::Runtime::AddMatchEffects();
    Match::Runtime::AddMatchDisplays();
    SetUpMatches();
    Scenes::Register("MatchSandbox", BuildMatchSandbox);
    ASSERT_TRUE(The<LocalMatch>().Start());
    for (int i = 0; i < 60 && !Shows("SÉLECTIONNE UN PION"); ++i) Pass(1);
    for (TutorialLesson lesson : TutorialLessons::For(TutorialChapter::Match))
        Learn(lesson, lesson == Lesson::Essence || lesson == Lesson::Rules);  // the others speak of the pitch
    EXPECT_TRUE(The<DataManager>().ProfilActu()->tutorial.completed);
}
