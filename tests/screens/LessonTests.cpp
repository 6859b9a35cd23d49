/*
 * Checks that the tutorial points at the right things, from the home page through the windows and
 * into a match. The fixture registers all the rooms, effects and scenes that lessons may lead to,
 * then signs in and loads the home page. Learn confirms the open lesson through its button, while
 * other tests perform the requested gesture with touches. Positions are compared in screen pixels,
 * because pieces live in the 3D scene and the guide's panels in the interface.
 */
#include "ScreenFixture.h"
#include "collection/CollectionRoom.h"
#include "engine/Renderers.h"
#include "guide/GestureHand.h"
#include "guide/GuideRoom.h"
#include "guide/PassAim.h"
#include "home/HomeRoom.h"
#include "home/LocalMatch.h"
#include "match_fx/MatchEffects.h"
#include "match_hud/MatchDisplays.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/MatchScript.h"
#include "match_scene/PionView.h"
#include "match_setup/MatchSetup.h"
#include "player/CollectionService.h"
#include "player/GuideProgress.h"
#include "ranked/RankedRoom.h"
#include "scenes/Scenes.h"
#include "shop/ShopRoom.h"
#include "social/SocialRoom.h"
#include "ui/Spotlight.h"

using namespace Vorlane;
using namespace Vorlane::Match::Runtime;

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
        AddMatchEffects();
        AddMatchDisplays();
        SetUpMatches();
        Scenes::Register("MatchSandbox", BuildMatchSandbox);
        SignIn();
        Scenes::Load("Navigation");
        Wait(2);
    }
    /// Checks whether the open lesson highlights something on the screen, then confirms it.
    void Learn(TutorialLesson lesson, bool frames) {
        // The lesson needs time to appear after a window opens or the previous lesson ends. A
        // failed ASSERT in this helper leaves only the helper, so the calling test goes on.
        Wait(1);
        const SceneObject* guide = Scenes::Find("Tutoriel");
        ASSERT_TRUE(guide) << "lesson " << int(lesson);
        const SceneObject* veil = guide->FindDeep("Voile");
        // A hidden veil counts as no highlight, even if its spotlight still has a frame.
        EXPECT_EQ(veil->Active() && veil->Get<Spotlight>()->Framed(), frames) << "lesson " << int(lesson);
        guide->FindDeep("Suivant")->Get<Button>()->Click();
        Wait(0.4f);
        EXPECT_TRUE(The<GuideProgress>().HasSeen(lesson));
    }
    void AwaitFirstTurn() {
        // Polls once a second for up to a minute, because the time until the first turn isn't
        // fixed.
        for (int i = 0; i < 60 && !Shows("SÉLECTIONNE UN PION"); ++i) Wait(1);
        ASSERT_TRUE(Shows("SÉLECTIONNE UN PION"));
    }
    void Touch(TouchPhase phase, Vec2 pixel) {
        InputSource::Touch(1, phase, pixel);
        Wait(0.3f);
    }
    static ArenaSetup& Arena() { return *Scenes::FindFirst<MatchRunner>()->arena; }
    static Vec2 Seen(const Component& thing) { return Vec2(Camera::Main()->WorldToScreen(thing.Object().Position())); }
    static Area OnScreen(const char* partOfGuide) {
        const auto corners = Scenes::Find("Tutoriel")->FindDeep(partOfGuide)->Get<Rect>()->Corners();
        // Corners 0 and 2 lie diagonally opposite, so their differences are the width and height.
        return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
    }
};

}  // namespace

TEST_F(Lessons, HighlightTheirSubject) {
    using Lesson = TutorialLesson;
    // These lessons come first because they belong to the page without any window; the list below
    // opens one window for each further lesson.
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
        // Lets the closed window disappear, so that the next lesson isn't looked for behind it.
        Wait(0.5f);
    }

    ASSERT_TRUE(The<LocalMatch>().Start());
    AwaitFirstTurn();
    for (TutorialLesson lesson : TutorialLessons::For(TutorialChapter::Match))
        Learn(lesson, lesson == Lesson::Essence || lesson == Lesson::Rules);  // the other lessons highlight nothing
    EXPECT_TRUE(The<DataManager>().ProfilActu()->tutorial.completed);
}

TEST_F(Lessons, AcceptTheHighlightedButtonAndShowTheGesture) {
    Windows::Open("local");
    Wait(1);
    ASSERT_TRUE(Shows("À TOI DE JOUER"));
    // The button lies in the highlighted area, so pressing it starts the match and also counts as
    // having done the lesson.
    Press("Action Jouer");
    AwaitFirstTurn();
    EXPECT_TRUE(The<GuideProgress>().HasSeen(TutorialLesson::Practice));

    const Rect& hand = *Scenes::Find("Geste du guide/Main")->Get<Rect>();
    EXPECT_FALSE(hand.Local().Contains(*hand.ToLocal(Seen(*Arena().Ball())))) << "it would cover the ball";
    // Pixel positions found before the resize no longer hold. The ring must follow and lie within
    // 5 pixels of a piece.
    Display::Resize(1200, 900);  // the phone is unfolded
    Wait(0.5f);
    const Vec2 ring = Middle(*Scenes::Find("Geste du guide/Cercle")->Get<Rect>());
    EXPECT_TRUE(std::ranges::any_of(Living(Arena().pions), [&](const PionView& pion) {
        return Length(Seen(pion) - ring) < 5;
    })) << "it would point at the grass";

    // Gives the start and end pixels of the pull that would shoot piece 3 along x at power 0.6.
    const auto pull = MatchScript::Flick(3, 1, 0, 0.6f);
    Touch(TouchPhase::Began, pull->from);
    ASSERT_TRUE(Shows("VISE ET RELÂCHE"));
    // A drift of less than 4 pixels is a resting finger and not yet an aim, so the hand has to
    // stay until the real pull.
    Touch(TouchPhase::Moved, pull->from + Vec2(3, 2));
    EXPECT_TRUE(Scenes::FindFirst<GestureHand>());
    Touch(TouchPhase::Moved, pull->to);
    EXPECT_FALSE(Scenes::FindFirst<GestureHand>()) << "it would cover the player's own aim";

    InputSource::Focus(false);
    Wait(0.1f);
    // A second save object on the same folder sees only what has been written to disk, so this
    // fails if losing focus doesn't store the progress.
    PlayerSave saved(folder);
    saved.Load();
    EXPECT_TRUE(saved.Data().savedProfiles->tutorial.HasSeen(int(TutorialLesson::Select))) << "the game may be killed";
}

TEST_F(Lessons, DontCoverBallOrPiecesAndFitTheirText) {
    ASSERT_TRUE(The<LocalMatch>().Start());
    AwaitFirstTurn();
    const auto showAgain = [this](const char* language) {
        Texts::SetLanguage(language);
        Wait(0.7f);
    };
    // Checks the centre of each piece against both parts of the guide. With false, only the
    // player's own pieces must stay visible.
    const auto expectInSight = [](bool opponentsToo) {
        for (const char* part : {"Conseil", "Entraîneur"})
            for (const PionView& pion : Living(Arena().pions))
                if (opponentsToo || pion.ownerSlot == 0)
                    EXPECT_FALSE(OnScreen(part).Contains(Seen(pion))) << part << ' ' << pion.pionId;
    };
    // Runs without and with a 40-pixel bar at the bottom, since the inset pushes the guide's
    // panels up towards the pieces.
    for (const float gestureBar : {0.0f, 40.0f}) {
        Display::insets.bottom = gestureBar;
        showAgain("EN");
        expectInSight(true);
    }
    Display::insets = {};

    MatchScript::Put(3, 0, 4);  // a piece where the hint would otherwise move to
    for (const Vec2 spot : {Vec2(0, -5.6f), Vec2(-6.5f, -3.4f), Vec2(2, 4)}) {
        // The id -1 moves the ball. The three spots bring it to different parts of the pitch, so
        // the panels can't pass by always taking the same place.
        MatchScript::Put(-1, spot.x, spot.y);
        // FR is set again in each round even when it is already in use; this makes the guide
        // choose its place anew for the moved ball.
        showAgain("FR");
        for (const char* part : {"Conseil", "Entraîneur"})
            EXPECT_FALSE(OnScreen(part).Contains(Seen(*Arena().Ball()))) << part << ' ' << spot.x << ' ' << spot.y;
        expectInSight(false);
    }

    Scenes::Find("Tutoriel")->FindDeep("Suivant")->Get<Button>()->Click();
    for (const char* language : {"FR", "DE"}) {
        showAgain(language);
        world.Draw();
        Label& words = *Scenes::Find("Tutoriel")->FindDeep("Explication")->Get<Label>();
        // Uses the lowest corner of the drawn letters instead of the label's box, because a text
        // can run out of its box.
        const float lowest = std::ranges::min(words.Vertices(), {}, [](auto& at) { return at.position.y; }).position.y;
        const Rect& strip = *words.GetRect().ParentRect();
        const Vec2 pixel(words.GetRect().LocalToPixels() * Vec4(0, lowest, 0, 1));
        constexpr float rim = 18;  // the panel's edge and its outline
        // Both heights are in the strip's own units. With its lower edge at -60, letters down to
        // -40 leave 20 and pass, while -45 leaves 15 and fails.
        EXPECT_GT(strip.ToLocal(pixel)->y - strip.Local().y, rim) << language;
    }
}

TEST_F(Lessons, PlayersStandAsTheFormationWindowShowsThem) {
    Windows::Open("formation");
    Wait(1);
    std::vector<float> drawn;
    for (int i = 0; i < 5; ++i)
        drawn.push_back(Windows::Top()->Object().FindDeep("Poste " + std::to_string(i))->Get<Rect>()->Corners()[0].y);
    ASSERT_TRUE(The<LocalMatch>().Start());
    AwaitFirstTurn();
    const auto team = Arena().OrderedTeam(0);
    // Compares only who stands higher than player 0, because the window and the 3D camera draw the
    // distances at different scales.
    for (size_t i = 1; i < drawn.size(); ++i)
        EXPECT_EQ(Seen(*team[i]).y > Seen(*team[0]).y, drawn[i] > drawn[0]) << "player " << i;
}

TEST_F(Lessons, ShowAPassThatATeammateCanReceive) {
    // With 3-1 no teammate can take the pass, so no gesture may be shown; with 2-2 one can. Replay
    // makes the lessons appear again for the second match.
    for (const auto& [formation, possible] : {std::pair{"3-1", false}, {"2-2", true}}) {
        SCOPED_TRACE(formation);
        ASSERT_TRUE(Finish(The<CollectionService>().SetSquad(The<CollectionService>().Squad(), formation)));
        The<GuideProgress>().Replay();
        ASSERT_TRUE(The<LocalMatch>().Start());
        AwaitFirstTurn();
        // Lines the opponents 6 to 9 up at x 6, with z at -3, -1, 1 and 3, so that the possible
        // passes are the same in each run.
        for (int id = 6; id < 10; ++id) MatchScript::Put(id, 6, 2 * float(id) - 15);  // otherwise random
        // Confirming these two lessons leads to the one about passing, whose gesture is examined.
        Learn(TutorialLesson::Select, false);
        Learn(TutorialLesson::Shoot, false);
        Wait(1);
        EXPECT_EQ(Scenes::FindFirst<GestureHand>() != nullptr, possible) << "only if a teammate can receive it";
    }
    // The last match of the loop used 2-2, so a pass has to exist here.
    const auto aim = PassAim::Find(*Scenes::FindFirst<MatchRunner>(), false);
    ASSERT_TRUE(aim);
    const auto pull = MatchScript::Flick(aim->pionId, aim->direction.x, aim->direction.z, aim->power);
    Touch(TouchPhase::Began, pull->from);
    Touch(TouchPhase::Moved, pull->to);
    Touch(TouchPhase::Ended, pull->to);
    Wait(3);
    // No button was clicked for this lesson; it counts as seen because the pass was really played.
    EXPECT_TRUE(The<GuideProgress>().HasSeen(TutorialLesson::Pass));
}
