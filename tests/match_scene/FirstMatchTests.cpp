// Hints for new players during a match, and what winners see.

#include "engine/Preferences.h"
#include "engine/Time.h"
#include "match_hud/FirstMatchCoach.h"
#include "match_hud/VictoryCelebration.h"
#include "match_scene/MatchFixture.h"
#include "ui/MatchUi.h"

namespace Vorlane::Match::Runtime {
namespace {

class CoachTest : public testing::Test {
protected:
    // The done flag and the suppression hook outlive a test, and either one can keep Ensure from
    // making a coach, so both are put back here.
    ~CoachTest() override {
        Preferences::Remove(FirstMatchCoach::DoneKey);
        FirstMatchCoach::Suppressed = nullptr;
    }
    static bool ShowsHint() {
        const Rect* zone = nullptr;
        for (Rect* rect : Scenes::FindAll<Rect>())
            if (rect->Object().name == "Zone sure du guide") zone = rect;
        // An alpha of 0.9 or less counts as hidden, so a hint that is half faded does not pass;
        // without the zone the answer is false.
        return zone && zone->Get<CanvasGroup>()->Alpha() > 0.9f;
    }
};

TEST_F(CoachTest, TeachesUntilTheFirstShotOfWhoeverPlaysHere) {
    struct Case {
        OpponentKind opponent;
        int shooter;
        bool ends;
    };
    // Against a remote opponent only slot 0 is played here, so the first shot of slot 1 must leave
    // the hints on. In a hot-seat match both slots are, and slot 1 ends them too.
    for (auto [opponent, shooter, ends] : {Case{OpponentKind::Remote, 0, true}, Case{OpponentKind::Remote, 1, false},
                                           Case{OpponentKind::LocalHotSeat, 1, true}}) {
        // The case before may have stored the flag, and Ensure would then return null.
        Preferences::Remove(FirstMatchCoach::DoneKey);
        Phone phone({.opponent = opponent});
        World::Use here(phone.world);
        ASSERT_TRUE(FirstMatchCoach::Ensure(phone.Runner()));
        phone.StartPlay();
        phone.Run(0.4f);
        EXPECT_TRUE(ShowsHint());
        phone.GiveTurnTo(shooter);
        phone.Run(0.4f);
        EXPECT_EQ(ShowsHint(), phone.Runner().IsPlayedHere(shooter));
        EXPECT_FALSE(phone.Shoot(shooter ? 7 : 2, {1, 0}, 2)) << "more than a finger can";
        // A refused shot must teach nothing: power 2 is turned down and the flag stays 0, while
        // the same shot at 0.4 is accepted.
        EXPECT_FALSE(Preferences::Int(FirstMatchCoach::DoneKey, 0));
        EXPECT_TRUE(phone.Shoot(shooter ? 7 : 2, {1, 0}, 0.4f));
        phone.Step();
        EXPECT_EQ(Preferences::Int(FirstMatchCoach::DoneKey, 0), int(ends));
        EXPECT_EQ(FirstMatchCoach::Ensure(phone.Runner()) == nullptr, ends) << "in the next match";
    }
}

TEST_F(CoachTest, IsLeftOutForPlayersWhoAlreadyLearntIt) {
    Phone phone;
    World::Use here(phone.world);
    FirstMatchCoach::Suppressed = [] { return true; };
    EXPECT_FALSE(FirstMatchCoach::Ensure(phone.Runner()));
}

TEST(Celebration, SwellsTheTitleOnceAndCleansUpWhileTimeStandsStill) {
    World world;
    World::Use here(world);
    Rect& stage = Ui::Group(MatchUi::Hud(), "Fenêtre");
    Rect& title = Ui::Group(stage, "Titre");
    // Game time stands still from here to the end of the test, so the swelling and the confetti
    // must run on another clock to pass.
    const auto pause = TimeScale::Hold(&stage, 0);
    const auto run = [&](float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) world.Step(1 / 60.0f);
    };
    VictoryCelebration::Play(stage, &title);
    run(0.3f);
    EXPECT_NEAR(title.Object().LocalScale().x, 1.12f, 0.002f);
    run(0.4f);
    EXPECT_EQ(title.Object().LocalScale().x, 1);
    EXPECT_TRUE(stage.Object().Find("Confettis"));
    run(4);
    EXPECT_FALSE(stage.Object().Find("Confettis"));
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
