/*
 * Checks sphere casts, overlaps, closest points and bounds against positions worked out by hand.
 * No test here steps the physics: a query has to see a collider as soon as it is added, moved,
 * turned, scaled, disabled or destroyed. The colliders are placed so that a wrong radius, extent
 * or filter changes the result.
 */
#include "PhysicsFixture.h"
#include "engine/Mesh.h"

namespace Vorlane {

class PhysicsQueries : public PhysicsTest {
protected:
    static void ExpectNear(Vec3 a, Vec3 b) { EXPECT_LT(Distance(a, b), 1e-3f) << a.x << " " << a.y << " " << a.z; }
};

TEST_F(PhysicsQueries, SphereCastsHitEveryShapeWhereItIs) {
    // Turned by 45 degrees, the box points an edge at the origin: it begins at 5 - 1.414 = 3.586
    // and not at 4.
    AddBox({5, 0, 0}, {2, 2, 2}).Object().SetRotation(Euler(0, 45, 0));
    AddSphere({0, 0, 5});
    // The pole is met at y = 2, on its straight side, so the distance is 5 - 0.25 - 0.35 = 4.4.
    Scenes::NewObject("Pole").Add<CapsuleCollider>(0.25f, 4).Object().SetPosition({-5, 1, 0});
    Scenes::NewObject("Floor").Add<MeshCollider>(Mesh::Quad({40, 40})).Object().SetPosition({0, -3, 0});
    const float corner = std::sqrt(2.0f);
    const struct {
        // `along` needn't have length 1: the second case passes {0, 0, 3} and still expects a
        // distance in world units.
        Vec3 from, along;
        float radius, distance;
        Vec3 normal;
    } cases[] = {
        {{0, 0, 0}, {1, 0, 0}, 0.5f, 5 - corner - 0.5f, {-1, 0, 0}},
        {{0, 0, 0}, {0, 0, 3}, 0.35f, 5 - 0.85f, {0, 0, -1}},
        {{0, 2, 0}, {-1, 0, 0}, 0.35f, 5 - 0.6f, {1, 0, 0}},
        {{1, 0, 1}, {0, -1, 0}, 0.5f, 2.5f, {0, 1, 0}},
        {{1, 0, 1}, {0, -1, 0}, 0, 3, {0, 1, 0}},
    };
    for (const auto& c : cases) {
        CastHit hit;
        ASSERT_EQ(Physics::SphereCastAll(c.from, c.radius, c.along, 30, {&hit, 1}), 1) << c.distance;
        EXPECT_NEAR(hit.distance, c.distance, 1e-3f);
        ExpectNear(hit.normal, c.normal);
        // The centre stops at `from` plus the distance; the touched point lies one radius from
        // there, against the normal.
        ExpectNear(hit.point, c.from + Normalize(c.along) * c.distance - c.normal * c.radius);
        EXPECT_EQ(Physics::SphereCastAll(c.from, c.radius, c.along, c.distance - 0.01f, {&hit, 1}), 0);
    }
}

TEST_F(PhysicsQueries, IgnoreTriggersLayer2AndDisabledColliders) {
    AddTrigger({2, 0, 0}, Vec3(1));
    AddBox({4, 0, 0}, Vec3(1)).Object().layer = 2;
    AddBox({6, 0, 0}, Vec3(1)).SetEnabled(false);
    AddBox({7, 0, 0}, Vec3(1)).Object().Destroy();
    BoxCollider& seen = AddBox({8, 0, 0}, Vec3(1));
    seen.Object().layer = 5;
    CastHit hits[4];
    ASSERT_EQ(Physics::SphereCastAll(Vec3(0), 0.2f, Right, 30, hits), 1);
    EXPECT_EQ(hits[0].collider, &seen);
    // The sphere reaches x = 7.6 and the visible box begins at 7.5. The four others lie within
    // reach too, so only the filter keeps them out.
    EXPECT_EQ(Physics::OverlapSphere({4, 0, 0}, 3.6f), std::vector<Collider*>{&seen});
    EXPECT_EQ(Physics::OverlapBox({4, 0, 0}, {3.6f, 1, 1}), std::vector<Collider*>{&seen});
    // The sizes are half extents: 4 + 3.4 = 7.4 ends just before the box, while 3.6 above reached
    // into it.
    EXPECT_TRUE(Physics::OverlapBox({4, 0, 0}, {3.4f, 1, 1}).empty());
}

TEST_F(PhysicsQueries, ACastThatStartsInsideHasDistance0) {
    AddSphere({0, 0, 0});
    AddBox({0, -1, 0}, {20, 1, 20});  // the cast sphere only just touches its top
    CastHit hits[4];
    ASSERT_EQ(Physics::SphereCastAll({0.3f, 0, 0}, 0.5f, Right, 5, hits), 1);
    EXPECT_EQ(hits[0].distance, 0);
    // For a cast that starts in an overlap the normal is the reversed direction of the cast. The
    // line between the centres would give +x here.
    ExpectNear(hits[0].normal, {-1, 0, 0});
}

TEST_F(PhysicsQueries, ClosestPointsAndBoundsFollowTheObject) {
    BoxCollider& box = AddBox({1, 0, 0}, {2, 2, 2});
    ExpectNear(box.ClosestPoint({5, 0.5f, 0}), {2, 0.5f, 0});
    ExpectNear(box.ClosestPoint({1.5f, 0.5f, 0}), {1.5f, 0.5f, 0});
    box.Object().SetRotation(Euler(0, 45, 0));
    ExpectNear(box.WorldBounds().extents, {std::sqrt(2.0f), 1, std::sqrt(2.0f)});
    Collider& ball = *AddSphere({0, 0, 4}).Get<Collider>();
    ball.Object().SetLocalScale({1, 2, 1});
    // Only y is stretched, yet the ball stays a sphere: its radius becomes 0.5 * 2 = 1, so it
    // begins at z = 3.
    ExpectNear(ball.ClosestPoint({0, 0, 0}), {0, 0, 3});
    auto& floor = Scenes::NewObject("Floor").Add<MeshCollider>(Mesh::Quad({40, 40}));
    ExpectNear(floor.ClosestPoint({3, 2, -4}), {3, 0, -4});
    ExpectNear(floor.ClosestPoint({30, 2, 0}), {20, 0, 0});
}

}  // namespace Vorlane
