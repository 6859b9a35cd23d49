// Effects of the game's events: the scorer's card, pass combos, the last seconds, and pieces that return home.

#include "engine/Time.h"
#include "engine/ui/Ui.h"
#include "match_fx/ForestSanctuaryEffect.h"
#include "match_fx/MatchDynamics.h"
#include "match_hud/ActionMarks.h"
#include "match_hud/MatchFinale.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/MatchImpact.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {
namespace {

// Part of a label's text is enough, so a test can look for one word of a longer caption.
bool Shows(const std::string& text) {
    for (const Label* label : Scenes::FindAll<Label>())
        if (label->Text().find(text) != std::string::npos) return true;
    return false;
}

// A setup that puts the named components on the runner's own object. The fold expression adds them
// in the order given, and one that is already there isn't added twice.
template <class... Companions>
Phone::Setup With() {
    return {.tune = [](MatchRunner& runner) { (runner.Object().GetOrAdd<Companions>(), ...); }};
}

}  // namespace

TEST(Atmosphere, ShowsTheScorerUntilPlayGoesOn) {
    // Piece 2 of side 0 shoots both times; only the direction differs. To the right it scores for
    // its side, to the left it puts the ball in its own goal, so side 1 gets the point and the
    // card has the other title.
    for (const auto& [scoringSlot, title] : {std::pair{0, "BUTEUR"}, {1, "CONTRE SON CAMP"}}) {
        Phone phone(With<ActionMarks>());
        World::Use here(phone.world);
        phone.StartPlay();
        phone.GiveTurnTo(0);
        phone.ClearPitch({2});
        phone.Put(2, {scoringSlot ? -6.0f : 6.0f, 0});
        phone.PutBall({scoringSlot ? -7.5f : 7.5f, 0});
        ASSERT_TRUE(phone.Shoot(2, {scoringSlot ? -1.0f : 1.0f, 0}, 0.9f));
        ASSERT_TRUE(phone.RunUntil([&] { return phone.State().phase == MatchPhase::Goal; }, 5));
        phone.Step();
        EXPECT_TRUE(Shows(title));
        ASSERT_TRUE(phone.RunUntil([&] { return phone.State().phase == MatchPhase::Aiming; }, 10));
        // The card gets a moment to go away after aiming has begun again.
        phone.Run(0.3f);
        EXPECT_FALSE(Shows(title));
    }
}

TEST(Atmosphere, ShowsTheScorerBesideTheOtherGoalAlsoAfterHalfTime) {
    for (const bool secondHalf : {false, true}) {
        Phone phone(With<ActionMarks>());
        World::Use here(phone.world);
        phone.StartPlay();
        if (secondHalf) phone.Runner().ChangeEnds();
        // Side 0 scores in both rounds and only the ends differ, so the card has to change sides
        // with them: its x is not negative before the change and negative after it.
        phone.Rules().GoalScored(0, 1);
        const float fromItsEdge = Scenes::Find("Buteur du match")->Get<Rect>()->Where().position.x;
        EXPECT_EQ(fromItsEdge < 0, secondHalf);
    }
}

TEST(Atmosphere, PiecesMoveBackVisibly) {
    Phone phone;
    World::Use here(phone.world);
    phone.StartPlay();
    phone.Put(2, {5, 3});
    phone.Step();
    phone.Arena().ResetAll();
    // Read after the reset, so this is where the body already stands. The distance is measured
    // from the visual root, which must still be more than 3 away after one frame and arrive within
    // a second.
    const Vec2 home = phone.At(2);
    const auto awayFromHome = [&] { return std::abs(phone.Piece(2).visualRoot->Position().x - home.x); };
    phone.Step();
    EXPECT_GT(awayFromHome(), 3) << "its body is there at once, its picture on the way";
    phone.Run(1);
    EXPECT_LT(awayFromHome(), 0.01f);
}

TEST(Atmosphere, TheLastSecondsAreAnnouncedOnceAndNotWhilePaused) {
    Phone phone(With<MatchFinale>());
    World::Use here(phone.world);
    phone.StartPlay();
    EXPECT_FALSE(Shows("SECONDES"));
    // Puts the clock exactly on the edge of the window, which already counts as inside. The
    // announcement comes first and gives way to the lasting "FINALE" caption about three seconds
    // later.
    phone.Rules().State().matchTimeRemaining = phone.Rules().FinalRushWindow();
    phone.Step();
    EXPECT_TRUE(Shows("SECONDES"));
    phone.Run(3.1f);
    EXPECT_TRUE(Shows("FINALE"));
    {
        // Time stands still as long as `menu` lives, that is until the closing brace. The caption
        // hides meanwhile and must come back afterwards.
        const auto menu = TimeScale::Hold(&phone.Runner(), 0);
        phone.Step();
        phone.Step();
        EXPECT_FALSE(Shows("FINALE"));
    }
    phone.Step();
    phone.Step();
    EXPECT_TRUE(Shows("FINALE"));
    // A hit stop also interferes with the time scale, but must not be taken for a pause.
    const auto hit = TimeScale::HitStop(&phone.Runner());
    phone.Step();
    phone.Step();
    EXPECT_TRUE(Shows("FINALE")) << "it flickers at hard hits";
}

TEST(Atmosphere, ThePassBonusIsShownWhileAPieceHasIt) {
    Phone phone(With<ActionMarks>());
    World::Use here(phone.world);
    phone.StartPlay();
    phone.GiveTurnTo(0);
    phone.ClearPitch({2, 3});
    phone.Put(2, {-4, 0});
    phone.PutBall({-3, 0});
    phone.Put(3, {0, 0});
    // Piece 2 plays the ball from -3 to piece 3 at the centre, which earns the bonus. The next
    // shot, by piece 3, uses it up without a new pass, so the caption must go.
    phone.Shoot(2, {1, 0}, 0.5f);
    ASSERT_TRUE(phone.Settle().passReceived);
    phone.Step();
    EXPECT_TRUE(Shows("PASSES × 1 · PRÉCISION +35 %"));
    phone.Shoot(3, {0, 1}, 0.3f);
    phone.Settle();
    phone.Step();
    EXPECT_FALSE(Shows("PRÉCISION"));
}

TEST(Atmosphere, AHitPostIsHeardAndTheCrowdReactsButNotTwiceAtOnce) {
    Phone phone(With<MatchDynamics>());
    World::Use here(phone.world);
    phone.StartPlay();
    int gasps = 0;
    // Counts the crowd's sound alone; the comparison adds 1 or 0.
    SoundManager::Here().Played.Add(&phone.Runner(), [&](std::string_view sound) { gasps += sound == "crowd_oh"; });
    // Reports an impact directly instead of shooting, so that place and strength are exact. At x =
    // 10 only z differs: 1.9 and -1.9 are the two posts, 4.5 is beyond them.
    const auto hit = [&](float z) {
        phone.Runner().Shot().ReportImpact(
            {.point = {10, 0.3f, z}, .strength = 0.6f, .involvesBall = true, .involvesScenery = true});
        phone.Run(0.1f);
    };
    hit(4.5f);  // hits the border
    EXPECT_EQ(gasps, 0);
    hit(1.9f);
    // Comes about 0.1 s after the first post and shares its gasp. After three more seconds the
    // crowd is ready to react again, which makes two.
    hit(-1.9f);
    EXPECT_EQ(gasps, 1);
    phone.Run(3);
    hit(1.9f);
    EXPECT_EQ(gasps, 2);
}

TEST(Atmosphere, TheNewestPowerOverThePitchChangesItsEdges) {
    Phone::Setup setup = With<ForestSanctuaryEffect>();
    // Powers are listed by piece: piece 2 plays for side 0 and piece 7 for side 1, so each needs
    // its own side's turn to use one.
    setup.powers[2] = PowerId::ForestSanctuary;
    setup.powers[7] = PowerId::StoneField;
    Phone phone(setup);
    World::Use here(phone.world);
    const auto stands = [](const char* bank) { return Scenes::Find(bank) != nullptr; };
    phone.StartPlay();
    phone.GiveTurnTo(0);
    ASSERT_TRUE(phone.Runner().Powers().Use(2, 3));
    phone.Run(1.5f);
    EXPECT_TRUE(stands("Rive de forêt"));
    EXPECT_FALSE(stands("Rive de pierre"));
    phone.GiveTurnTo(1);
    ASSERT_TRUE(phone.Runner().Powers().Use(7));
    // Long enough for the new edge to be built and for the old one to be gone; the two must not
    // stand together.
    phone.Run(1.5f);
    EXPECT_FALSE(stands("Rive de forêt"));
    EXPECT_TRUE(stands("Rive de pierre"));
}

}  // namespace Vorlane::Match::Runtime
