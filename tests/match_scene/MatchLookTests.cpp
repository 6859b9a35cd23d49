// How pieces are squashed and raise dust, and how the two sides are told apart.

#include <cmath>

#include "engine/Display.h"
#include "engine/Particles.h"
#include "match_fx/ImpactBurst.h"
#include "match_fx/TeamDresser.h"
#include "match_fx/TurnHighlight.h"
#include "match_scene/MatchCards.h"
#include "match_scene/PitchFixture.h"
#include "match_scene/looks/DustTrail.h"
#include "match_scene/looks/ElasticBounce.h"
#include "ui/CrestTexture.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {
namespace {

using MatchLook = PitchTest;

// The expected scales are the resting scale (2, 1, 2) times a factor. The pinch widens by 0.28, so
// x is 2 * 1.28 = 2.56, and y is 1 - 0.75 * 0.28 = 0.79. The impact that follows shortens x by
// 0.2, to 2 * 0.8 = 1.6. That is reckoned from the resting 2 and not from the pinched 2.56, so a
// new bounce must not take a half-finished one as its rest.
TEST_F(MatchLook, BouncesComeBackToTheirShape) {
    SceneObject& visual = Scenes::NewObject("Visuel");
    visual.SetLocalScale({2, 1, 2});
    ElasticBounce bounce;
    bounce.Bind(&visual);
    bounce.Pinch(0.75f, 0.28f, 3.2f, 3.2f);
    // A tick this short applies the pose while it is still practically at its strongest.
    bounce.Tick(0.0001f);
    ExpectNear(visual.LocalScale(), {2.56f, 0.79f, 2.56f}, 0.01f);
    bounce.Impact(Vorlane::Right, 0.75f, 0.2f, 3.2f, 3.2f);
    bounce.Tick(0.0001f);
    ExpectNear(visual.LocalScale(), {1.6f, 1.06f, 2.2f}, 0.01f);

    // The limit of 3 seconds keeps the loop finite if a bounce doesn't come to an end.
    float lasted = 0;
    for (; bounce.Running() && lasted < 3; lasted += 0.01f) bounce.Tick(0.01f);
    EXPECT_NEAR(lasted, 1.44f, 0.03f);
    // This compares exactly: the last tick has to write back the stored scale, since a value that
    // merely came close would add up over many bounces.
    EXPECT_EQ(visual.LocalScale(), Vec3(2, 1, 2));

    // The visual may disappear in the middle of a bounce. The next tick has to notice this and
    // stop, without touching the destroyed object.
    bounce.Pinch(1, 1, 1, 1);
    visual.Destroy();
    bounce.Tick(0.1f);
    EXPECT_FALSE(bounce.Running());
}

TEST_F(MatchLook, KeepsStillForWhoeverAskedForLessMotion) {
    SceneObject& visual = Scenes::NewObject("Visuel");
    ElasticBounce bounce;
    bounce.Bind(&visual);
    bounce.Pinch(0.75f, 0.28f, 3.2f, 3.2f);
    bounce.Tick(0.01f);
    // The preference changes while a pinch is under way, so the refused impact must also end that
    // pinch and restore the scale.
    Preferences::Set(UiExperiencePreferences::ReducedMotionKey, 1);
    bounce.Impact(Vorlane::Right, 0.75f, 0.2f, 3.2f, 3.2f);
    EXPECT_FALSE(bounce.Running());
    EXPECT_EQ(visual.LocalScale(), Vec3(1)) << "not left squashed";
    // Preferences are reached through static calls, so the setting would carry over into later
    // tests if it stayed.
    Preferences::Remove(UiExperiencePreferences::ReducedMotionKey);
}

TEST_F(MatchLook, DustFollowsTheSpeedButNotAJump) {
    PionView& pion = Piece(3);
    DustTrail trail;
    trail.Build(pion, 0.4f, 0.1f);
    // Build has just added its particles to the piece, so they are the last child.
    const auto* dust = pion.Object().Children().back()->Get<ParticleSystem>();
    for (auto [speed, rate] : {std::pair{0.5f, 0.0f}, {0.6f, 8.0f}, {14.0f, 24.0f}, {30.0f, 24.0f}, {2500.0f, 0.0f}}) {
        // The trail is told no speed and has to find it from the distance moved: 0.6 * 0.02 is
        // 0.012 units in a tick. The tiny extra keeps rounding from putting 0.6 below the point
        // where dust begins. At 2500 the piece moves 50 units in one tick, which counts as being
        // placed elsewhere.
        pion.Object().SetPosition(pion.Object().Position() + Vorlane::Right * (speed * 0.02f + 1e-5f));
        trail.Tick(0.02f);
        EXPECT_NEAR(dust->rate, rate, 0.1f) << speed;
    }
    // With no time passed, distance divided by time has no usable value, so the rate has to be
    // zero.
    trail.Tick(0);
    EXPECT_EQ(dust->rate, 0) << "while time stands still";
}

TEST_F(MatchLook, TheOldestRingOfAnImpactIsUsedAgain) {
    SceneObject& parent = Scenes::NewObject("Ondes");
    ImpactBurst silent, rings;
    // Without a material, Build makes no rings, and Emit has to cope with having none.
    silent.Build(parent, nullptr, 8, Color::White);
    silent.Emit(Vec3(0), 1, 1, 1, 1);
    EXPECT_TRUE(parent.Children().empty());

    rings.Build(parent, Material::Make("Onde", "Sprites/Default"), 2, Color::White);
    // There are two rings for three impacts, so the third takes the ring of the first. That is why
    // child 0 ends up at x = 3.
    for (float x : {1.0f, 2.0f, 3.0f}) rings.Emit({x, 0, 0}, 0.25f, 4, 1, 0.5f);
    EXPECT_EQ(parent.Children()[0]->Position().x, 3);
    rings.Tick(0.25f);
    EXPECT_NEAR(parent.Children()[0]->LocalScale().x, 0.75f * 2, 1e-4f);
    // Both ticks together last 0.5 seconds, the last argument given to Emit, so the ring of the
    // second impact is switched off by now.
    rings.Tick(0.25f);
    EXPECT_FALSE(parent.Children()[1]->Active());
}

class KnownTeam : public ITeamVisualSource {
public:
    KnownTeam(int team, std::string name) : team(team), name(std::move(name)) {}

private:
    std::optional<TeamVisual> TryGetTeamVisual(int teamId) override {
        // An empty answer is what lets the search go on to the other source.
        if (teamId != team) return {};
        // The green given here must not reach the result: the cases below expect the kit of the
        // side.
        return TeamVisual{name, {0, 1, 0}, nullptr};
    }
    int team;
    std::string name;
};

TEST(TeamVisuals, AskBothSourcesButKeepTheKitOfTheSide) {
    TeamVisuals::Source = std::make_shared<KnownTeam>(1, "first");
    TeamVisuals::Fallback = std::make_shared<KnownTeam>(2, "second");
    struct Case {
        int slot, team;
        const char *label, *name;
        Color kit;
    };
    // A label wins over the name from a source, and slot 5 is dressed like slot 1. Team 3 is known
    // to neither source, so its name stays empty while its kit is still set.
    const Case cases[]{{0, 1, "", "first", TeamVisuals::HomeKit},
                       {1, 2, "", "second", TeamVisuals::AwayKit},
                       {5, 2, "label", "label", TeamVisuals::AwayKit},
                       {1, 3, "", "", TeamVisuals::AwayKit}};
    for (const Case& c : cases) {
        const TeamVisual look = TeamVisuals::Resolve(c.slot, c.team, c.label);
        EXPECT_EQ(look.displayName, c.name);
        EXPECT_EQ(look.color, c.kit);
    }
    TeamVisuals::Source = TeamVisuals::Fallback = nullptr;
}

TEST_F(MatchLook, EveryPieceWearsItsSidesKit) {
    phone.Runner().Object().Add<TeamDresser>();
    phone.Step();
    const auto kit = [this](int id) {
        // Property block 0 carries the kit and block 1 the face. Find's result is used unchecked,
        // so the dresser must have run a step first.
        return std::get<Color>(*Piece(id).Object().GetInChildren<MeshRenderer>()->Properties(0).Find("_BaseColor"));
    };
    EXPECT_EQ(kit(1), TeamVisuals::HomeKit);
    EXPECT_EQ(kit(6), TeamVisuals::AwayKit);
}

TEST(TurnHighlight, LightsWhoeverMayPlayHere) {
    struct Case {
        OpponentKind opponent;
        int localSlot, activeSlot;
        bool lit;
    };
    using enum OpponentKind;
    for (const Case& c : {Case{LocalHotSeat, 0, 0, true},
                          {LocalHotSeat, 0, 1, true},
                          {Remote, 0, 0, true},
                          {Remote, 0, 1, false},
                          {Remote, 1, 1, true}}) {
        Phone phone({.opponent = c.opponent, .localSlot = c.localSlot});
        World::Use here(phone.world);
        phone.Runner().Object().Add<TurnHighlight>();
        phone.StartPlay();
        phone.GiveTurnTo(c.activeSlot);
        phone.Step();
        for (int id : {1, 6}) {
            const SceneObject* halo = phone.Runner().Object().Find("Halo Pion " + std::to_string(id));
            ASSERT_TRUE(halo);
            // Pieces 0 to 4 belong to slot 0 and 5 to 9 to slot 1, so dividing by 5 gives the
            // slot: 1 / 5 is 0 and 6 / 5 is 1.
            EXPECT_EQ(halo->Get<MeshRenderer>()->Enabled(), c.lit && id / 5 == c.activeSlot) << id;
        }
    }
}

/// A picture with a green upper half and a red lower half.
std::shared_ptr<Sprite> Tall() {
    Image32 image(30, 60, {255, 0, 0, 255});
    // Row 0 is the bottom of the picture, so rows 30 to 59 are the upper half.
    for (int y = 30; y < 60; ++y)
        for (int x = 0; x < 30; ++x) image.At(x, y) = {0, 255, 0, 255};
    return Sprite::Make("Portrait", Texture::FromImage("Portrait", image));
}

TEST_F(MatchLook, APieceShowsTheHeadOnItsCard) {
    const auto art = Tall();
    MatchCards::ArtFor = [&](const std::string&) { return art; };
    Piece(3).ApplyLineup({.pionId = 3, .cardId = "card"});
    // The hook is cleared before the step, so ApplyLineup itself must have asked for the art. It
    // also refers to a local variable and must not outlive it.
    MatchCards::ArtFor = nullptr;
    phone.Step();

    const PropertyBlock& face = Piece(3).Object().GetInChildren<MeshRenderer>()->Properties(1);
    EXPECT_EQ(std::get<std::shared_ptr<Texture>>(*face.Find("_BaseMap")), art->texture);
    const Vec4 shown = std::get<Vec4>(*face.Find("_BaseMap_ST"));
    // The first two numbers scale a texture coordinate and the last two shift it, so this gives
    // the point of the picture seen at a place on the face.
    const auto seen = [&](Vec2 place) { return place * Vec2(shown) + Vec2(shown.z, shown.w); };
    EXPECT_NEAR(seen({0.5f, 0.5f}).x, 0.5f, 0.001f);
    EXPECT_GT(seen({0.5f, 0.02f}).y, 0.5f) << "not the lower half";
    EXPECT_LT(seen({0.5f, 0.98f}).y, 1);
}

/// A resumed match doesn't wait for downloads, so a face may arrive after the match has started.
TEST_F(MatchLook, APieceWaitsForItsServedFaceBehindItsCrest) {
    // The test completes this task by hand, which lets it look at the piece before and after the
    // picture arrives.
    TaskCompletion<std::shared_ptr<Sprite>> picture;
    MatchCards::FaceFor = [](const std::string& id, int) { return CollectibleCardView::Data{.remoteArtKey = id}; };
    CollectibleCardView::AcquireRemoteArt = [&](std::string) { return picture.GetTask(); };
    Piece(3).ApplyLineup({.pionId = 3, .cardId = "served"});
    phone.Step();
    EXPECT_FALSE(Piece(3).CardArt()) << "nobody else's face";
    const auto art = Tall();
    picture.Complete(art);
    // The piece takes up the finished picture during a step.
    phone.Step();
    EXPECT_EQ(Piece(3).CardArt(), art);
    MatchCards::FaceFor = nullptr;
    CollectibleCardView::AcquireRemoteArt = nullptr;
}

TEST(CrestTexture, KeepsALogosShape) {
    ASSERT_TRUE(Display::Open({.width = 64, .height = 64, .headless = true, .samples = 0}));
    {
        // The inner scope lets go of this crest before the display that it was drawn with is
        // closed.
        const auto crest = std::static_pointer_cast<RenderTexture>(CrestTexture::Get(Tall(), 0.1f, Color::White));
        const Image32 seen = crest->ReadBack();
        const int middle = CrestTexture::Size / 2;
        // The logo is half as wide as it is high. Reaching at least 0.37 of the size upwards, and
        // at most 0.5, it reaches no more than 0.25 sideways. The point at 0.3 must therefore be
        // background, whereas a logo stretched to a square would cover it.
        EXPECT_EQ(seen.At(middle, middle + int(0.37f * CrestTexture::Size)), (Color32{0, 255, 0, 255}));
        EXPECT_EQ(seen.At(middle + int(0.3f * CrestTexture::Size), middle), (Color32{255, 255, 255, 255}))
            << "as narrow as the logo";
    }
    Display::Close();
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
