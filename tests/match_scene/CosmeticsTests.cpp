/*
 * Dresses the ball, pieces, goals and mascots in other models and materials, and checks that the
 * old look returns. The tests change `sets`, which the applier reads through
 * MatchCosmetics::Source by side, and then call Apply or let some frames pass. Models are boxes
 * with a material named "Bloc", so counting those shows what is worn. An empty set means the
 * original look.
 */
#include <algorithm>

#include "engine/Renderers.h"
#include "match_fx/MatchCosmeticsApplier.h"
#include "match_fx/StadiumMascot.h"
#include "match_scene/MatchFixture.h"

namespace Vorlane::Match::Runtime {
namespace {

class CosmeticsTest : public testing::Test {
protected:
    CosmeticsTest() {
        // The source is global and refers to this fixture, so the destructor has to clear it, or
        // it would outlive the sets it reads.
        MatchCosmetics::Source = [this](int slot) { return sets[slot]; };
        applier = phone.Runner().AddSibling<MatchCosmeticsApplier>();
    }
    ~CosmeticsTest() override { MatchCosmetics::Source = nullptr; }

    /// A box of that size, whose physics body must be removed before it is used.
    static std::function<void(SceneObject&)> Block(float size) {
        return [size](SceneObject& object) {
            object.Add<MeshRenderer>(Mesh::Box(Vec3(1)), Material::Make("Bloc", "Lit"));
            object.Add<BoxCollider>(Vec3(size));
            object.Add<RigidBody>();
            object.SetLocalScale(size);
        };
    }
    // Leaves out disabled renderers, so an original that is hidden under a model doesn't count,
    // nor does anything that isn't a mesh.
    static std::vector<Renderer*> Visible(const SceneObject& object) {
        auto all = object.GetAllInChildren<Renderer>();
        std::erase_if(all, [](Renderer* r) { return !r->Enabled() || !dynamic_cast<MeshRenderer*>(r); });
        return all;
    }
    static bool IsBlock(const Renderer& r) { return r.MainMaterial() && r.MainMaterial()->name == "Bloc"; }
    // Counts over the whole scene, so a block left behind anywhere would be noticed.
    static int Worn() {
        int count = 0;
        for (const Renderer* r : Scenes::FindAll<Renderer>()) count += IsBlock(*r);
        return count;
    }

    Phone phone;
    World::Use here{phone.world};
    CosmeticSet sets[2];
    Ref<MatchCosmeticsApplier> applier;
};

TEST_F(CosmeticsTest, AReplacedBallKeepsItsSizeAndItsBody) {
    const SceneObject& ball = phone.Ball().Object();
    const auto before = Visible(ball);
    const Bounds old = before.at(0)->WorldBounds();
    // A box three units wide, far from the ball's size: it must be scaled and centred to fill the
    // old bounds.
    sets[0].ball.model = Block(3);
    for (int times = 0; times < 2; ++times) MatchCosmetics::NotifyChanged(), applier->Apply();
    const auto now = Visible(ball);
    ASSERT_EQ(now.size(), 1u) << "dressed twice, worn once";
    EXPECT_EQ(now[0]->MainMaterial()->name, "Bloc");
    EXPECT_NEAR(now[0]->WorldBounds().extents.x, old.extents.x, 0.01f);
    EXPECT_NEAR(glm::distance(now[0]->WorldBounds().centre, old.centre), 0, 0.01f);
    // The model's own collider has to go, or the ball would have a second shape besides its own.
    EXPECT_FALSE(now[0]->Get<Collider>());

    sets[0] = {};
    applier->Apply();
    // Compares the renderers themselves, so the originals must have been kept and hidden, not
    // rebuilt.
    EXPECT_EQ(Visible(ball), before);
}

TEST_F(CosmeticsTest, PiecesGetTheirOwnLookBack) {
    const auto gold = Material::Make("Or", "Lit");
    const auto before = Visible(phone.Piece(7).Object()).at(0)->materials;
    sets[1].pion = {.model = Block(1)};
    applier->Apply();
    EXPECT_EQ(Worn(), 5) << "one side's pieces";
    // Going from a model straight to a material has to take the model off first, hence no blocks
    // below.
    sets[1].pion = {.material = gold};
    applier->Apply();
    EXPECT_EQ(Worn(), 0);
    const Renderer* painted = Visible(phone.Piece(7).Object()).at(0);
    // A piece has two materials. Only the first is replaced; the second, its face, stays as it
    // was.
    EXPECT_EQ(painted->materials, (std::vector{gold, before.at(1)})) << "all but the face";
    sets[1] = {};
    applier->Apply();
    EXPECT_EQ(Visible(phone.Piece(7).Object()).at(0)->materials, before);
    phone.StartPlay();
    phone.Piece(7).ApplyTeamColor({1, 0, 0});  // the piece still refers to its own meshes
    phone.Run(0.1f);
}

TEST_F(CosmeticsTest, AModelMovesWithAllItsParts) {
    sets[1].pion.model = [](SceneObject& object) {
        // The model's root has no mesh of its own. All three children must end up under the visual
        // root, and all must go when the set is emptied.
        for (int part = 0; part < 3; ++part) Block(1)(object.AddChild("Partie"));
    };
    applier->Apply();
    PionView& pion = phone.Piece(7);
    EXPECT_EQ(Visible(*pion.visualRoot).size(), 3u);
    sets[1] = {};
    applier->Apply();
    EXPECT_EQ(Worn(), 0);
}

TEST_F(CosmeticsTest, AGoalCanKeepItsFrameAndGetOrnaments) {
    // Stands in for the stadium's goal at the left end. The applier finds the parts by name: the
    // posts take `material`, the net `trimMaterial`.
    const auto add = [](const char* name) {
        SceneObject& part = Scenes::NewObject(name);
        part.SetPosition({-10, 0, 0});
        return Ref(part.Add<MeshRenderer>(Mesh::Box(Vec3(1)), Material::Make(name, "Lit")));
    };
    const auto posts = add("Poteaux"), net = add("Filet");
    const auto gold = Material::Make("Or", "Lit"), silk = Material::Make("Filet", "Lit");
    const auto ornament = [](SceneObject& object) {
        SceneObject& gem = object.AddChild("Gemme");
        // A goal model is laid out for the right end. At the left it is turned half round, so (10,
        // 1, 2) becomes (-10, 1, -2); after the change of ends it stands as it was made.
        gem.SetLocalPosition({10, 1, 2});
        Block(1)(gem);
    };
    sets[0].goal = {.model = ornament, .material = gold, .trimMaterial = silk};
    applier->Apply();
    EXPECT_EQ(posts->MainMaterial(), gold);
    EXPECT_EQ(net->MainMaterial(), silk);
    // Without any block this gives the origin, which is far from both expected places, so a
    // missing gem fails too.
    const auto gemPlace = [] {
        for (const Renderer* r : Scenes::FindAll<Renderer>())
            if (IsBlock(*r)) return r->Object().Position();
        return Vec3(0);
    };
    EXPECT_NEAR(glm::distance(gemPlace(), {-10, 1, -2}), 0, 0.01f) << "turned round";
    phone.Runner().ChangeEnds();
    phone.Run(0.1f);
    EXPECT_NEAR(glm::distance(gemPlace(), {10, 1, 2}), 0, 0.01f);
    EXPECT_NE(posts->MainMaterial(), gold) << "these are the opponent's now";
    sets[0] = {};
    applier->Apply();
    EXPECT_EQ(Worn(), 0);
}

TEST_F(CosmeticsTest, AMascotStandsAtTheGoalThatItsSideDefends) {
    sets[1].mascot.model = Block(1);
    applier->Apply();
    ASSERT_EQ(Worn(), 1);
    const auto all = Scenes::FindAll<Renderer>();
    // Can be dereferenced below, because the assertion above has stopped the test unless exactly
    // one block exists.
    const auto mascot = std::ranges::find_if(all, [](Renderer* r) { return IsBlock(*r); });
    EXPECT_GT((*mascot)->Object().Position().x, 5);
}

TEST_F(CosmeticsTest, GoalsAndMascotsFollowTheirSidesAtHalfTime) {
    SceneObject& left = Scenes::NewObject("Mascotte");
    left.SetPosition({-11, 0, 3});
    auto& own = left.Add<StadiumMascot>();
    own.teamSlot = 0;
    sets[0].mascot.model = Block(1);
    sets[0].goal.model = Block(2);
    // Apply isn't called in this test: the applier has to notice the sets, and later the change of
    // ends, while frames pass.
    phone.Run(0.1f);
    const auto blocksOnTheLeft = [] {
        int count = 0;
        // The mascot and the goal each wear one block. Both start beyond x = -5 and must both be
        // gone from there after the change, while the total stays 2.
        for (const Renderer* r : Scenes::FindAll<Renderer>()) count += IsBlock(*r) && r->Object().Position().x < -5;
        return count;
    };
    EXPECT_EQ(blocksOnTheLeft(), 2);
    phone.Runner().ChangeEnds();
    phone.Run(0.1f);
    EXPECT_EQ(Worn(), 2);
    EXPECT_EQ(blocksOnTheLeft(), 0);
    // The stadium's figure keeps its place and changes its side instead, since side 1 now defends
    // that end.
    EXPECT_EQ(own.teamSlot, 1) << "the stadium's own mascot stays where it is";
    EXPECT_TRUE(left.Active());
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
