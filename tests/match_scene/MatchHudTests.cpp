// The match's displays: score, clocks, turns, fouls and essence.

#include "engine/InputSource.h"
#include "engine/Preferences.h"
#include "match_fx/MatchFeedback.h"
#include "match_fx/TeamDresser.h"
#include "match_hud/ActionMarks.h"
#include "match_hud/FoulBanner.h"
#include "match_hud/GoalAnnouncement.h"
#include "match_hud/MatchActionHud.h"
#include "match_hud/MatchFinale.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/TeamBadges.h"
#include "match_hud/TurnHud.h"
#include "match_hud/TurnTimerBars.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/MatchImpact.h"
#include "scenes/MatchHudScene.h"
#include "ui/MatchUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {
namespace {

/// Finds "Chrono/Texte": the first active object named "Chrono", then the path below it.
SceneObject* On(const std::string& path) {
    const size_t slash = path.find('/');
    // The search stops at the first object with the right name. If that one lacks the rest of the
    // path, the result is null, even if a later namesake has it. Without a slash, substr(0, npos)
    // compares the whole name.
    for (Rect* rect : Scenes::FindAll<Rect>())
        if (rect->Object().name == path.substr(0, slash))
            return slash == std::string::npos ? &rect->Object() : rect->Object().Find(path.substr(slash + 1));
    return nullptr;
}

// A missing object gives "(nothing)", so a comparison fails with a readable message and no null
// pointer is followed. An object that exists must carry a Label.
std::string TextAt(const std::string& path) {
    const SceneObject* object = On(path);
    return object ? object->Get<Label>()->Text() : "(nothing)";
}

// ---- The goal announcement

TEST(GoalAnnouncementTest, HasTheSameSizeTheSecondTime) {
    World world;
    World::Use here(world);
    Label& label = Ui::Label(Ui::Root("HUD", 100), "But", {.size = 100});
    auto& word = label.AddSibling<GoalAnnouncement>();
    // Holds the greatest height of each playing. Both start at 0, and the second pass reuses the
    // same label, so a size left over from the first would show up as a difference.
    float height[2]{};
    for (float& shown : height) {
        ASSERT_TRUE(word.Play(0));
        while (word.IsPlaying()) {
            world.Step(1 / 60.0f);
            const auto vertices = label.Vertices();
            // The first two vertices span the height of the first letter. The maximum over the
            // frames is kept because the size may change while the word plays, and a frame without
            // vertices is skipped.
            if (!vertices.empty()) shown = std::max(shown, vertices[1].position.y - vertices[0].position.y);
        }
    }
    EXPECT_GT(height[0], 50);
    EXPECT_NEAR(height[1], height[0], 1);
}

// ---- The short freeze at an impact

struct Punch {
    const char* what;
    float strength;
    bool ball, remote, reduced;
    bool stops, shakes;
};

TEST(MatchFeedbackTest, StopsTimeAndShakesForHardHitsOnTheBall) {
    // The rows differ from the first in one respect each. A strength of 0.9 has an effect and 0.75
    // has none, so the limit lies between them. Against another phone the picture still shakes,
    // but time must go on.
    for (const Punch& punch :
         {Punch{"hard", 0.9f, true, false, false, true, true}, Punch{"softer", 0.75f, true, false, false, false, false},
          Punch{"piece on piece", 0.9f, false, false, false, false, false},
          Punch{"against another phone", 0.9f, true, true, false, false, true},
          Punch{"calm game wanted", 0.9f, true, false, true, false, false}}) {
        // Set before the phone is built, so the whole match runs with it, and removed after the
        // loop so that no later test inherits the last row's value.
        Preferences::Set(UiExperiencePreferences::ReducedMotionKey, int(punch.reduced));
        Phone phone({.opponent = punch.remote ? OpponentKind::Remote : OpponentKind::LocalHotSeat});
        World::Use here(phone.world);
        SceneObject& eye = Scenes::NewObject("Caméra");
        eye.SetPosition({0, 0, -20});
        const Camera& camera = eye.Add<Camera>();
        Scenes::NewObject("Ressenti").Add<MatchFeedback>();
        phone.StartPlay();
        phone.Runner().Shot().ReportImpact({.strength = punch.strength, .involvesBall = punch.ball});
        // A single frame is enough: both effects have to be there on the first step after the
        // impact.
        phone.Step();
        EXPECT_EQ(Time::Scale() == 0, punch.stops) << punch.what;
        const Area whole{0, 0, 1, 1}, shown = camera.shown;
        EXPECT_EQ(shown != whole, punch.shakes) << punch.what;
        EXPECT_TRUE(shown.x >= 0 && shown.y >= 0 && shown.XMax() <= 1 && shown.YMax() <= 1)
            << punch.what << ": something beyond the picture comes into sight";
        // Run counts its own frames, so it also advances while the time scale is 0. Half a second
        // has to outlast both the freeze and the shaking.
        phone.Run(0.5f);
        EXPECT_EQ(Time::Scale(), 1) << punch.what;
        EXPECT_EQ(camera.shown, whole) << punch.what << ": the picture stands still again";
    }
    Preferences::Remove(UiExperiencePreferences::ReducedMotionKey);
}

TEST(MatchFeedbackTest, LeavesTheMenusPauseAlone) {
    Phone phone;
    World::Use here(phone.world);
    Scenes::NewObject("Ressenti").Add<MatchFeedback>();
    phone.StartPlay();
    phone.Runner().Shot().ReportImpact({.strength = 1, .involvesBall = true});
    phone.Step();
    // Two parties now want time to stand still. The end of the freeze must not lift the menu's
    // hold, and releasing the menu must not bring the freeze back, hence one check before the
    // release and one after it.
    auto menu = TimeScale::Hold(&phone.Runner(), 0);  // opened during the freeze
    phone.Run(0.5f);
    EXPECT_EQ(Time::Scale(), 0) << "the game runs behind its menu";
    menu.Release();
    phone.Step();
    EXPECT_EQ(Time::Scale(), 1) << "the match is frozen for good";
}

// ---- The scoreboard

TEST(Scoreboard, LightsTheCrestOfTheSideToPlay) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    const auto& glows = Scenes::FindFirst<TeamBadges>()->glows;
    phone.StartPlay();
    for (size_t side : {0, 1}) {
        phone.GiveTurnTo(int(side));
        // Leaves time for the glows to fade over. The side that is not playing must reach exactly
        // 0, not merely become darker.
        phone.Run(0.5f);
        EXPECT_GT(glows[side]->Alpha(), 0.3f);
        EXPECT_EQ(glows[1 - side]->Alpha(), 0);
    }
}

TEST(Scoreboard, ShowsPhotosOnlyInOnlineMatches) {
    const auto face = Ui::Ring();
    for (const auto opponent : {OpponentKind::Remote, OpponentKind::Ai}) {
        // Only side 0 has a photo. Crest 1 must not show it in either kind of match, which would
        // reveal mixed-up sides, and crest 0 may show it only against a remote opponent.
        Phone phone({.opponent = opponent, .plan = {.sides = {Side{.photo = face}}}});
        World::Use here(phone.world);
        phone.Runner().Object().GetOrAdd<TeamDresser>();
        BuildMatchHud(Scenes::Active());
        phone.Run(0.1f);
        const auto& crests = Scenes::FindFirst<MatchHudView>()->crests;
        EXPECT_EQ(crests[0]->GetSprite() == face, opponent == OpponentKind::Remote);
        EXPECT_NE(crests[1]->GetSprite(), face);
    }
}

TEST(Scoreboard, ShowsAGoalAtOnce) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    phone.StartPlay();
    EXPECT_EQ(TextAt("Score/Domicile"), "0");
    // The texts are read without a step in between, so the score has to change within this call
    // and not on the next frame.
    phone.Rules().RegisterGoal(0, 2);
    EXPECT_EQ(TextAt("Score/Domicile"), "1");
    EXPECT_EQ(TextAt("Score/Visiteur"), "0");
    phone.Run(0.5f);
    EXPECT_FALSE(On("Phase")) << "the announcement says it already";
}

TEST(Scoreboard, EnlargesANewScoreForAMoment) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    phone.StartPlay();
    Label& score = *On("Score/Domicile")->Get<Label>();
    const auto height = [&] { return score.Vertices()[1].position.y - score.Vertices()[0].position.y; };
    phone.Rules().RegisterGoal(0, 2);
    // Measured after the goal but before any step: the label already shows the new digit, still at
    // its normal size. Measuring before the goal would compare two different digits.
    const float normal = height();
    phone.Step();
    EXPECT_GT(height(), 1.2f * normal);
    phone.Run(2);
    EXPECT_FLOAT_EQ(height(), normal);
}

TEST(Scoreboard, SaysThatALateGoalEndedTheMatch) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    phone.StartPlay();
    // Time and rule are set before the goal, because they decide what follows it: with no time
    // left and no final possessions, the celebration leads to the end and not to another kick-off.
    phone.Rules().State().matchTimeRemaining = 0;
    phone.Runner().Config().fairFinalPossessions = false;
    phone.Rules().RegisterGoal(0, 2);
    ASSERT_TRUE(phone.RunUntil([&] { return phone.State().phase == MatchPhase::Finished; }, 10));
    EXPECT_EQ(TextAt("Phase"), "TERMINÉ");
}

TEST(Scoreboard, ShowsTheClockForEachEndCondition) {
    struct Case {
        MatchEndCondition ends;
        float timeLeft;
        int turn;
        const char* text;
    };
    // Time is rounded up and stops at zero: 0.4 seconds read 0:01, and -2 read 0:00. The turn
    // number is capped, so turn 23 of 20 reads 20/20. The match is not started here; the values
    // are written straight into the state.
    for (const Case& c :
         {Case{MatchEndCondition::TotalTime, 65, 1, "1:05"}, Case{MatchEndCondition::TotalTime, 0.4f, 1, "0:01"},
          Case{MatchEndCondition::TotalTime, -2, 1, "0:00"}, Case{MatchEndCondition::TurnCount, 60, 0, "COUP 0/20"},
          Case{MatchEndCondition::TurnCount, 60, 23, "COUP 20/20"},
          Case{MatchEndCondition::FirstToGoals, 60, 3, "PREMIER À 5"}}) {
        Phone phone;
        World::Use here(phone.world);
        BuildMatchHud(Scenes::Active());
        phone.Runner().Config().endCondition = c.ends;
        phone.Rules().State().matchTimeRemaining = c.timeLeft;
        phone.Rules().State().turnIndex = c.turn;
        phone.Step();
        EXPECT_EQ(TextAt("Chrono/Texte"), c.text);
    }
}

/// Online, such a match ends after its time, and at a draw the ball's place decides.
TEST(Scoreboard, CountsTheLastMinuteOfAMatchThatGoalsDecide) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    phone.Runner().AddSibling<MatchFinale>();
    phone.StartPlay();
    phone.Rules().externalClock = true;
    phone.Runner().Config().endCondition = MatchEndCondition::FirstToGoals;
    // The last argument is the match time left. After one frame it is still above 60, so the goal
    // target stays on display. After 1.5 more seconds about 59.5 are left, which round up to 1:00,
    // and the notice is due.
    phone.Rules().SyncTurn(phone.State().turnIndex, phone.State().activeSlot, 15, 61);
    phone.Step();
    EXPECT_EQ(TextAt("Chrono/Texte"), "PREMIER À 5");
    EXPECT_FALSE(On("Dernières secondes"));
    phone.Run(1.5f);
    EXPECT_EQ(TextAt("Chrono/Texte"), "1:00");
    EXPECT_EQ(TextAt("Dernières secondes/Annonce"),
              "Si personne ne marque, le camp qui a le ballon dans sa moitié perd.");
    // The notice speaks of a draw only, so a lead of one goal has to remove it on the next frame.
    phone.Rules().SetScores(1, 0);
    phone.Step();
    EXPECT_FALSE(On("Dernières secondes")) << "the leading side wins";
}

/// A shot that rolls when time runs out was its side's last possession.
TEST(Finale, PromisesEachSideAPossessionOnlyWhileSomebodyAims) {
    // Covers the four combinations of clock and rolling shot. The text on display must be the same
    // online and offline, whereas the feedback message is checked offline only.
    for (const bool online : {false, true})
        for (const bool rolls : {false, true}) {
            Phone phone;
            World::Use here(phone.world);
            phone.Runner().AddSibling<MatchFinale>();
            phone.Runner().Config().fairFinalPossessions = true;
            phone.StartPlay();
            phone.Rules().externalClock = online;
            std::string notice;
            phone.Runner().ActionFeedback.Add([&](const std::string& text) { notice = text; });
            // Leaves 0.1 seconds, so the 0.2 seconds run below cross the end of time. A shot at
            // full power is still rolling then, and only the other side's possession remains.
            phone.Rules().SyncTurn(phone.State().turnIndex, phone.State().activeSlot, 15, 0.1f);
            if (rolls) phone.Shoot(2, {1, 0}, 1);
            phone.Run(0.2f);
            if (!online) EXPECT_EQ(notice, rolls ? "DERNIÈRE POSSESSION" : "DERNIÈRE POSSESSION POUR CHAQUE CAMP");
            phone.Run(2);
            EXPECT_EQ(TextAt("Dernières secondes/Annonce"),
                      rolls ? "DERNIÈRE POSSESSION · 6 S" : "DERNIÈRES POSSESSIONS · 6 S PAR CAMP");
        }
}

TEST(Finale, PromisesBothSidesAPossessionWhenAPassIsReceivedAfterTime) {
    Phone phone;
    World::Use here(phone.world);
    phone.Runner().AddSibling<MatchFinale>();
    phone.Runner().Config().fairFinalPossessions = true;
    phone.StartPlay();
    phone.ClearPitch({2, 3});
    // The ball lies at x = -3, between the shooter at -4 and the receiver at 0, with the other
    // pieces out of the way, so a shot along x becomes a pass.
    phone.PutBall({-3, 0});
    phone.Put(2, {-4, 0});
    phone.Put(3, {0, 0});
    // The time has to run out while the ball rolls. As the pass is received, side 0 still has a
    // possession to come, so two are announced; once side 1 is active, only one is left.
    phone.Rules().State().matchTimeRemaining = 0.1f;
    phone.Shoot(2, {1, 0}, 0.5f);
    ASSERT_TRUE(phone.Settle().passReceived);
    phone.Run(2);
    EXPECT_EQ(TextAt("Dernières secondes/Annonce"), "DERNIÈRES POSSESSIONS · 6 S PAR CAMP");
    ASSERT_TRUE(phone.RunUntil([&] { return phone.State().activeSlot == 1; }, 10));
    phone.Step();
    EXPECT_EQ(TextAt("Dernières secondes/Annonce"), "DERNIÈRE POSSESSION · 6 S");
}

TEST(Scoreboard, ShowsTheClockOfTheSideToPlay) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    phone.StartPlay();
    for (int slot : {0, 1}) {
        phone.GiveTurnTo(slot);
        phone.Run(0.3f);
        // The crest has to be active to be found, but its bar is reached by path and may be
        // inactive. That is why Active() is asked and the pointer is not just tested.
        const auto bar = [](const char* team) {
            return On("Écusson " + std::string(team) + "/Temps du tour")->Active();
        };
        EXPECT_EQ(bar("domicile"), slot == 0);
        EXPECT_EQ(bar("visiteur"), slot == 1);
    }
    // The loop ended with side 1, so its bar is the only active one and the short path below finds
    // it. The tolerance covers the time that the step itself takes from the turn.
    phone.Rules().State().turnTimeRemaining = phone.Runner().Config().turnDuration / 2;
    phone.Step();
    EXPECT_NEAR(On("Temps du tour/Remplissage")->Get<Image>()->FillAmount(), 0.5f, 0.01f);
}

// ---- The turn

void Tap(Phone& phone, const char* name) {
    // Clicks the button itself, without going through a touch position, so it works even where a
    // piece would take the touch. The step lets the displays follow.
    On(name)->Get<Button>()->Click();
    phone.Step();
}

TEST(TurnButton, PassesOnTheSecondTapOnly) {
    // The first value is the wait between the taps. After 0.5 seconds the second tap confirms;
    // after 2.5 seconds the question has lapsed, and the tap only asks again.
    for (auto [wait, passes] : {std::pair{0.5f, true}, {2.5f, false}}) {
        Phone phone;
        World::Use here(phone.world);
        TurnHud::Ensure(phone.Runner());
        phone.StartPlay();
        phone.Run(0.3f);
        const int turn = phone.State().turnIndex;
        Tap(phone, "Passer mon tour");
        EXPECT_EQ(phone.State().turnIndex, turn);
        EXPECT_EQ(TextAt("Passer mon tour/Contenu/Texte"), "CONFIRMER ?");
        phone.Run(wait);
        Tap(phone, "Passer mon tour");
        EXPECT_EQ(phone.State().turnIndex > turn, passes) << wait;
    }
}

TEST(TurnButton, NeedsTwoTapsFromTheNextPlayerToo) {
    Phone phone;
    World::Use here(phone.world);
    TurnHud::Ensure(phone.Runner());
    phone.StartPlay();
    phone.Run(0.3f);
    Tap(phone, "Passer mon tour");
    phone.Rules().ForfeitTurn();  // the time runs out before the second tap
    // Read after the forfeit, so that this change of turn is not taken for a pass. The tap below
    // is the next player's first one, whatever the previous player had begun.
    const int turn = phone.State().turnIndex;
    Tap(phone, "Passer mon tour");
    EXPECT_EQ(phone.State().turnIndex, turn);
}

/// With the camera so close that the button covers only a part of a piece.
TEST(TurnButton, LetsAPieceUnderItBeSeenAndGrabbed) {
    Phone phone;
    World::Use here(phone.world);
    TurnHud::Ensure(phone.Runner());
    phone.StartPlay();
    phone.GiveTurnTo(0);
    phone.ClearPitch({2, 7});
    SceneObject& eye = Scenes::NewObject("Caméra");
    eye.SetPosition({0, 12, 0});
    eye.SetRotation(Euler(90, 0, 0));
    const Camera& camera = eye.Add<Camera>();
    const auto& button = *On("Passer mon tour")->Get<Rect>();
    // Corner 0 is kept to prove later that the button does not move aside. Pieces are put under
    // its middle, so that this corner stays uncovered.
    const Vec2 place = button.Corners()[0], middle = (button.Corners()[0] + button.Corners()[2]) / 2.0f;
    const auto onGround = [&](Vec2 pixel) {
        const Camera::Ray ray = camera.ScreenRay(pixel);
        // Follows the ray down to y = 0. From a height of 12 with direction.y = -1, the factor is
        // -12, and subtracting it moves the point 12 units along the ray. The ray must not be
        // horizontal.
        const Vec3 ground = ray.origin - ray.direction * (ray.origin.y / ray.direction.y);
        return Vec2(ground.x, ground.z);
    };
    // Each call first plays half a second, so that fading has ended before the value is read.
    const auto alpha = [&] { return phone.Run(0.5f), button.Get<Plate>()->Alpha(); };
    EXPECT_EQ(alpha(), 1);
    EXPECT_TRUE(UiHits::Any(middle));
    // Piece 2 belongs to the side to play and piece 7 to its opponent. Both make the button fade,
    // but only piece 2 takes the touch away from it.
    for (const int pion : {2, 7}) {
        phone.Put(pion, onGround(middle));
        EXPECT_LT(alpha(), 0.8f) << pion;
        EXPECT_EQ(UiHits::Any(middle), pion != 2) << "the player's own piece can be grabbed";
        EXPECT_TRUE(UiHits::Any(place + 4.0f)) << "beside it, the button can be pressed";
        EXPECT_EQ(button.Corners()[0], place);
        // Clears the button again, so that the next piece is the only one under it.
        phone.Put(pion, {0, 0});
    }
}

TEST(TurnButton, SkipsACelebration) {
    Phone phone;
    World::Use here(phone.world);
    BuildMatchHud(Scenes::Active());
    TurnHud::Ensure(phone.Runner());
    phone.StartPlay();
    phone.Rules().RegisterGoal(0, 2);
    phone.Step();
    EXPECT_EQ(TextAt("Passer mon tour/Contenu/Texte"), "REPRENDRE");
    // Here one tap is enough, unlike when passing a turn: a single click has to end the goal phase
    // and take the announcement away.
    Tap(phone, "Passer mon tour");
    EXPECT_NE(phone.State().phase, MatchPhase::Goal);
    EXPECT_FALSE(On("Annonce de but"));
}

TEST(TurnNotice, WarnsOfATouchOnThePitchWhileTheOpponentAims) {
    Phone phone({.opponent = OpponentKind::Remote});
    World::Use here(phone.world);
    TurnHud::Ensure(phone.Runner());
    phone.StartPlay();
    // Plays a complete tap, with beginning and end in different frames, then waits for the notice
    // to appear and returns how visible it is.
    const auto touch = [&] {
        InputSource::Touch(1, TouchPhase::Began, {300, 300});
        phone.Step();
        InputSource::Touch(1, TouchPhase::Ended, {300, 300});
        phone.Run(0.3f);
        return On("Pas ton tour")->Get<CanvasGroup>()->Alpha();
    };
    // This finger is never lifted. The later taps are therefore not the only touch on the screen,
    // and the notice has to react to them all the same.
    InputSource::Touch(2, TouchPhase::Began, {20, 20});  // a thumb rests on the screen all the time
    phone.GiveTurnTo(0);
    phone.Run(0.3f);
    EXPECT_EQ(touch(), 0);
    phone.GiveTurnTo(1);
    EXPECT_EQ(touch(), 1);
}

// ---- Fouls and essence

TEST(Notices, StandBesideTheBallOnlyIfTheyStayForLong) {
    for (const bool stays : {false, true})
        for (const float width : {560.0f, 1280.0f}) {
            Phone phone;
            World::Use here(phone.world);
            phone.StartPlay();
            phone.ClearPitch({});
            SceneObject& eye = Scenes::NewObject("Caméra");
            eye.SetPosition({0, 12, 0});
            eye.SetRotation(Euler(90, 0, 0));
            const Camera& camera = eye.Add<Camera>();
            Rect& notice = Ui::Group(NoticeColumn::Here(), "Avis", NoticeColumn::Row({width, 60}));
            if (stays) NoticeColumn::Here().KeepOffBall(notice);
            phone.Step();
            const Vec2 rest = notice.Where().position;
            // The ball goes under a point 40 pixels right of the middle. It is surely covered by
            // the notice at first, and one side is nearer than the other for moving clear.
            const Vec2 pixel = (notice.Corners()[0] + notice.Corners()[2]) / 2.0f + Vec2(40, 0);
            const Camera::Ray ray = camera.ScreenRay(pixel);
            const Vec3 ground = ray.origin - ray.direction * (ray.origin.y / ray.direction.y);
            phone.PutBall({ground.x, ground.z});
            phone.Run(0.6f);
            // A lasting notice must uncover the ball, moving little more than half its width
            // sideways and at most 120 down. One that passes soon must not move at all, so its
            // limits are 0.
            EXPECT_EQ(notice.Contains(pixel), !stays) << width;
            const Vec2 way = notice.Where().position - rest;
            EXPECT_LE(std::abs(way.x), stays ? width / 2 + 60 : 0);
            EXPECT_GE(way.y, stays ? -120 : 0) << "it stays near the top";
        }
}

TEST(Notices, StayWhereTheyAppearUnlessTheyLast) {
    Phone phone;
    World::Use here(phone.world);
    phone.StartPlay();
    Rect* rows[4];
    for (Rect*& row : rows) {
        row = &Ui::Group(NoticeColumn::Here(), "Avis", NoticeColumn::Row({400, 60}));
        row->Object().SetActive(false);
    }
    // Only row 2 is announced as lasting, so it alone may move up later. The rows are 60 high and
    // stand 66 apart, which gives the places 0, -66 and -132.
    NoticeColumn::Here().KeepOffBall(*rows[2]);
    const auto show = [&](int row, bool on) {
        rows[row]->Object().SetActive(on);
        phone.Step();
    };
    const auto top = [&](int row) { return rows[row]->Where().position.y; };
    for (const int row : {0, 1, 2}) show(row, true);
    EXPECT_EQ(top(2), -132) << "at once";
    show(0, false);
    phone.Run(0.5f);
    EXPECT_EQ(top(1), -66) << "somebody reads it";
    // Row 0 has left the top place free and row 1 has stayed below it. The new row must fill that
    // gap and not line up at the bottom.
    show(3, true);
    EXPECT_EQ(top(3), 0) << "the highest free row";
    show(1, false);
    phone.Run(0.5f);
    EXPECT_EQ(top(2), -66) << "it lasts, so it makes room for the next ones";
}

TEST(Notices, ShowPiecesThroughAPassChain) {
    Phone phone;
    World::Use here(phone.world);
    phone.Runner().AddSibling<ActionMarks>();
    phone.StartPlay();
    phone.ClearPitch({2, 3});
    phone.PutBall({-3, 0});
    phone.Put(2, {-4, 0});
    phone.Put(3, {0, 0});
    phone.Shoot(2, {1, 0}, 0.5f);
    ASSERT_TRUE(phone.Settle().passReceived);
    SceneObject& eye = Scenes::NewObject("Caméra");
    eye.SetPosition({0, 12, 0});
    eye.SetRotation(Euler(90, 0, 0));
    const Camera& camera = eye.Add<Camera>();
    phone.Run(0.5f);
    const auto& notice = *On("Enchaînement du camp 0")->Get<Image>();
    // Taken once the notice has fully appeared. The piece is then put under its middle and taken
    // away again, and the notice must return to exactly this value.
    const float before = notice.Alpha();
    const auto corners = notice.GetRect().Corners();
    const Camera::Ray ray = camera.ScreenRay((corners[0] + corners[2]) / 2.0f);
    const Vec3 ground = ray.origin - ray.direction * (ray.origin.y / ray.direction.y);
    phone.Put(3, {ground.x, ground.z});
    phone.Run(0.5f);
    EXPECT_LT(notice.Alpha(), before / 2);
    phone.Put(3, {0, 0});
    phone.Run(0.5f);
    EXPECT_EQ(notice.Alpha(), before);
}

TEST(FoulNotice, StartsAgainWithEveryFoul) {
    Phone phone;
    World::Use here(phone.world);
    FoulBanner::Ensure(phone.Runner());
    phone.StartPlay();
    phone.Step();
    const auto shown = [] { return On("Bandeau Faute")->Get<CanvasGroup>()->Alpha(); };
    EXPECT_EQ(shown(), 0);
    // The second foul comes after 1 second and must start the fade from the beginning at once. At
    // 2.5 seconds after it the banner is still full, and at 3.1 it is gone. Counted from the first
    // foul, it would have vanished too early.
    phone.Rules().FoulCommitted(0);
    phone.Run(1);
    phone.Rules().FoulCommitted(1);
    EXPECT_LT(shown(), 0.2f);
    phone.Run(2.5f);
    EXPECT_EQ(shown(), 1);
    phone.Run(0.6f);
    EXPECT_EQ(shown(), 0);
}

/// Shortly before the end, the time may be up before the extra turn.
TEST(FoulNotice, PromisesOnlyTurnsThatWillCome) {
    Phone phone;
    World::Use here(phone.world);
    FoulBanner::Ensure(phone.Runner());
    phone.StartPlay();
    // The time left selects the text: 30 seconds promise the turn, 15 make it conditional, and 0
    // leave the promise out. It is read without a step, so it must be set within the call.
    for (const auto& [left, text] : {std::pair{30.0f, "Adversaire touché avant le ballon · il gagne un tour"},
                                     {15.0f, "Adversaire touché d'abord · il rejoue s'il a le temps"},
                                     {0.0f, "Adversaire touché avant le ballon"}}) {
        phone.Rules().State().matchTimeRemaining = left;
        phone.Rules().FoulCommitted(0);
        EXPECT_EQ(TextAt("Bandeau Faute/Texte"), text);
    }
}

TEST(Essences, EmptyOneAfterAnotherFromTheTop) {
    // The powers are indexed by piece, so the third entry belongs to piece 2, the one that uses
    // its power below.
    Phone phone({.powers = {PowerId::None, PowerId::None, PowerId::MoabiWall}});
    World::Use here(phone.world);
    phone.Runner().AddSibling<MatchActionHud>();
    phone.StartPlay();
    phone.Step();
    const auto charge = [](int unit) {
        const std::string path = "Essences du camp 0/Essence " + std::to_string(unit) + "/Charge";
        // The right anchor is the filled share of the bar, from 0 to 1. The units count from 1,
        // not from 0.
        return On(path)->Get<Rect>()->Where().anchorMax.x;
    };
    for (int unit = 1; unit <= 10; ++unit) EXPECT_EQ(charge(unit), 1) << "full from the first moment: " << unit;
    phone.GiveTurnTo(0);
    ASSERT_TRUE(phone.Runner().Powers().Use(2));
    phone.Run(0.1f);
    // Read while the bars are still moving: the top unit has to sink before unit 8 does.
    EXPECT_LT(charge(10), charge(8));
    phone.Run(1);
    // Each unit stands for 10 points of essence. With 65 points, unit 6 gives 6.5 - 5 = 1.5 and is
    // clamped to 1, unit 7 gives 0.5, and unit 8 gives -0.5 and is clamped to 0.
    for (int unit = 1; unit <= 10; ++unit)
        EXPECT_EQ(charge(unit), Clamp01(float(phone.Runner().Powers().Essence(0)) / 10 - float(unit - 1))) << unit;
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
