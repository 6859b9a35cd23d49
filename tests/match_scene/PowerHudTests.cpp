/*
 * Plays the power card of the match HUD with simulated fingers and checks what it offers, says and
 * spends. Begin builds a match with chosen powers, a camera and a touch source; the tests then
 * turn places on the pitch or parts of the card into pixels and touch those. Finger numbers
 * matter, because several tests hold one finger down while another plays. Each touch needs a step
 * between its beginning and its end, and the card needs time to move before its state is read. One
 * test loads the complete match scene instead, to check the card against the real camera and
 * controls.
 */
#include "engine/Display.h"
#include "engine/Input.h"
#include "engine/InputSource.h"
#include "engine/Renderers.h"
#include "engine/ui/Ui.h"
#include "match_hud/MatchDisplays.h"
#include "match_hud/OpponentPowerAnnouncement.h"
#include "match_hud/PowerHud.h"
#include "match_scene/AimVisual.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/MatchScript.h"
#include "scenes/Scenes.h"

namespace Vorlane::Match::Runtime {
namespace {

/// Touches pieces that carry the tested powers.
class PowerPanel : public testing::Test {
protected:
    PowerPanel() { Display::Resize(1180, 720); }  // the keeper is where a thumb holds the phone
    ~PowerPanel() override { Display::Resize(1600, 720); }
    void Begin(std::array<PowerId, Phone::Pieces> powers, OpponentKind opponent = OpponentKind::Ai) {
        phone.emplace(Phone::Setup{.opponent = opponent, .powers = powers, .tune = [](MatchRunner& runner) {
                                       SceneObject& eye = Scenes::NewObject("Caméra");
                                       // Adding the viewing direction (0, -20, 8) to this position
                                       // gives (0, 0, 0), so the camera looks at the middle of the
                                       // pitch.
                                       eye.SetPosition({0, 20, -8});
                                       eye.SetRotation(LookAlong(Vec3{0, -20, 8}));
                                       eye.Add<Camera>();
                                       auto& source = Scenes::NewObject("Joueur").Add<LocalTouchShotSource>();
                                       source.aimVisual = source.AddSibling<AimVisual>();
                                       // Without this the runner wouldn't listen to the touch
                                       // source, and touches would select nothing.
                                       runner.localSource = source;
                                   }});
        // The world belongs to the phone, so it can be entered only once the phone exists.
        here.emplace(phone->world);
        PowerHud::Ensure(phone->Runner());
        OpponentPowerAnnouncement::Ensure(phone->Runner());
        phone->StartPlay();
        // The tests play as slot 0, so the turn is given to that side whoever would have started.
        phone->GiveTurnTo(0);
        phone->Step();
    }
    static Vec2 Seen(Vec3 place) { return Vec2(Camera::Main()->WorldToScreen(place)); }
    void Touch(Vec2 pixel) {
        InputSource::Touch(1, TouchPhase::Began, pixel);
        // This step lets the game see the finger go down before it is lifted. The half second
        // after the release gives the card time to come up or leave.
        phone->Step();
        InputSource::Touch(1, TouchPhase::Ended, pixel);
        phone->Run(0.5f);
    }
    /// Selects the piece with a short touch.
    void Touch(int pion) { Touch(Seen(phone->Piece(pion).Object().Position())); }
    static SceneObject& Tray() { return *Scenes::Find("Carte Pouvoir"); }
    static bool Offered() { return Tray().Get<CanvasGroup>()->Alpha() > 0.9f; }
    static std::string Advice() { return Tray().Find("Pouvoir/Consigne")->Get<Label>()->Text(); }
    // Corners 0 and 2 lie opposite each other, so their average is the centre: (0, 0) and (10, 6)
    // give (5, 3).
    static Vec2 MiddleOf(const char* part) {
        const auto corners = Tray().Find(part)->Get<Rect>()->Corners();
        return (corners[0] + corners[2]) / 2.0f;
    }
    // The button is clicked directly, without a finger, so this doesn't show that the card can be
    // reached by touch. The second that follows is enough for a used card to fly away.
    void Tap() {
        Tray().Find("Carte")->Get<Button>()->Click();
        phone->Run(1);
    }

    std::optional<Phone> phone;
    // Declared after the phone so that it is destroyed first and lets go of the world before the
    // phone takes that world with it.
    std::optional<World::Use> here;
};

TEST_F(PowerPanel, OffersWhatTheTouchedPieceCanDo) {
    using enum PowerId;
    Begin({None, None, MoabiWall, Eruption, Roots});
    Touch(1);
    EXPECT_FALSE(Offered()) << "no power";
    Touch(4);
    EXPECT_EQ(Advice(), "AUCUN ADVERSAIRE DANS TON CAMP");
    Tap();
    EXPECT_TRUE(Offered()) << "the card stays, and says why";
    Touch(2);
    ASSERT_TRUE(Offered());
    EXPECT_EQ(Advice(), "TOUCHE LA CARTE");
    Tap();
    EXPECT_TRUE(phone->State().HasMoabiWall(0));
    EXPECT_FALSE(Offered()) << "it flew to its piece";

    Touch(3);
    EXPECT_EQ(Advice(), "RECHARGE : 1 COUP") << "one power a turn";
    phone->GiveTurnTo(1);
    phone->Run(0.5f);
    EXPECT_FALSE(Offered());
    phone->GiveTurnTo(0);
    phone->Run(0.1f);
    Touch(3);
    EXPECT_EQ(Advice(), "ESSENCES INSUFFISANTES");
    // The card can be tapped although its power is too expensive. The essence checked next must
    // not have been touched by the refusal.
    Tap();
    EXPECT_EQ(phone->Runner().Powers().Essence(0), 30);
}

TEST_F(PowerPanel, IsLeftAloneByAThumbThatOnlyRests) {
    constexpr int Keeper = 0;
    Begin({{PowerId::MoabiWall, {}, PowerId::Eruption}});
    const auto name = [] { return Tray().Find("Pouvoir/Nom")->Get<Label>()->Text(); };
    Touch(2);
    const std::string touched = name();
    const Vec2 grass = Seen({0, 0, -4});
    // A finger that rests for three seconds must change nothing, whether it lies on a piece with a
    // power or on empty grass.
    for (const Vec2 thumb : {Seen(phone->Piece(Keeper).Object().Position()), grass}) {
        InputSource::Touch(2, TouchPhase::Began, thumb);
        phone->Run(3);
        InputSource::Touch(2, TouchPhase::Ended, thumb);
        phone->Run(0.5f);
        EXPECT_TRUE(Offered());
        EXPECT_EQ(name(), touched);
    }
    // The same places do react to a short touch: the keeper brings up its own power, and the grass
    // puts the card away. The length of the touch makes the difference.
    Touch(Keeper);
    EXPECT_TRUE(Offered());
    EXPECT_NE(name(), touched);
    Touch(grass);
    EXPECT_FALSE(Offered());

    // This finger stays down, unlike in Touch, so the card of its piece must not appear yet.
    InputSource::Touch(2, TouchPhase::Began, Seen(phone->Piece(Keeper).Object().Position()));
    phone->Run(0.5f);
    EXPECT_FALSE(Offered()) << "the other thumb might touch the card that comes up";
}

TEST_F(PowerPanel, ExplainsThePowerToAThumbThatStaysUntilAnotherFingerPlays) {
    Begin({{{}, PowerId::Roots, PowerId::MoabiWall}});
    const auto explains = [] { return Tray().Find("Explication")->ActiveSelf(); };
    Touch(2);
    // The first round lifts the finger after reading. The second leaves it on the plate, so that
    // the next touch comes from another finger while this one still rests.
    for (const bool lifted : {true, false}) {
        InputSource::Touch(2, TouchPhase::Began, MiddleOf("Pouvoir"));
        phone->Run(1.2f);
        EXPECT_TRUE(explains()) << lifted;
        if (lifted) InputSource::Touch(2, TouchPhase::Ended, MiddleOf("Pouvoir"));
        phone->Run(1);
    }
    Touch(1);
    // The wait is as long as the hold that opened the explanation, so the resting finger would
    // have had time to open it again.
    phone->Run(1.2f);
    EXPECT_FALSE(explains());
    Touch(2);
    // Neither the long holds nor the choice of another piece may have used the power. Only the
    // short touch on the card below does.
    EXPECT_FALSE(phone->State().HasMoabiWall(0));
    Touch(MiddleOf("Carte"));
    EXPECT_TRUE(phone->State().HasMoabiWall(0));
}

TEST_F(PowerPanel, SpendsNothingWhenAnotherFingerChangesTheCardMeanwhile) {
    Begin({{{}, {}, PowerId::MoabiWall, PowerId::Eruption}});
    Touch(3);
    // Finger 2 goes down on the card of piece 3, and finger 1 then selects piece 2 while it is
    // held. The release lands on a different card from the press and must use neither power, so
    // all 100 essences remain.
    InputSource::Touch(2, TouchPhase::Began, MiddleOf("Carte"));
    phone->Step();
    InputSource::Touch(1, TouchPhase::Began, Seen(phone->Piece(2).Object().Position()));
    phone->Run(0.1f);
    InputSource::Touch(2, TouchPhase::Ended, MiddleOf("Carte"));
    phone->Run(0.5f);
    EXPECT_EQ(phone->Runner().Powers().Essence(0), 100);
}

TEST_F(PowerPanel, LetsThePlayerChooseWhomASanctuaryProtects) {
    Begin({{{}, {}, PowerId::ForestSanctuary}});
    Touch(2);
    Tap();
    EXPECT_EQ(Advice(), "CHOISIS QUI PROTÉGER");
    // A second tap while choosing takes the choice back, and the third begins it anew, so that the
    // touch on piece 4 names the one to protect.
    Tap();
    EXPECT_EQ(Advice(), "TOUCHE LA CARTE") << "called off";
    Tap();
    Touch(4);
    EXPECT_TRUE(phone->State().HasSanctuary(0));
    EXPECT_TRUE(phone->State().sanctuaries[0]->command.Touches(4));
    phone->Run(0.5f);
    EXPECT_FALSE(Offered()) << "its card flies like any other";
}

TEST_F(PowerPanel, APullShootsAndCancelsTheChoice) {
    Begin({{{}, {}, PowerId::ForestSanctuary}});
    Touch(2);
    Tap();
    const auto drag = MatchScript::Flick(4, 1, 0, 0.8f);
    InputSource::Touch(1, TouchPhase::Began, drag->from);
    phone->Step();
    // A finger that has just landed on piece 4 could still become a tap or a pull, so the choice
    // stays open with piece 2 as the one who asks.
    EXPECT_EQ(phone->Runner().Powers().Chooser(), 2);
    // The movement settles it as a pull. The choice is cancelled without cost, and the same
    // gesture goes on to become the shot once it is released.
    InputSource::Touch(1, TouchPhase::Moved, drag->to);
    phone->Step();
    EXPECT_EQ(phone->feedback.back(), "SANCTUAIRE ANNULÉ");
    InputSource::Touch(1, TouchPhase::Ended, drag->to);
    phone->Run(0.1f);
    EXPECT_EQ(phone->State().phase, MatchPhase::Resolving);
    EXPECT_FALSE(phone->State().HasSanctuary(0));
    EXPECT_EQ(phone->Runner().Powers().Essence(0), 100);
}

/// The power's panel itself is a button, as its text says.
TEST_F(PowerPanel, CanBeTappedOnItsPlateToo) {
    Begin({{{}, {}, PowerId::MoabiWall}});
    Touch(2);
    Tray().Find("Pouvoir")->Get<Button>()->Click();
    // A tenth of a second is enough, because the power takes effect with the click and doesn't
    // wait for the card to finish flying.
    phone->Run(0.1f);
    EXPECT_TRUE(phone->State().HasMoabiWall(0));
}

/// With the game's own camera.
TEST(PowerCard, LetsOwnPiecesBeGrabbedAndCoversNoControl) {
    for (const int width : {1600, 1280, 960}) {
        Display::Resize(width, 720);
        World world;
        World::Use here(world);
        AddMatchDisplays();
        Scenes::Register("MatchSandbox", BuildMatchSandbox);
        ASSERT_TRUE(Scenes::Load("MatchSandbox"));
        const auto run = [&](float seconds) {
            for (float t = 0; t < seconds; t += Phone::Frame) world.Step(Phone::Frame);
        };
        run(0.1f);
        auto& runner = *Scenes::FindFirst<MatchRunner>();
        // A long turn keeps the time from running out while the card is being examined.
        runner.Config().turnDuration = 300;
        // The player's turn is awaited for at most 50 * 0.1 = 5 seconds, since the opponent may
        // begin.
        for (int i = 0; i < 50 && !runner.MyTurnToAim(); ++i) run(0.1f);
        MatchScript::Put(0, 9.2f, 0);
        MatchScript::Put(3, 9.3f, -5.3f);
        ASSERT_TRUE(MatchScript::GivePower(1, PowerId::MoabiWall));
        run(0.1f);
        // A flick without strength is used only for its starting point, which is the place of the
        // piece on the screen.
        const auto seen = [](int pion) { return MatchScript::Flick(pion, 1, 0, 0)->from; };
        InputSource::Touch(1, TouchPhase::Began, seen(1));
        run(0.1f);
        InputSource::Touch(1, TouchPhase::Ended, seen(1));
        run(0.6f);
        ASSERT_GT(Scenes::Find("Carte Pouvoir")->Get<CanvasGroup>()->Alpha(), 0.9f);
        for (int pion = 0; pion < 5; ++pion)
            for (const float radii : {-1.3f, 0.0f, 1.3f}) {  // fingers also land beside it
                const PionView& piece = *runner.arena->FindPion(pion);
                // Three points are tried for each piece: its centre and 1.3 radii to either side,
                // which is just outside its edge.
                const Vec3 place = piece.Object().Position() + radii * piece.VisualRadius() * Right;
                EXPECT_FALSE(UiHits::Any(Vec2(Camera::Main()->WorldToScreen(place)))) << width << ": piece " << pion;
            }
        const auto corners = Scenes::Find("Passer mon tour")->Get<Rect>()->Corners();
        for (const char* part : {"Carte", "Pouvoir"})
            for (const Vec2 corner : corners)
                EXPECT_FALSE(Scenes::Find("Carte Pouvoir")->Find(part)->Get<Rect>()->Contains(corner))
                    << width << ": " << part;
    }
    Display::Resize(1600, 720);
}

TEST_F(PowerPanel, AnnouncesOnlyTheOpponentsPowers) {
    using enum PowerId;
    for (OpponentKind opponent : {OpponentKind::Ai, OpponentKind::LocalHotSeat}) {
        // The use of the world has to end before the phone that owns it is destroyed, and both
        // must go before Begin makes new ones.
        here.reset();
        phone.reset();
        Begin({None, None, Eruption, None, None, None, None, Eruption}, opponent);
        const auto told = [] { return Scenes::Find("Pouvoir adverse") != nullptr; };
        ASSERT_TRUE(phone->Runner().Powers().Use(2));
        phone->Step();
        EXPECT_FALSE(told());
        phone->GiveTurnTo(1);
        ASSERT_TRUE(phone->Runner().Powers().Use(7));
        // The announcement may appear at once or with the next frame. If it is already there, it
        // must still be invisible.
        if (told()) EXPECT_EQ(Scenes::Find("Pouvoir adverse")->Get<CanvasGroup>()->Alpha(), 0) << "it fades in";
        phone->Step();
        // Against the computer the player needs to be told. In a hot-seat match both players share
        // the phone, so no announcement is made.
        EXPECT_EQ(told(), opponent == OpponentKind::Ai);
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
