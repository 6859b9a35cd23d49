/*
 * Follows a shot from the finger on the screen to the rolling piece. Touches enter through
 * InputSource, LocalTouchShotSource turns them into a selection and a pull, AimVisual draws the
 * aim, and the runner sends the shot when the finger is lifted. A touch takes effect only in the
 * next step of the phone or world, so the tests alternate between touching and stepping. The later
 * tests call the aiming display directly and compare its predicted line with the shot that is
 * really played. Display size and window focus are shared between tests, so whoever changes them
 * sets them back.
 */
#include <algorithm>
#include <cmath>
#include <random>

#include "engine/Display.h"
#include "engine/Input.h"
#include "engine/InputSource.h"
#include "engine/Time.h"
#include "engine/ui/Ui.h"
#include "match_scene/AimVisual.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/MatchScript.h"
#include "scenes/Scenes.h"

namespace Vorlane::Match::Runtime {
namespace {

/// One phone with the camera above the pitch. Both players share it, unless the test says otherwise.
class Hand : public testing::Test {
protected:
    // A test starts in slot 0's turn with piece 2 at (-3, 0) and the ball out of its way. The last
    // step lets these places take effect before the first touch.
    explicit Hand(OpponentKind opponent = OpponentKind::LocalHotSeat) : opponent(opponent) {
        phone.StartPlay();
        phone.GiveTurnTo(0);
        phone.ClearPitch({2});
        phone.Put(2, {-3, 0});
        phone.PutBall({5, 5});
        phone.Step();
    }

    // Handed to the phone as its tune hook. It builds by hand what a touch passes through: a
    // camera at (0, 20, -8) that looks at the pitch's centre, the aim display, and the source from
    // which the runner takes local shots.
    void Equip(MatchRunner& runner) {
        SceneObject& eye = Scenes::NewObject("Caméra");
        eye.SetPosition({0, 20, -8});
        eye.SetRotation(LookAlong(Vec3{0, -20, 8}));
        camera = &eye.Add<Camera>();
        aim = &Scenes::NewObject("Visée").Add<AimVisual>();
        source = &Scenes::NewObject("Joueur").Add<LocalTouchShotSource>();
        source->aimVisual = aim;
        runner.localSource = source;
    }

    /// The pixel at which a point at the pieces' height appears.
    Vec2 Seen(Vec2 place) const { return Vec2(camera->WorldToScreen({place.x, PionModel::CentreHeight, place.y})); }
    // Takes a place on the pitch, not a pixel, and steps once, so that consecutive touches are
    // seen in separate frames. Tests that need raw pixels use InputSource directly.
    void Touch(int finger, TouchPhase phase, Vec2 place) {
        InputSource::Touch(finger, phase, Seen(place));
        phone.Step();
    }
    // Finger 1 stays down afterwards, so the shot still waits for an Ended touch.
    void Pull(Vec2 from, Vec2 to) {
        Touch(1, TouchPhase::Began, from);
        Touch(1, TouchPhase::Moved, to);
    }
    bool Resolving() const { return phone.State().phase == MatchPhase::Resolving; }

    // The order of these members matters. The phone's initialiser reads `opponent`, and if Equip
    // runs while the phone is being built, pointers declared after it would be set back to null by
    // their own initialisers.
    const OpponentKind opponent;
    Camera* camera = nullptr;
    AimVisual* aim = nullptr;
    LocalTouchShotSource* source = nullptr;
    Phone phone{{.opponent = opponent, .tune = [this](MatchRunner& runner) { Equip(runner); }}};
    // Makes the phone's world the current one for the test body. Declared last, so that it is
    // released before that world is destroyed.
    World::Use here{phone.world};
};

}  // namespace

TEST_F(Hand, TheAimFollowsTheFingerAndTheShotLeavesWhenItIsLifted) {
    // The pull is (-2, -1), so the shot must leave along (2, 1): z / x = 0.5 for the line and for
    // the body's velocity.
    Pull({-3, 0}, {-5, -1});
    ASSERT_EQ(source->Selected(), &phone.Piece(2));
    const auto* line = aim->line.Get();
    ASSERT_TRUE(line->ActiveAndEnabled());
    const Vec3 shown = line->points[1] - line->points[0];
    EXPECT_NEAR(shown.z / shown.x, 0.5f, 0.01f);  // updated in the same frame, pointing away from the finger

    InputSource::Touch(1, TouchPhase::Ended, Seen({-5, -1}));
    phone.Step();
    ASSERT_TRUE(Resolving());
    const Vec3 velocity = phone.Piece(2).Body()->Velocity();
    EXPECT_NEAR(velocity.z / velocity.x, 0.5f, 0.01f);
    EXPECT_FALSE(line->ActiveAndEnabled());
}

TEST_F(Hand, TheMenuCallsTheAimOff) {
    Pull({-3, 0}, {-5, 0});
    {
        // The holder stops time until its scope closes. The finger stays down throughout and is
        // lifted after time runs again, so the pull must have been dropped, not merely paused.
        const TimeScale::Holder menu = TimeScale::Hold(source, 0);
        phone.Step();
        Touch(1, TouchPhase::Moved, {-5, 1});
    }
    Touch(1, TouchPhase::Ended, {-5, 1});
    phone.Step();
    EXPECT_FALSE(Resolving());
}

/// No shot or pass before the server has confirmed the turn.
TEST_F(Hand, ShotsAndPassesWaitUntilTheirSideMayAct) {
    bool may = false;
    phone.lead->mayAct = [&](int slot) { return slot == 0 && may; };
    Pull({-3, 0}, {-5, 0});
    // The finger is lifted while slot 0 may not act yet. The runner keeps the shot, gives a reason
    // for the wait, and sends it in the step after `may` turns true. The 0.3 seconds run below are
    // why at least 300 milliseconds are measured.
    Touch(1, TouchPhase::Ended, {-5, 0});
    phone.Run(0.3f);
    EXPECT_FALSE(phone.Runner().PassTurn());
    EXPECT_FALSE(Resolving());
    EXPECT_EQ(phone.Runner().LastLocalShotWaitReason(), "confirmation du tour serveur");
    may = true;
    phone.Step();
    EXPECT_TRUE(Resolving());
    EXPECT_EQ(phone.Runner().LastLocalShotWaitReason(), "");
    EXPECT_GE(phone.Runner().LastLocalShotDispatchMilliseconds(), 300);
}

TEST_F(Hand, AShotIsSeenToLeaveInTheNextPicture) {
    // Reads the drawn model, not the physics body: the body advances in physics steps, and the
    // picture has to move in the frames between them too.
    auto seen = [&] { return phone.Piece(2).visualRoot->Position().x; };
    int leftAtOnce = 0;
    for (int frame = 0; frame < 6; ++frame) {  // at every phase between two physics steps
        phone.GiveTurnTo(0);
        phone.Put(2, {-3, 0});
        phone.Run(frame * Phone::Frame);
        Pull({-3, 0}, {-5, 0});
        Touch(1, TouchPhase::Ended, {-5, 0});
        float before = seen();
        // The piece starts at -3, so past -2.95 it was already drawn on its way in the frame of
        // the lift. The comparison adds 1 or 0, and four of the six starts are enough.
        leftAtOnce += before > -2.95f;
        for (int picture = 0; picture < 12; ++picture) {  // it must move in every frame
            phone.Step();
            EXPECT_GT(seen(), before + 0.05f) << picture;
            before = seen();
        }
        phone.Settle();
        phone.Run(0.5f);
        // Once the piece is at rest, the drawn place must agree with the physical one, with no
        // lead or lag left over.
        EXPECT_NEAR(seen(), phone.At(2).x, 1e-4f);
    }
    EXPECT_GE(leftAtOnce, 4) << "mostly in the same picture in which the finger is lifted";
}

TEST_F(Hand, TheLongerThePullTheHarderTheShot) {
    const float circle = aim->CancelRadius();
    // Inside the cancel circle there is no shot. From its rim to 3 units the power rises evenly
    // from 0.05 to 1, so halfway it is (0.05 + 1) / 2 = 0.525, and a longer pull adds nothing.
    for (const auto& [pull, power] : {std::pair{circle - 0.02f, 0.0f},
                                      {circle + 0.01f, 0.05f},
                                      {(circle + 3) / 2, 0.525f},
                                      {3.0f, 1.0f},
                                      {6.0f, 1.0f}}) {
        float shot = 0;
        // Writes to this round's `shot`, so the handler is removed below before that variable goes
        // out of scope. For a cancelled pull it isn't called and the 0 remains.
        phone.Rules().ShotAccepted.Add(&phone.Runner(), [&](const ShotCommand& command) { shot = command.power; });
        Pull({-3, 0}, {-3 - pull, 0});
        Touch(1, TouchPhase::Ended, {-3 - pull, 0});
        EXPECT_NEAR(shot, power, 0.01f) << pull;
        phone.Rules().ShotAccepted.Remove(&phone.Runner());
        if (Resolving()) phone.Settle();
        phone.GiveTurnTo(0);
        phone.Put(2, {-3, 0});
        phone.Step();
    }
}

/// With the game's own camera.
TEST(Border, EveryPieceShootsSoftlyOrHardInEveryDirectionWithTheFingerOnTheScreen) {
    for (const int width : {1600, 1280, 960}) {
        Display::Resize(width, 720);
        // A new world for each width, built after the display has its new size. `here` is declared
        // after it and so is released first.
        World world;
        World::Use here(world);
        Scenes::Register("MatchSandbox", BuildMatchSandbox);
        ASSERT_TRUE(Scenes::Load("MatchSandbox"));
        const auto step = [&] { world.Step(Phone::Frame); };
        step();
        auto& runner = *Scenes::FindFirst<MatchRunner>();
        // Long enough to try everything in one turn: 6 spots times 8 directions, with 9 frames for
        // each, make 432 frames.
        runner.Config().turnDuration = 300;
        for (int i = 0; i < 400 && !runner.MyTurnToAim(); ++i) step();
        ASSERT_TRUE(runner.MyTurnToAim());
        MatchScript::Put(0, -3, 0);  // both keepers leave their goals
        MatchScript::Put(5, 4, 4);
        float power = 0;
        // A preview without a piece leaves the last real value in place.
        runner.ShotPreview.Add(&runner, [&](PionView* pion, float shown) { power = pion ? shown : power; });
        const auto touch = [&](TouchPhase phase, Vec2 place) {
            InputSource::Touch(1, phase, place);
            step();
        };
        // Corners and edges of the pitch, where the finger has the least room to pull outwards.
        for (const Vec2 spot : {Vec2{-8.9f, -4.9f}, {8.9f, 4.9f}, {0, -5.4f}, {0, 5.4f}, {-10, 0}, {10, 0}})
            for (int degrees = 0; degrees < 360; degrees += 45) {
                MatchScript::Put(1, spot.x, spot.y);
                step();
                const auto says = [&] { return testing::Message() << width << ": " << spot.x << ' ' << degrees; };
                const float angle = float(degrees) * DegToRad;
                std::optional<MatchScript::Drag> drag;
                for (const float wanted : {0.2f, 1.0f}) {
                    drag = MatchScript::Flick(1, std::cos(angle), std::sin(angle), wanted);
                    // The end of the drag must keep 16 pixels from the screen's borders: at a
                    // width of 960 it lies between 16 and 944 across, and between 16 and 704 in
                    // height.
                    EXPECT_TRUE((Area{16, 16, float(width) - 32, 720 - 32}.Contains(drag->to))) << says();
                    touch(TouchPhase::Began, drag->from);
                    touch(TouchPhase::Moved, drag->to);
                    EXPECT_NEAR(power, wanted, 0.02f) << says();
                    // Cancelling keeps the turn, so the same piece can be tried again.
                    touch(TouchPhase::Cancelled, drag->to);
                }

                // Uses the full-strength drag left by the loop above. The finger comes down 24
                // pixels from the drag's start and slips by (4, -5), about 6.4 pixels. If that
                // counted as a shot, the turn would be gone for the directions that follow.
                const Vec2 rim = drag->from + Normalize(drag->to - drag->from) * 24.0f;  // a tap that moves a little
                touch(TouchPhase::Began, rim);
                touch(TouchPhase::Ended, rim + Vec2(4, -5));
                ASSERT_TRUE(runner.MyTurnToAim()) << says();
            }
    }
    // The display's size outlives this test, so the usual one is put back.
    Display::Resize(1600, 720);
}

TEST_F(Hand, OnlyAFingerThatIsLiftedShoots) {
    for (bool focusLost : {false, true}) {
        Pull({-3, 0}, {-5, 0});
        // Two ways to lose a finger without lifting it: the window loses the focus, or the touch
        // is cancelled. Both must drop the selection and leave the turn open.
        if (focusLost)
            InputSource::Focus(false);
        else
            InputSource::Touch(1, TouchPhase::Cancelled, Seen({-5, 0}));
        phone.Step();
        EXPECT_FALSE(Resolving());
        EXPECT_EQ(source->Selected(), nullptr);
        // The focus is shared state, so it is given back for the next round and for the tests that
        // follow.
        InputSource::Focus(true);
        phone.Step();
    }
}

TEST_F(Hand, GrabsOnlyWhatItMayShoot) {
    phone.Put(1, {-3, 3});
    phone.Put(7, {3, 0});
    phone.Step();
    auto grabs = [&](Vec2 place) {
        Touch(1, TouchPhase::Began, place);
        bool grabbed = source->Selected() != nullptr;
        Touch(1, TouchPhase::Ended, place);  // beside a piece, only the lifted finger tells that it was a tap
        grabbed = grabbed || source->Selected();
        phone.Step();
        return grabbed;
    };
    EXPECT_TRUE(grabs({-3, 3}));
    EXPECT_FALSE(grabs({3, 0}));     // an opponent's piece
    // This tap is 1.1 from piece 2. The next one lies at 1.5, midway between pieces 1 and 2, and
    // takes neither.
    EXPECT_TRUE(grabs({-3, 1.1f}));  // a little beside the piece still counts
    EXPECT_FALSE(grabs({-3, 1.5f}));
    EXPECT_FALSE(Resolving());  // and a tap beside a piece is not a shot
    int told = 0;
    source->OtherTouched.Add([&] { ++told; });
    // From here on only piece 2 may shoot. An opponent's piece is still ignored without a word,
    // while an own piece that is barred raises OtherTouched.
    phone.Rules().State().rattanBonusPion = 2;
    EXPECT_FALSE(grabs({3, 0}));
    EXPECT_EQ(told, 0);
    EXPECT_FALSE(grabs({-3, 3}));
    EXPECT_EQ(told, 1) << "another one has to shoot";
    EXPECT_TRUE(grabs({-3, 0}));

    // The box catches touches above the pitch, so the tap that worked just before no longer
    // reaches the piece.
    Ui::Box(Ui::Root("Menu", 100), "Bouton", {.catchesTouches = true});
    phone.Step();
    EXPECT_FALSE(grabs({-3, 0}));
}

TEST_F(Hand, ASecondFingerTakesOverThePull) {
    using enum TouchPhase;
    Touch(1, Began, {-3, 0});
    // With the first finger resting on the piece, the second may start its pull far away from it.
    Touch(2, Began, {4, 2});
    ASSERT_EQ(source->Mode(), LocalTouchShotSource::AimMode::TwoFingers);
    Touch(2, Ended, {4.1f, 2});  // too short: the first finger keeps aiming
    ASSERT_EQ(source->Mode(), LocalTouchShotSource::AimMode::OneFinger);

    Touch(2, Began, {4, 2});
    // The pull counts from where the second finger came down: (4, 2) to (4, 4) sends the piece
    // along -z with no sideways part, although the finger is 7 units beside it.
    Touch(2, Moved, {4, 4});
    Touch(2, Ended, {4, 4});
    ASSERT_TRUE(Resolving());
    const Vec3 velocity = phone.Piece(2).Body()->Velocity();
    EXPECT_LT(velocity.z, -1);
    EXPECT_NEAR(velocity.x, 0, 0.1f);
}

TEST_F(Hand, TheFirstFingerHoldsTheShot) {
    using enum TouchPhase;
    Touch(1, Began, {-3, 0});
    Touch(2, Began, {4, 2});
    Touch(2, Moved, {4, 4});
    // Lifting the holding finger lets the piece go, so the second finger's pull has nothing left
    // to shoot.
    Touch(1, Ended, {-3, 0});
    EXPECT_EQ(source->Selected(), nullptr);
    Touch(2, Ended, {4, 4});
    EXPECT_FALSE(Resolving());

    Pull({-3, 0}, {-5, 0});  // already aiming with one finger: a second one is ignored
    Touch(2, Began, {4, 2});
    EXPECT_EQ(source->Mode(), LocalTouchShotSource::AimMode::OneFinger);
}

TEST_F(Hand, ARestingThumbLeavesTheAimToTheFingerThatMoves) {
    using enum TouchPhase;
    Touch(1, Began, {-3, 0});
    Touch(2, Began, {4, 2});
    // Both fingers are down and neither has pulled yet. The first one to pull takes the aim, and
    // the other's 0.3 units must not take it back.
    Touch(1, Moved, {-5, 0});
    EXPECT_TRUE(aim->line->ActiveAndEnabled());
    Touch(2, Moved, {4.3f, 2});  // a resting thumb moves a little
    Touch(1, Ended, {-5, 0});
    ASSERT_TRUE(Resolving());
    EXPECT_GT(phone.Piece(2).Body()->Velocity().x, 1);
}

TEST_F(Hand, AFingerThatCameBeforeTheTurnAims) {
    using enum TouchPhase;
    for (const bool pulledAlready : {false, true}) {
        // The touch begins in slot 1's turn, when piece 2 can't be picked. After the change the
        // source has to take up the finger that is already down, and to show a line only if it had
        // been pulled.
        phone.GiveTurnTo(1);
        Touch(1, Began, {-3, 0});
        if (pulledAlready) Touch(1, Moved, {-5, 0});
        EXPECT_EQ(source->Selected(), nullptr);
        phone.GiveTurnTo(0);
        phone.Step();
        EXPECT_EQ(source->Selected(), &phone.Piece(2));
        EXPECT_EQ(aim->line->ActiveAndEnabled(), pulledAlready);
        // Cancelled rather than ended, so that no shot is left over for the second round.
        Touch(1, Cancelled, {-5, 0});
    }
}

/// Plays what people do with several fingers on the screen. Finger 1 pulls; the others hold a piece or the phone.
class Fingers : public Hand, public testing::WithParamInterface<OpponentKind> {
protected:
    static constexpr int Keeper = 0, Striker = 2, Winger = 3, Opponent = 7, Nobody = -1;
    // Grass is 5 units from the striker and from the opponent, out of reach of both. Beside is
    // 0.95 from a piece's centre, and Slip is 0.54 long.
    static constexpr Vec2 Grass{0, -4}, Beside{-0.9f, 0.3f}, Slip{-0.5f, 0.2f};

    Fingers() : Hand(GetParam()) { Display::Resize(1180, 720); }  // the keeper is where a thumb holds the phone
    ~Fingers() override { Display::Resize(1600, 720); }

    // Clears what the last situation may have left: fingers, a rolling shot, moved pieces. It ends
    // in the opponent's turn, so that a situation can put fingers down before or after it calls
    // TurnBegins.
    void Reset() {
        for (int finger = 1; finger <= 3; ++finger) InputSource::Touch(finger, TouchPhase::Cancelled, {});
        if (Resolving()) phone.Settle();
        phone.GiveTurnTo(1);
        phone.Put(Keeper, {-10, 0});
        phone.Put(Striker, {-3, 0});
        phone.Put(Winger, {-3, 3});
        phone.Put(Opponent, {3, 0});
        phone.Step();
    }
    // The step lets the source see the new turn, and the fingers already resting there, before the
    // next touch arrives.
    void TurnBegins() {
        phone.GiveTurnTo(0);
        phone.Step();
    }
    void Rest(int finger, Vec2 place, float seconds = 0.4f) {
        Touch(finger, TouchPhase::Began, place);
        phone.Run(seconds);
    }
    void Lift(int finger, Vec2 place) { Touch(finger, TouchPhase::Ended, place); }
    // Pulls towards -x in two moves, so the shot leaves along +x. If another finger holds a piece,
    // `from` is merely where the pull starts.
    void Shoot(Vec2 from) {
        Pull(from, from + Vec2{-1, 0});
        Touch(1, TouchPhase::Moved, from + Vec2{-2, 0});
        Lift(1, from + Vec2{-2, 0});
    }
    /// The piece that was shot, or Nobody.
    int Shot() {
        // Looks for a moving piece right after the lift. The highest moving id wins, so this has
        // to be called before the shot can push other pieces.
        int shot = Nobody;
        for (int id = 0; id < Phone::Pieces; ++id)
            if (Resolving() && Length(phone.Piece(id).Body()->Velocity()) > 0.5f) shot = id;
        return shot;
    }
};

TEST_P(Fingers, ShootThePieceThatTheirPlayerMeans) {
    const Vec2 keeper{-10, 0}, striker{-3, 0}, winger{-3, 3}, opponent{3, 0};
    // With two players on the phone, a finger on an opponent's piece belongs to the other player
    // and must not pull. Against the computer it is the same player's, so the held piece shoots.
    const bool shared = GetParam() == OpponentKind::LocalHotSeat;
    struct Situation {
        const char* what;
        std::function<void()> play;
        int shot;
    };
    // The commas run the calls from left to right, and that order is the point of many entries:
    // Rest before TurnBegins is a finger that was already there, Rest after it is one put down
    // during the turn.
    const std::vector<Situation> situations = {
        {"one finger on the piece", [&] { TurnBegins(), Shoot(striker); }, Striker},
        {"one finger beside the piece", [&] { TurnBegins(), Shoot(striker + Beside); }, Striker},
        {"a short pull beside the piece",
         [&] { TurnBegins(), Touch(1, TouchPhase::Began, striker + Beside), Lift(1, striker + Beside + Slip); },
         Striker},
        {"one finger on the grass", [&] { TurnBegins(), Shoot(Grass); }, Nobody},
        {"one finger on an opponent that stands at an own piece",
         [&] {
             // Leaves the striker 1.2 from the opponent. The touch is on the opponent's centre and
             // must not be lent to the own piece beside it.
             phone.Put(Striker, opponent - Vec2{1.2f, 0});
             TurnBegins(), Shoot(opponent);
         },
         Nobody},
        {"one finger that came before the turn",
         [&] {
             // The whole pull is made in the other side's turn; only the lift falls in the own
             // one.
             Pull(winger, winger + Vec2{-2, 0});
             TurnBegins(), Lift(1, winger + Vec2{-2, 0});
         },
         Winger},

        {"a held piece, pulled on the grass", [&] { TurnBegins(), Rest(2, striker), Shoot(Grass); }, Striker},
        {"a held piece, pulled on another one", [&] { TurnBegins(), Rest(2, striker), Shoot(winger); }, Striker},
        {"a held piece, pulled on an opponent", [&] { TurnBegins(), Rest(2, striker), Shoot(opponent); },
         shared ? Nobody : Striker},  // the other player's finger
        {"a piece held for long, pulled on another one", [&] { TurnBegins(), Rest(2, striker, 4), Shoot(winger); },
         Striker},
        {"a piece held at its side, pulled on the grass",
         [&] { TurnBegins(), Rest(2, striker + Beside), Shoot(Grass); }, Striker},
        {"a piece held at its side, pulled on another one",
         [&] { TurnBegins(), Rest(2, striker + Beside), Shoot(winger); }, Striker},
        {"a piece held before the turn, pulled on the grass", [&] { Rest(2, striker), TurnBegins(), Shoot(Grass); },
         Striker},

        {"a held keeper, pulled on an opponent", [&] { TurnBegins(), Rest(2, keeper), Shoot(opponent); },
         shared ? Nobody : Keeper},

        {"a thumb beside the keeper", [&] { TurnBegins(), Rest(2, keeper + Beside), Shoot(striker); }, Striker},
        {"a thumb there before the turn", [&] { Rest(2, keeper + Beside), TurnBegins(), Shoot(striker); }, Striker},
        {"a thumb on the keeper before the turn", [&] { Rest(2, keeper), TurnBegins(), Shoot(striker); }, Striker},
        {"a thumb on the keeper", [&] { TurnBegins(), Rest(2, keeper), Shoot(striker); }, Striker},
        {"a thumb that slips",
         [&] {
             // The resting thumb moves 0.54 after the turn began. That is no pull, and the other
             // finger still chooses the striker.
             TurnBegins(), Rest(2, keeper + Beside), Touch(2, TouchPhase::Moved, keeper + Beside + Slip);
             Shoot(striker + Beside);
         },
         Striker},
        {"two thumbs, and a shot that misses every piece",
         [&] { Rest(2, keeper + Beside), Rest(3, opponent + Beside), TurnBegins(), Shoot(Grass); }, Nobody},
        {"a thumb that slips when it is lifted",
         [&] { Rest(2, keeper + Beside), TurnBegins(), phone.Run(1), Lift(2, keeper + Beside + Slip); }, Nobody},
        {"a thumb that slipped before the turn",
         [&] {
             // This slip is about 1.02 long but was over before the turn began, so lifting the
             // thumb 3 seconds later must not shoot the keeper.
             Rest(2, keeper), Touch(2, TouchPhase::Moved, keeper + Vec2{0.2f, 1});
             TurnBegins(), phone.Run(3), Lift(2, keeper + Vec2{0.2f, 1});
         },
         Nobody},
        {"two thumbs, one of which slips",
         [&] {
             const Vec2 other{11.5f, 0};
             // Finger 3 rests at the far end, 21.5 units from the keeper that finger 2 holds. Its
             // slide of 1 unit must not become the keeper's shot.
             TurnBegins(), Rest(2, keeper), Rest(3, other), Touch(3, TouchPhase::Moved, other + Vec2{1, 0});
             Lift(3, other + Vec2{1, 0});
         },
         Nobody},
        {"a thumb beside a defender",
         [&] {
             // The thumb rests 1 unit from the winger for a second, yet the finger that pulls on
             // the striker decides.
             phone.Put(Winger, {-8, 2});
             TurnBegins(), Rest(2, {-9, 2}, 1), Shoot(striker);
         },
         Striker},
        {"a thumb that shoots after another finger's tap",
         [&] {
             // Finger 2's tap on the striker must not take the aim away: finger 1 has rested on
             // the keeper for 3 seconds and then shoots it with a pull of 2 units.
             TurnBegins(), Rest(1, keeper, 3), Rest(2, striker), Lift(2, striker);
             Touch(1, TouchPhase::Moved, keeper + Vec2{0, 2}), Lift(1, keeper + Vec2{0, 2});
         },
         Keeper},
    };
    for (const Situation& situation : situations) {
        Reset();
        situation.play();
        EXPECT_EQ(Shot(), situation.shot) << situation.what;
    }
}

// Runs the table for a shared phone and for a computer opponent, since `shared` changes two of the
// expected results.
INSTANTIATE_TEST_SUITE_P(, Fingers, testing::Values(OpponentKind::LocalHotSeat, OpponentKind::Ai));

TEST_F(Hand, TheAimOfATurnThatRanOutIsGone) {
    Pull({-3, 0}, {-5, 0});
    phone.GiveTurnTo(1);  // both sides are played on this phone
    EXPECT_FALSE(aim->line->ActiveAndEnabled());
    EXPECT_FALSE(aim->selectionCircle->Active());

    // The finger of the lost pull is lifted in the other side's turn, and afterwards a new pull
    // must aim as usual. Restarting the match in the middle of that pull has to hide the line too.
    Touch(1, TouchPhase::Ended, {-5, 0});
    phone.GiveTurnTo(0);
    Pull({-3, 0}, {-5, 0});
    ASSERT_TRUE(aim->line->ActiveAndEnabled());
    phone.Runner().StartMatch();
    phone.Step();
    EXPECT_FALSE(aim->line->ActiveAndEnabled());
}

TEST_F(Hand, AFingerAboveTheHorizonKeepsTheLastAim) {
    // Stands low behind the pitch and looks down by only 1.7 over 12, so that a finger high on the
    // screen points above the horizon.
    camera->Object().SetPosition({-3, 2, -12});
    camera->Object().SetRotation(LookAlong(Vec3{0, -1.7f, 12}));
    Pull({-3, 0}, {-3, 2});
    // Three screen heights up, the finger points at no place on the pitch. The move and the lift
    // both come from there, so the shot must still use the pull to (-3, 2) and leave along -z.
    InputSource::Touch(1, TouchPhase::Moved, {0, Screen::Size().y * 3});
    phone.Step();
    InputSource::Touch(1, TouchPhase::Ended, {0, Screen::Size().y * 3});
    phone.Step();
    const Vec3 velocity = phone.Piece(2).Body()->Velocity();
    EXPECT_LT(velocity.z, -1);
    EXPECT_NEAR(velocity.x, 0, 0.1f);
}

TEST_F(Hand, AScriptFlicksLikeAFinger) {
    const auto drag = MatchScript::Flick(2, 1, 1, 0.6f);
    ASSERT_TRUE(drag);
    float power = 0;
    phone.Rules().ShotAccepted.Add(&phone.Runner(), [&](const ShotCommand& shot) { power = shot.power; });
    InputSource::Touch(1, TouchPhase::Began, drag->from);
    phone.Step();
    // There was no Moved in between: the lift alone brings the end of the drag, and it must still
    // count for power and direction.
    InputSource::Touch(1, TouchPhase::Ended, drag->to);
    phone.Step();
    EXPECT_NEAR(power, 0.6f, 0.01f);
    const Vec3 velocity = phone.Piece(2).Body()->Velocity();
    EXPECT_NEAR(velocity.z / velocity.x, 1, 0.02f);
    EXPECT_NE(MatchScript::DescribeMatch().find("\"phase\":\"Resolving\""), std::string::npos);
    EXPECT_FALSE(MatchScript::Flick(99, 1, 0, 1));
}

// ---- The aiming display

TEST_F(Hand, ThePredictionStopsAtAPieceAndBouncesOffAWall) {
    phone.Put(7, {1, 0});
    phone.Step();
    // Returns a copy of the points, so a later prediction can't change a path that was stored
    // earlier.
    auto path = [&](Vec3 direction) {
        aim->ShowPrediction(phone.Piece(2), direction, 1, 0);
        return aim->Object().FindDeep("Trajectoire indicative")->Get<LineRenderer>()->points;
    };
    const auto atPiece = path(Right);
    ASSERT_EQ(atPiece.size(), 2u);
    // The line towards piece 7 at x = 1 ends where the two pieces would touch, one diameter before
    // its centre.
    EXPECT_NEAR(atPiece[1].x, 1 - 2 * PionModel::Radius, 0.01f);

    aim->ShowPrediction(phone.Piece(2), Right, 1, 0, true);
    const auto& veiled = aim->Object().FindDeep("Trajectoire indicative")->Get<LineRenderer>()->points;
    EXPECT_GT(veiled[1].x, 3) << "a veiled piece passes through opponents";

    phone.Put(2, {-1, 0});
    const auto atWall = path({0.1f, 0, 1});
    // The points are the start, the contact with the wall and the end. After the bounce the line
    // must turn back in z and is drawn at most 2.5 long.
    ASSERT_EQ(atWall.size(), 3u);
    EXPECT_LT(atWall[2].z, atWall[1].z);
    EXPECT_LE(Distance(atWall[1], atWall[2]), 2.5f + 0.05f);
    EXPECT_FALSE(aim->Object().FindDeep("Marge de précision"));  // a perfect shot has no margin
}

/// The dotted line, from the piece's place on the pitch to its end.
class AimedShot : public Hand {
protected:
    // Steps first, so that pieces just put down are in place for the prediction. The first drawn
    // point is replaced by the piece's own position, so that lengths are measured from there.
    std::vector<Vec2> Line(Vec2 direction, float power) {
        phone.Step();
        aim->ShowPrediction(phone.Piece(2), {direction.x, 0, direction.y}, power, 0);
        std::vector<Vec2> line{phone.At(2)};
        const auto& points = aim->Object().FindDeep("Trajectoire indicative")->Get<LineRenderer>()->points;
        for (size_t i = 1; i < points.size(); ++i) line.push_back({points[i].x, points[i].z});
        return line;
    }
    static float LengthOf(const std::vector<Vec2>& line) {
        float length = 0;
        for (size_t i = 1; i < line.size(); ++i) length += Length(line[i] - line[i - 1]);
        return length;
    }
};

TEST_F(AimedShot, IsNeverShorterThanItsLine) {
    phone.ClearPitch({2});
    phone.PutBall({0, 5});
    for (float power : {0.1f, 0.2f, 0.3f, 0.5f}) {
        phone.GiveTurnTo(0);
        phone.Put(2, {-9, 0});
        const float shown = LengthOf(Line({1, 0}, power));
        ASSERT_TRUE(phone.Shoot(2, {1, 0}, power));
        phone.Settle();
        // The piece starts at x = -9, so its run is the final x plus 9. The line may not promise
        // more than that, and may fall short only on runs beyond 2 units, where 2 are enough.
        const float run = phone.At(2).x + 9;
        EXPECT_LE(shown, run + 0.01f) << power;
        EXPECT_GE(shown, std::min(run, 2.0f) - 0.05f) << power;
    }
}

TEST_F(AimedShot, FollowsItsLineOffAWall) {
    // Lines the pieces up at z = -5.4, from x = -7 in steps of 1.5, away from the shots that start
    // at z = 4 and go towards +z.
    for (int id = 0; id < Phone::Pieces; ++id) phone.Put(id, {-7 + 1.5f * float(id), -5.4f});
    phone.PutBall({-9, -5});
    for (float degrees : {20, 40, 60, 75, 85}) {
        phone.GiveTurnTo(0);
        phone.Put(2, {-3, 4});
        const Vec2 direction{std::cos(degrees * DegToRad), std::sin(degrees * DegToRad)};
        const auto line = Line(direction, 0.8f);
        ASSERT_EQ(line.size(), 3u);
        const Vec2 way = Normalize(line[2] - line[1]);
        ASSERT_TRUE(phone.Shoot(2, direction, 0.8f));
        float nearest = 100;
        while (Resolving()) {
            phone.Step();
            const Vec2 from = phone.At(2) - line[1];
            // The dot product tells how far the piece has come along the line after the bounce,
            // the cross product how far beside it the piece is. The first unit is left out, as
            // being near the bounce proves nothing about the direction. If the piece gets no
            // further, `nearest` stays 100 and the test fails.
            if (glm::dot(from, way) > 1) nearest = std::min(nearest, std::abs(from.x * way.y - from.y * way.x));
        }
        EXPECT_LT(nearest, 0.1f) << degrees;
    }
}

TEST_F(AimedShot, ReachesTheEndOfItsLineInARoundCorner) {
    phone.ClearPitch({2});
    for (int id = 5; id < Phone::Pieces; ++id) phone.Put(id, phone.At(id) * Vec2(-1, 1));  // out of the corner
    phone.PutBall({-6, 0});
    // The fixed seed repeats the same shots from run to run, so a failure can be played again.
    std::mt19937 chance(3);
    const auto between = [&](float from, float to) { return std::uniform_real_distribution(from, to)(chance); };
    constexpr int Shots = 200;
    int reached = 0, bounced = 0;
    // `shots` counts what is really played: a draw whose line doesn't reach the corner is replaced
    // by another.
    for (int shots = 0; shots < Shots;) {
        // Refilled for each draw, so that the match doesn't run out of time during the 200 shots.
        phone.Rules().State().matchTimeRemaining = 60;
        phone.GiveTurnTo(0);
        const Vec2 from{between(3, 8.6f), between(-3, 4.6f)}, to{between(8.2f, 10), between(4.2f, 6)};
        const float power = between(0.3f, 1);
        phone.Put(2, from);
        const auto line = Line(Normalize(to - from), power);
        if (line[1].x < Pitch::HalfLength - Pitch::CornerRadius || line[1].y < Pitch::HalfWidth - Pitch::CornerRadius)
            continue;  // too short
        ++shots;
        bounced += line.size() > 2;
        ASSERT_TRUE(phone.Shoot(2, Normalize(to - from), power));
        float nearest = 100;
        while (Resolving()) {
            phone.Step();
            nearest = std::min(nearest, Length(phone.At(2) - line.back()));
        }
        // Being within one radius of the line's end at some moment is enough; the piece needn't
        // stop there. 190 of the 200 shots must manage it, and at least 100 lines must have a
        // bounce.
        reached += nearest < PionModel::Radius;
    }
    EXPECT_GE(reached, Shots * 95 / 100);
    EXPECT_GE(bounced, Shots / 2);
}

TEST_F(AimedShot, StopsAtAnOpponentWhomItWouldGraze) {
    // A difference of 0.04 decides: with the opponent 1.21 beside the line the piece gets by, at
    // 1.17 it touches. The line must end before x = -2 in just the case that then brings a foul.
    for (auto [beside, fouls] : {std::pair{1.21f, false}, {1.17f, true}}) {
        phone.GiveTurnTo(0);
        phone.ClearPitch({2, 7});
        phone.Put(2, {-5, 0});
        phone.Put(7, {-2.5f, beside});
        phone.PutBall({0, 5});
        EXPECT_EQ(Line({1, 0}, 0.8f).back().x < -2, fouls) << beside;
        ASSERT_TRUE(phone.Shoot(2, {1, 0}, 0.8f));
        EXPECT_EQ(phone.Settle().HasFoul(), fouls) << beside;
    }
}

TEST_F(Hand, TheBadgeTellsPassesFromShots) {
    auto badge = [&](float power, bool cancelling, PowerId carried, bool bonus = false) {
        aim->ShowPower(Vec3(0), camera, power, cancelling, carried, bonus);
        return Scenes::Find("HUD du match/Puissance du tir/Valeur")->Get<Vorlane::Label>()->Text();
    };
    // Half strength is still a pass. Slightly more is a shot and reads 51, not 50. A carried power
    // or the bonus can decide the word whatever the strength, and cancelling replaces the whole
    // text.
    EXPECT_EQ(badge(0.5f, false, PowerId::None), "PASSE · 50 %");
    EXPECT_EQ(badge(0.502f, false, PowerId::None), "TIR · 51 %");
    EXPECT_EQ(badge(0.3f, false, PowerId::Eruption), "TIR · 30 %");
    EXPECT_EQ(badge(0.9f, false, PowerId::RattanWeave), "PASSE · 90 %");
    EXPECT_EQ(badge(0.3f, false, PowerId::None, true), "TIR · 30 %") << "the bonus shot";
    EXPECT_EQ(badge(0.05f, true, PowerId::None), "ANNULER");
}

TEST_F(Hand, TheBadgeLeavesTheWayInSight) {
    for (int degrees = 0; degrees < 360; degrees += 15)
        for (const Vec2 place : {Vec2{-3, 0}, {-9, 5}, {9, -5}}) {
            phone.Put(2, place);
            phone.Step();
            const float angle = float(degrees) * DegToRad;
            const Vec2 pull = Vec2{std::cos(angle), std::sin(angle)} * 1.5f;
            Pull(place, place + pull);
            auto& badge = *Scenes::Find("HUD du match/Puissance du tir")->Get<Vorlane::Rect>();
            ASSERT_TRUE(badge.Object().Active());
            // With a pull of 1.5, these are the finger, the piece, and the points 1.5 and 2.25
            // ahead of the piece on the shot's way.
            for (const Vec2 seen : {place + pull, place, place - pull, place - pull * 1.5f})
                EXPECT_FALSE(badge.Contains(Seen(seen))) << degrees << " at " << place.x;
            Touch(1, TouchPhase::Cancelled, place);
        }
}

}  // namespace Vorlane::Match::Runtime
