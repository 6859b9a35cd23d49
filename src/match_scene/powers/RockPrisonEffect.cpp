/*
 * Builds a closed ring of box colliders, each with a rock to look at and a shard to throw. The
 * colliders stand at full size from the start, while OnFrame lets the visuals rise around them.
 * Build has to come first, since it sets the runner and the radius that the rest scales by. As
 * soon as the match state has no prison, CheckLifetime calls Close, which frees the way at once;
 * from then on OnFrame only sinks the visuals and finally destroys the object.
 */
#include "match_scene/powers/RockPrisonEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match/PowerGeometry.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/looks/CartoonEffects.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

// At most 0.275 s. The last shard thus lands at 0.275 + 0.8 = 1.075 s, within OnFrame's RiseTime;
// a longer delay needs a longer RiseTime, or shards stop in the air.
static float Stagger(int rock) {
    return 0.055f * float(rock % 6);  // seconds by which it rises later
}

void RockPrisonEffect::Build(MatchRunner& owner, const PowerCommand& command) {
    runner = owner;
    pionRadius = command.prisonRadius / RockPrisonGeometry::DiameterMultiplier();
    Object().SetPosition({command.prisonX, command.prisonY, command.prisonZ});
    for (int k = 0; k < RockCount; ++k)
        AddRock(k, command.prisonRadius - RockPrisonGeometry::RockDepth / 2 * pionRadius);
    Rise();  // into the ground, before the first picture
    CartoonEffects::Puff(Object().Position(), 2 * pionRadius, CartoonEffects::Dust, 12);
    // OnFrame checks too, but these events can open the ring before the next frame.
    owner.Simulation().TurnStarted.Add(this, [this](int) { CheckLifetime(); });
    owner.Simulation().PhaseChanged.Add(this, [this](MatchPhase) { CheckLifetime(); });
}

/// The rocks overlap a little, and their outer faces lie on the prison's radius.
void RockPrisonEffect::AddRock(int index, float ringRadius) {
    constexpr float HalfSector = 0.1316525f;  // tan 7.5°
    // A regular polygon of 24 sides around a circle of radius r has sides of 2 r tan 7.5°. At r =
    // 3 that is 0.79, and the factor 1.12 widens it to 0.88 to close the gaps.
    const Vec3 size{1.12f * 2 * ringRadius * HalfSector, 2.6f * pionRadius, RockPrisonGeometry::RockDepth * pionRadius};
    // 24 rocks of 15° make the full circle, so this step, HalfSector and RockCount must change
    // together.
    const float angle = 15.0f * float(index);
    SceneObject& rock = Object().AddChild("Rocher " + std::to_string(index + 1));
    rock.SetLocalRotation(AngleAxis(angle, Up));
    rock.SetLocalPosition(TurnAboutY(Forward, angle) * ringRadius);
    rocks[size_t(index)].shape = rock.Add<BoxCollider>(size, Vec3{0, size.y / 2, 0});
    DressRock(index, size);
}

// Without a material the rock keeps its collider but gets neither visual nor shard; Rise and Sink
// skip it by its missing visual.
void RockPrisonEffect::DressRock(int index, Vec3 size) {
    const auto material = CartoonEffects::VolumeMaterial();
    if (!material) return;
    Rock& rock = rocks[size_t(index)];
    constexpr float LowerBehind = 0.6f;  // the camera looks over these rocks: a ball behind them must be seen
    // 1 for the rock straight along Forward, 0 from the sides round to the near half. The farthest
    // rock therefore keeps 40% of its height.
    const float behind = std::max(0.0f, (rock.shape->Object().LocalRotation() * Forward).z);
    // The remainders vary the rocks by index alone, so a ring looks the same each time. Rock 1
    // gets a height factor of 0.72 + 0.048 * 7 = 1.056 before it is lowered.
    rock.scale = size * Vec3{1.05f + 0.07f * float(index % 3), 0.72f + 0.048f * float(7 * index % 11),
                             1 + 0.1f * float(index % 4)};
    rock.scale.y *= 1 - LowerBehind * behind;
    rock.shardOrigin = rock.shape->Object().LocalPosition();
    const Color tint = CartoonEffects::StoneTint(float(7 * index % 13) / 12);

    SceneObject& visual = rock.shape->Object().AddChild("Pierre");
    visual.SetLocalRotation(Euler(0, float(17 * index % 19) - 9, float(7 * index % 11) - 5));
    visual.SetLocalScale({rock.scale.x, 0.01f, rock.scale.z});
    visual.Add<MeshRenderer>(CartoonEffects::RockMesh(), material).Properties().Set("_BaseColor", tint);
    rock.visual = visual;

    // A child of the ring and not of its rock, because shardOrigin and the flight are measured
    // from the ring's centre.
    SceneObject& shard = Object().AddChild("Eclat " + std::to_string(index));
    shard.SetLocalPosition(rock.shardOrigin);
    shard.SetLocalScale(0);
    shard.Add<MeshRenderer>(CartoonEffects::RockMesh(), material).Properties().Set("_BaseColor", tint);
    rock.shard = shard;
}

// ---- Standing

void RockPrisonEffect::CheckLifetime() {
    if (!runner || !runner->State().HasRockPrison()) Close();
}

void RockPrisonEffect::Close() {
    // The events and OnFrame may each ask for this; only the first call raises dust and switches
    // the colliders off.
    if (std::exchange(closed, true)) return;
    CartoonEffects::Puff(Object().Position(), 1.6f * pionRadius, CartoonEffects::Dust, 9);
    for (Rock& rock : rocks) {
        if (rock.shape) rock.shape->SetEnabled(false);
        if (rock.shard) rock.shard->SetActive(false);
    }
}

// Describes each rock to the computer as a motionless round piece without a side. The ids run from
// -1000 down to -1023, clear of the stone walls, which start at -2000.
void RockPrisonEffect::AddObstacles(AiBoard& board) const {
    constexpr int FirstId = -1000;
    if (closed) return;
    for (int i = 0; i < RockCount; ++i) {
        const Collider* shape = rocks[size_t(i)].shape;
        if (!shape) continue;
        const Bounds bounds = shape->WorldBounds();
        board.pieces.push_back({.id = FirstId - i,
                                .slot = -1,
                                .position = OnPlane(bounds.centre),
                                .radius = FlatRadius(bounds),
                                .speed = 0});
    }
}

// ---- Rising and sinking

void RockPrisonEffect::OnFrame() {
    constexpr float RiseTime = 1.2f;
    CheckLifetime();
    if (closed) return Sink();
    if (age >= RiseTime) return;
    age += Time::RealDelta();
    Rise();
}

/// Each rock grows out of the ground with a short squash.
void RockPrisonEffect::Rise() {
    for (int k = 0; k < RockCount; ++k) {
        const Rock& rock = rocks[size_t(k)];
        if (!rock.visual) continue;
        // Rock 1 starts at 0.055 s. At 0.33 s it is half grown: an eighth of its height is still
        // below ground, and the squash is at its peak, 16% too tall.
        const float grown = Clamp01((age - Stagger(k)) / 0.55f), below = 1 - grown;
        const float bump = 0.16f * std::sin(Pi * grown);
        rock.visual->SetLocalScale(rock.scale * Vec3{1 - 0.4f * bump, 1 + bump, 1 - 0.4f * bump});
        rock.visual->SetLocalPosition({0, -rock.scale.y * below * below * below, 0});
        ThrowShard(k, Clamp01((age - Stagger(k)) / 0.8f));
    }
}

/// Every rock throws one outwards while it rises; it vanishes where it lands.
void RockPrisonEffect::ThrowShard(int index, float flown) {
    // Rise calls this only for rocks with a visual, and DressRock creates the shard along with it.
    const Rock& rock = rocks[size_t(index)];
    rock.shard->SetActive(flown > 0 && flown < 1 && !UiExperiencePreferences::ReducedMotion());
    const float arc = std::sin(Pi * flown);
    // The origin's direction from the centre is the way outwards. The shard travels one piece
    // radius and climbs 1.3 to 1.9 radii, depending on its index.
    const Vec3 flight = Normalize(rock.shardOrigin) * flown + Up * ((1.3f + 0.3f * float(index % 3)) * arc);
    rock.shard->SetLocalPosition(rock.shardOrigin + flight * pionRadius);
    rock.shard->SetLocalRotation(Euler(240 * flown, 37.0f * float(index), 160 * flown));
    rock.shard->SetLocalScale(0.22f * pionRadius * arc);
}

void RockPrisonEffect::Sink() {
    constexpr float SinkTime = 0.4f;
    closingTime += Time::RealDelta();
    // Halfway, at 0.2 s, the rock has lost half its height and sunk by a quarter of it.
    const float gone = Clamp01(closingTime / SinkTime), wider = 1 + 0.12f * gone;
    for (const Rock& rock : rocks) {
        if (!rock.visual) continue;
        rock.visual->SetLocalPosition({0, -rock.scale.y * gone * gone, 0});
        rock.visual->SetLocalScale(rock.scale * Vec3{wider, 1 - gone, wider});
    }
    if (gone >= 1) Object().Destroy();
}

}  // namespace Vorlane::Match::Runtime
