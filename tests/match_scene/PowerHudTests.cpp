#include "engine/Input.h"
#include "engine/InputSource.h"
#include "engine/Renderers.h"
#include "engine/ui/Ui.h"
#include "match_hud/OpponentPowerAnnouncement.h"
#include "match_hud/PowerHud.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchFixture.h"

namespace Vorlane::Match::Runtime {
namespace {

/// The player's hand on pieces that carry the powers under trial.
class PowerPanel : public testing::Test {
protected:
    void Begin(std::array<PowerId, Phone::Pieces> powers, OpponentKind opponent = OpponentKind::Ai) {
        phone.emplace(Phone::Setup{.opponent = opponent, .powers = powers, .tune = [](MatchRunner& runner) {
                                       SceneObject& eye = Scenes::NewObject("Caméra");
                                       eye.SetPosition({0, 20, -8});
                                       eye.SetRotation(LookAlong(Vec3{0, -20, 8}));
                                       eye.Add<Camera>();
                                       runner.localSource = Scenes::NewObject("Joueur").Add<LocalTouchShotSource>();
                                   }});
        here.emplace(phone->world);
        PowerHud::Ensure(phone->Runner());
        OpponentPowerAnnouncement::Ensure(phone->Runner());
        phone->StartPlay();
        phone->GiveTurnTo(0);
        phone->Step();
    }
    /// Grabs the piece and lets go again.
    void Touch(int pion) {
        const Vec2 seen(Camera::Main()->WorldToScreen(phone->Piece(pion).Object().Position()));
        InputSource::Touch(1, TouchPhase::Began, seen);
        phone->Step();
        InputSource::Touch(1, TouchPhase::Ended, seen);
        phone->Run(0.5f);
    }
    static SceneObject& Tray() { return *Scenes::Find("Carte Pouvoir"); }
    static bool Offered() { return Tray().Get<CanvasGroup>()->Alpha() > 0.9f; }
    static std::string Advice() { return Tray().Find("Pouvoir/Consigne")->Get<Label>()->Text(); }
    void Tap() {
        Tray().Find("Carte")->Get<Button>()->Click();
        phone->Run(1);
    }

    std::optional<Phone> phone;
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
    Tap();
    EXPECT_EQ(phone->Runner().Powers().Essence(0), 30);
}

TEST_F(PowerPanel, LetsThePlayerChooseWhomASanctuaryProtects) {
    Begin({{{}, {}, PowerId::ForestSanctuary}});
    Touch(2);
    Tap();
    EXPECT_EQ(Advice(), "CHOISIS QUI PROTÉGER");
    Tap();
    EXPECT_EQ(Advice(), "TOUCHE LA CARTE") << "called off";
    Tap();
    Touch(4);
    EXPECT_TRUE(phone->State().HasSanctuary(0));
    EXPECT_TRUE(phone->State().sanctuaries[0]->command.Touches(4));
    phone->Run(0.5f);
    EXPECT_FALSE(Offered()) << "its card flies like any other";
}

TEST_F(PowerPanel, TellsOnlyOfTheOpponentsPowers) {
    using enum PowerId;
    for (OpponentKind opponent : {OpponentKind::Ai, OpponentKind::LocalHotSeat}) {
        here.reset();
        phone.reset();
        Begin({None, None, Eruption, None, None, None, None, Eruption}, opponent);
        const auto told = [] { return Scenes::Find("Pouvoir adverse") != nullptr; };
        ASSERT_TRUE(phone->Runner().Powers().Use(2));
        phone->Step();
        EXPECT_FALSE(told());
        phone->GiveTurnTo(1);
        ASSERT_TRUE(phone->Runner().Powers().Use(7));
        phone->Step();
        EXPECT_EQ(told(), opponent == OpponentKind::Ai);
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
