/*
 * Steps small scenes and checks speeds, positions and reports against values from the collision
 * rules: a bounce keeps 0.6 of the closing speed, and equal bodies share the momentum. The tests
 * first cover single bounces, then what listeners hear, then how bodies react to changes from
 * outside. Most loops reuse one world, so they switch off the bodies of a finished case before
 * adding the next ones. Steps run in fixed lengths of 0.02 s, which is what the distances in the
 * comments and checks are based on.
 */
#include "PhysicsFixture.h"

#include <cmath>
#include <limits>

#include "base/Random.h"
#include "engine/Mesh.h"

namespace Vorlane {

using PhysicsBounces = PhysicsTest;
using PhysicsContacts = PhysicsTest;
using PhysicsBodies = PhysicsTest;

// --- bounces ---

TEST_F(PhysicsBounces, FromAWallAreExactAtEverySpeed) {
    AddBox({1, 0, 0}, {2, 4, 20});
    // Each speed comes back times 0.6, for example 30 * 0.6 = 18. The last case is too slow to
    // bounce and has to stop dead.
    const struct { float speed, back; } cases[] = {{30, 18}, {32, 19.2f}, {7.3f, 4.38f}, {0.6f, 0.36f}, {0.4f, 0}};
    for (const auto& c : cases)
        for (float start : {-1.0f, -1.037f, -1.111f, -1.2f}) {  // hits the wall at different moments within a step
            // Nothing else changes the speed, so the loop below runs until the wall is hit. At
            // speed 30 the ball moves 0.6 a step and starts 0.65 to 0.85 away from touching, so it
            // arrives during the second step.
            RigidBody& ball = AddSphere({start, 0, 0}, {c.speed, 0, 0}, 0.35f);
            while (ball.Velocity().x == c.speed) Steps(1);
            EXPECT_NEAR(ball.Velocity().x, -c.back, 1e-4f) << c.speed << " from " << start;
            // Otherwise the next ball would run into this one.
            ball.Object().SetActive(false);
        }
}

TEST_F(PhysicsBounces, LoseSpeedAlongAWallOnlyToFriction) {
    AddBox({0, 0, 1}, {40, 4, 2});
    for (float friction : {0.0f, 0.05f, 0.6f}) {
        Physics::SetMaterial({.friction = friction, .bounciness = 0.6f});
        RigidBody& piece = AddSphere({0, 0, -0.6f}, {20, 0, 10});
        // With turning locked too, friction can only take speed and can't turn any of it into
        // spin.
        piece.SetFreedom({.moveY = false, .turnX = false, .turnY = false, .turnZ = false});
        Steps(3);
        EXPECT_NEAR(piece.Velocity().z, -6, 1e-3f);
        // The bounce changes z from 10 to -6, a push of 16, and friction takes its share of that
        // along the wall: 0.6 * 16 = 9.6 leaves 10.4.
        EXPECT_NEAR(piece.Velocity().x, 20 - friction * 16, 1e-3f) << friction;
        piece.Object().SetActive(false);
    }
}

TEST_F(PhysicsBounces, SendAStruckPieceAlongTheLineOfCentres) {
    for (float offset : {0.0f, 0.2f, 0.5f, 0.8f})
        for (float start : {-3.0f, -3.05f, -3.11f}) {
            RigidBody& struck = AddSphere({0, 0, 0});
            RigidBody& striker = AddSphere({start, 0, offset}, {30, 0, 0});
            Steps(10);
            const Vec3 way = Normalize(struck.Velocity());
            // The spheres touch when their centres are 1 apart, so the z part of the line between
            // them is the offset itself. For 0.5 the struck piece leaves along (0.866, 0, -0.5). A
            // hit noticed only at the end of a step would bend this direction.
            EXPECT_NEAR(way.z, -offset, 2e-3f) << "from " << start;
            // Both have the same mass, so together they must keep the 30 that the striker brought.
            EXPECT_NEAR(Length(striker.Velocity() + struck.Velocity() - Vec3(30, 0, 0)), 0, 1e-3f);
            struck.Object().SetActive(false), striker.Object().SetActive(false);
        }
}

TEST_F(PhysicsBounces, KeepEverybodyOnThePitch) {
    const Vec2 half{9, 5};
    AddWalls(half);
    // A fixed seed, so that a failure can be repeated.
    Random random(7);
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < 11; ++i) bodies.push_back(&AddSphere({i * 1.5f - 7.5f, 0, i % 3 * 2.0f - 2}));
    for (int round = 0; round < 200; ++round) {
        for (RigidBody* body : bodies) {
            const float turn = random.Range(0.0f, 2 * Pi);
            // At 32 a body covers 0.64 a step, more than its own radius, so bodies are also
            // pressed against walls and each other at full speed.
            body->SetVelocity(Vec3(std::cos(turn), 0, std::sin(turn)) * 32.0f);
        }
        Steps(15);
        for (RigidBody* body : bodies) {
            const Vec3 at = body->Object().Position();
            // y is compared exactly: these bodies can't move vertically, so not even a rounding
            // error may appear there.
            ASSERT_TRUE(std::abs(at.x) < half.x && std::abs(at.z) < half.y && at.y == 0) << at.x << " " << at.z;
        }
    }
}

// --- contacts and triggers ---

TEST_F(PhysicsContacts, AreReportedOnceToBothSidesWithTheSpeedBeforeTheBounce) {
    // The gap of 0.2 closes at 12 + 4 = 16, which is 0.32 a step, so they meet within the first
    // step.
    RigidBody& ball = AddSphere({-0.6f, 0, 0}, {12, 0, 0});
    RigidBody& piece = AddSphere({0.6f, 0, 0}, {-4, 0, 0});
    auto& ballListener = ball.Object().Add<Listener>();
    auto& pieceListener = piece.Object().Add<Listener>();
    ballListener.react = [&](const Contact&) { EXPECT_LT(ball.Velocity().x, 0) << "told before the solver"; };
    Steps(5);
    ASSERT_EQ(ballListener.contacts.size(), 1u);
    ASSERT_EQ(pieceListener.contacts.size(), 1u);
    EXPECT_EQ(ballListener.contacts[0].other, piece.Get<Collider>());
    // The speed is the other's minus one's own: -4 - 12 = -16 for the ball and 12 + 4 = 16 for the
    // piece.
    EXPECT_EQ(ballListener.contacts[0].relativeVelocity, Vec3(-16, 0, 0));
    EXPECT_EQ(pieceListener.contacts[0].relativeVelocity, Vec3(16, 0, 0));
    EXPECT_EQ(ballListener.contacts[0].points, 1u);
}

TEST_F(PhysicsContacts, OfBodiesAtRestAreReportedAgainAtTheNextHit) {
    const struct {
        Vec3 velocity;
        // The spheres start exactly touching, which is already one contact. Only pushing into the
        // ball adds a second; moving away or sliding past doesn't.
        size_t contacts;
    } cases[] = {{{10, 0, 0}, 2}, {{-10, 0, 0}, 1}, {{0, 0, 10}, 1}};
    for (const auto& [velocity, contacts] : cases) {
        RigidBody& piece = AddSphere({-0.5f, 0, 0});
        RigidBody& ball = AddSphere({0.5f, 0, 0});
        auto& listener = ball.Object().Add<Listener>();
        Steps(5);
        // The pair hasn't separated since its first contact, so a report that waited for a new
        // touch would miss this hit.
        piece.SetVelocity(velocity);
        Steps(5);
        EXPECT_EQ(listener.contacts.size(), contacts) << velocity.x << " " << velocity.z;
        piece.Object().SetActive(false), ball.Object().SetActive(false);
    }
}

TEST_F(PhysicsContacts, AreReportedByContactOrder) {
    // One piece touches two others and the ball within one step; the ball was created last.
    RigidBody& shooter = AddSphere({0, 0, 0});
    RigidBody& seven = AddSphere({0.5f, 0, 0.85f});
    RigidBody& three = AddSphere({0.5f, 0, -0.85f});
    RigidBody& ball = AddSphere({-0.78f, 0, 0}, Vec3(0), 0.3f);
    // The listener hears the others from the lowest order to the highest: -1, 3, 7. Creation order
    // would have given seven, three, ball.
    shooter.contactOrder = 1, seven.contactOrder = 7, three.contactOrder = 3, ball.contactOrder = -1;
    auto& listener = shooter.Object().Add<Listener>();
    Steps(1);
    ASSERT_EQ(listener.contacts.size(), 3u);
    EXPECT_EQ(listener.contacts[0].other->Body(), &ball);
    EXPECT_EQ(listener.contacts[1].other->Body(), &three);
    EXPECT_EQ(listener.contacts[2].other->Body(), &seven);
}

TEST_F(PhysicsContacts, WithAKinematicBodyAreReportedAndDoNotMoveIt) {
    RigidBody& frozen = AddSphere({0, 0, 0});
    frozen.SetKinematic(true);
    // A kinematic body keeps its place in spite of this velocity, and the bounce doesn't count it
    // either.
    frozen.SetVelocity({5, 0, 0});
    auto& listener = frozen.Object().Add<Listener>();
    RigidBody& ball = AddSphere({-1.2f, 0, 0}, {10, 0, 0});
    Steps(3);
    EXPECT_EQ(listener.contacts.size(), 1u);
    EXPECT_EQ(frozen.Object().Position(), Vec3(0));
    // 10 * 0.6 = 6, as from a wall. Had the 5 of the frozen body counted, the ball would go on at
    // 5 - 0.6 * 5 = 2.
    EXPECT_NEAR(ball.Velocity().x, -6, 1e-4f);
}

TEST_F(PhysicsContacts, TriggersReportEveryEntryOnce) {
    BoxCollider& goal = AddTrigger({5, 0, 0}, {2, 2, 4});
    auto& goalListener = goal.Object().Add<Listener>();
    RigidBody& ball = AddSphere({0, 0, 0.3f}, {32, 0, 0}, 0.35f);
    auto& ballListener = ball.Object().Add<Listener>();
    // 30 steps of 0.64 carry the ball 19.2 along, right through the trigger between x = 4 and 6,
    // with several steps inside it.
    Steps(30);
    EXPECT_EQ(ball.Velocity().x, 32) << "a trigger slowed the ball";
    EXPECT_EQ(goalListener.triggers, std::vector<Collider*>{ball.Get<Collider>()});
    EXPECT_EQ(ballListener.triggers, std::vector<Collider*>{&goal});

    // A kinematic body, moved slowly through the trigger, with its collider on a child.
    SceneObject& frozen = Scenes::NewObject("Frozen");
    frozen.Add<RigidBody>().SetKinematic(true);
    auto& child = frozen.AddChild("Body").Add<SphereCollider>(0.35f);
    for (float x = 3; x < 7; x += 0.01f) frozen.SetPosition({x, 0, 0.31f}), Steps(1);
    ASSERT_EQ(goalListener.triggers.size(), 2u);
    // The listener gets the collider that entered, even though the body is on the parent.
    EXPECT_EQ(goalListener.triggers[1], &child);
    // The loop ended near x = 7, clear of the trigger, so this jump back is a new entry. The
    // second step inside adds nothing.
    frozen.SetPosition({5, 0, 0}), Steps(2);
    EXPECT_EQ(goalListener.triggers.size(), 3u);
}

TEST_F(PhysicsContacts, IgnoredPairsPassUntilRestored) {
    RigidBody& a = AddSphere({0, 0, 0});
    RigidBody& b = AddSphere({-1.1f, 0, 0}, {10, 0, 0});
    auto& listener = a.Object().Add<Listener>();
    Collider &one = *a.Get<Collider>(), &other = *b.Get<Collider>();
    // The order of the two colliders doesn't matter, neither here nor when asking or restoring.
    Physics::SetIgnored(one, other, true);
    EXPECT_TRUE(Physics::Ignored(other, one));
    // 5 steps of 0.2 bring b from -1.1 to about -0.1, deep inside a.
    Steps(5);
    EXPECT_EQ(b.Velocity().x, 10);
    EXPECT_TRUE(listener.contacts.empty());

    // Collisions are switched on again while they overlap: they must separate gently.
    b.SetVelocity(Vec3(0));
    b.Teleport({-0.1f, 0, 0});
    Physics::SetIgnored(other, one, false);
    EXPECT_FALSE(Physics::Ignored(one, other));
    float before = 0.1f;
    for (int i = 0; i < 60; ++i) {
        Steps(1);
        const float apart = Distance(a.Object().Position(), b.Object().Position());
        // Each of the two may be pushed out at 5 a second at most: 2 * 5 * 0.02 = 0.2 a step. They
        // start 0.1 apart and must end touching, at 1, without keeping any speed from the push.
        EXPECT_LE(apart - before, 2 * 5 * FixedStep + 1e-4f);
        before = apart;
    }
    EXPECT_NEAR(before, 1, 0.01f);
    EXPECT_LT(Length(a.Velocity()), 0.01f);
    EXPECT_EQ(listener.contacts.size(), 1u);
}

TEST_F(PhysicsContacts, ListenersMayDestroyAndAddObjects) {
    RigidBody& ball = AddSphere({-0.7f, 0, 0}, {20, 0, 0});
    SceneObject& crate = AddBox({0.5f, 0, 0}, {1, 1, 1}).Object();
    // Overlaps the first crate and also faces the ball, so that both are hit in the same step.
    SceneObject& second = AddBox({0.5f, 0, 0.4f}, {1, 1, 1}).Object();
    auto& listener = ball.Object().Add<Listener>();
    auto& crateListener = crate.Add<Listener>();
    listener.react = [&](const Contact&) {
        // The later contact with the new wall is only recorded.
        if (listener.contacts.size() > 1) return;
        crate.Destroy(), second.Destroy();
        AddBox({-4, 0, 0}, {1, 1, 9});
        ball.SetVelocity({-20, 0, 0});
    };
    Steps(1);
    // The other crate was hit in the same step, but it is destroyed before its turn, so its
    // contact isn't reported.
    EXPECT_EQ(listener.contacts.size(), 1u);
    EXPECT_TRUE(crateListener.contacts.empty());
    Steps(10);
    EXPECT_EQ(listener.contacts.size(), 2u) << "the new wall wasn't there";
    // A whole frame of the world, not just its physics, passes before the ball crosses the place
    // of the crates.
    world.Step(FixedStep);
    ball.SetVelocity({20, 0, 0});
    Steps(20);
    EXPECT_GT(ball.Object().Position().x, 2) << "a destroyed crate still stands";
}

// --- bodies ---

TEST_F(PhysicsBodies, IgnoreNumbersThatAreNotFinite) {
    RigidBody& body = AddSphere({1, 0, 0}, {2, 0, 0});
    const float none = std::numeric_limits<float>::quiet_NaN(), endless = std::numeric_limits<float>::infinity();
    body.SetVelocity({none, 0, 0});
    body.SetVelocity({0, 0, endless});
    // The y part goes, the rest is taken.
    body.SetVelocity({2, 7, 0});  // the vertical part is dropped: bodies stay in their plane
    body.SetAngularVelocity({none, 0, 0});
    body.Teleport({none, 0, 0});
    // A mass of 0 is refused like the one that isn't a number, and the old mass stays.
    body.SetMass(0), body.SetMass(none);
    Steps(1);
    EXPECT_EQ(body.Velocity(), Vec3(2, 0, 0));
    // One step with the speed of 2 that was kept: 1 + 2 * 0.02.
    EXPECT_FLOAT_EQ(body.Object().Position().x, 1.04f);
    EXPECT_EQ(body.Mass(), 1);
}

TEST_F(PhysicsBodies, FollowChangesOfTheirObjects) {
    RigidBody& ball = AddSphere({0, 0, 0}, {10, 0, 0}, 0.25f);
    BoxCollider& wall = AddBox({5, 0, 0}, {1, 2, 4});
    ball.Object().SetPosition({-3, 0, 1});
    // Moving the object from outside keeps its velocity: -3 + 10 * 0.02 = -2.8.
    Steps(1);
    EXPECT_NEAR(ball.Object().Position().x, -2.8f, 1e-5f);
    wall.Object().SetPosition({-1.5f, 0, 1});  // now 0.8 in front of the ball's centre
    Steps(6);
    EXPECT_LT(ball.Velocity().x, 0);

    ball.Object().SetLocalScale(4);  // big enough to reach a wall that it would have missed
    ball.Teleport({10, 0, 0}), ball.SetVelocity({0, 0, -1});
    // The wall now begins at 11.1. The ball has a radius of 0.25 * 4 = 1 and reaches 11, so it
    // misses by 0.1.
    wall.Object().SetPosition({11.6f, 0, 0});
    EXPECT_FLOAT_EQ(ball.Get<Collider>()->WorldBounds().extents.x, 1);
    auto& listener = ball.Object().Add<Listener>();
    Steps(1);
    EXPECT_TRUE(listener.contacts.empty());
    // The scale applies to the new radius as well: 0.3 * 4 = 1.2 reaches 11.2, past the face of
    // the wall, though neither object was moved.
    ball.Get<SphereCollider>()->SetRadius(0.3f);
    Steps(1);
    EXPECT_EQ(listener.contacts.size(), 1u);
    wall.SetEnabled(false);
    // With the wall disabled, 50 steps of 0.2 lead straight through its place.
    ball.SetVelocity({10, 0, 0});
    Steps(50);
    EXPECT_GT(ball.Object().Position().x, 19);
}

TEST_F(PhysicsBodies, OfSeveralCollidersActAsOne) {
    // Without a bounce each ball lands once, which the count of two contacts below relies on.
    Physics::SetMaterial({.bounciness = 0});
    SceneObject& object = Scenes::NewObject("Dumbbell");
    object.SetPosition({0, 5, 0});
    object.SetRotation(Euler(0, 90, 0));
    auto& left = object.AddChild("Left");
    auto& right = object.AddChild("Right");
    // The quarter turn of the parent puts these two along z: the left one at +2, as checked below.
    left.SetLocalPosition({-2, 0, 0}), right.SetLocalPosition({2, 0, 0});
    left.Add<SphereCollider>(0.5f);
    right.Add<SphereCollider>(0.5f);
    // Unlike the spheres from `AddSphere`, this body keeps gravity and all its freedom, so it can
    // fall and tip over.
    object.Add<RigidBody>();
    BoxCollider& floor = AddBox({0, -0.5f, 0}, {20, 1, 20});
    auto& listener = floor.Object().Add<Listener>();
    Steps(150);
    EXPECT_NEAR(object.Position().y, 0.5f, 0.02f);
    EXPECT_NEAR(left.Position().z, 2, 0.02f);
    // One body, but each of its colliders reports its own contact.
    ASSERT_EQ(listener.contacts.size(), 2u);
    EXPECT_NE(listener.contacts[0].other, listener.contacts[1].other);
    // Only the left ball loses its support, so the body must tip to that side instead of falling
    // as a whole.
    Physics::SetIgnored(*left.Get<Collider>(), floor, true);
    Steps(10);
    EXPECT_LT(left.Position().y, right.Position().y - 0.05f);
}

TEST_F(PhysicsBodies, MoveTheSameWhateverHappenedBefore) {
    const auto play = [&](std::vector<RigidBody*>& bodies) {
        for (size_t i = 0; i < bodies.size(); ++i) {
            // Neighbours are 1.2 apart in x, more than their diameter of 1, so no run starts with
            // an overlap.
            bodies[i]->Teleport({i * 1.2f - 6, 0, i % 4 * 1.1f - 2}, NoTurn);
            bodies[i]->SetVelocity(Vec3(0)), bodies[i]->SetAngularVelocity(Vec3(0));
        }
        bodies[0]->SetVelocity({29, 0, 7});
        Steps(200);
        std::vector<Vec3> ends;
        for (RigidBody* body : bodies) ends.push_back(body->Object().Position());
        return ends;
    };
    AddWalls({8, 4});
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < 11; ++i) bodies.push_back(&AddSphere({i * 1.2f - 6, 0, 3}));
    const auto first = play(bodies);
    // The second run starts from bodies that were scattered by the first. The ends are compared
    // exactly, so anything a body or the solver carried over would show.
    EXPECT_EQ(play(bodies), first);
}

}  // namespace Vorlane
