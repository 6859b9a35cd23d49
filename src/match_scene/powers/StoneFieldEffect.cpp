/*
 * Keeps the stone walls on the pitch in line with the match state. Refresh compares the walls that
 * the state wants with those shown and, on a difference, clears the old ones, raises the new ones
 * and then moves pieces and ball out of their way. Replay does this from a given command instead,
 * and Rebuild raises the walls without moving anything. The standing prison must be known before
 * the walls are placed, because Centres leaves out those that would cut into it. OnFrame only
 * moves the visible blocks; the colliders are in place from the start.
 */
#include "match_scene/powers/StoneFieldEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/Living.h"
#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match/PowerGeometry.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/looks/CartoonEffects.h"

namespace Vorlane::Match::Runtime {

void StoneFieldEffect::Build(MatchRunner& owner) {
    runner = owner;
    Refresh();
}

void StoneFieldEffect::Close() {
    // Empties the list, so ClearWalls in OnDestroyed finds no wall whose exit is still playing.
    ClearWalls(true);
    Object().Destroy();
}

void StoneFieldEffect::OnDestroyed() {
    ClearWalls(false);
}

// ---- Which walls

StoneFieldEffect::Shown StoneFieldEffect::Wanted() const {
    const MatchState& state = runner->State();
    // One field is shown at a time; if both sides had one, that of side 0 would win.
    for (int owner : {0, 1})
        if (state.HasStoneObstacles(owner))
            return {state.turnIndex, owner, state.stoneFields[size_t(owner)].stoneSeed,
                    state.stoneOpponentTurnsLeft[size_t(owner)]};
    return {};
}

void StoneFieldEffect::Refresh() {
    if (!runner) return;
    const Shown wanted = Wanted();
    if (wanted == shown) return;
    ClearWalls(true);
    // Online, a turn begins before the server has confirmed the active side. If walls rose for the wrong side, their
    // pushes are undone.
    const MatchState& state = runner->State();
    // The walls shown were raised in this very turn, yet the side now aiming is their owner. Must
    // be worked out before Raise replaces `shown` and empties `pushed`.
    const bool mistaken =
        shown.turn == state.turnIndex && state.phase == MatchPhase::Aiming && state.activeSlot == shown.owner;
    if (mistaken && runner->arena) runner->arena->ApplyTurnResult({.poses = pushed});
    Raise(wanted);
    if (wanted.owner >= 0) MakeRoom(runner->State().stoneFields[size_t(wanted.owner)], wanted.remaining);
}

// Builds bare colliders without blocks, and leaves `shown` as it is.
void StoneFieldEffect::Replay(const PowerCommand& command, int remaining, const std::optional<PowerCommand>& standing) {
    // Both BuildWalls and MakeRoom read this through Centres, and must agree on which walls exist.
    prison = standing;
    ClearWalls(false);
    BuildWalls(command, remaining);
    MakeRoom(command, remaining);
}

void StoneFieldEffect::Rebuild() {
    ClearWalls(false);
    Raise(Wanted());
}

std::vector<AiPoint> StoneFieldEffect::Centres(const PowerCommand& command, int remaining) const {
    std::vector<AiPoint> centres = StoneFieldGeometry::Centres(command, remaining);
    if (!prison) return centres;
    const AiPoint cell{prison->prisonX, prison->prisonZ};
    const float room = RockPrisonGeometry::InnerRadius(prison->prisonRadius);
    // Treats the prison's inner circle as a piece: if the wall would push it aside, the two
    // overlap and the wall is dropped.
    std::erase_if(centres, [&](AiPoint wall) {
        return StoneFieldGeometry::PushOutside(cell, wall, command.stoneDiameter, room) != cell;
    });
    return centres;
}

// Takes the walls from the match state and starts their rise afresh. An owner below 0 means no
// walls, but the records are still reset.
void StoneFieldEffect::Raise(const Shown& wanted) {
    shown = wanted;
    const MatchState& state = runner->State();
    prison = state.HasRockPrison() ? std::optional(state.rockPrison) : std::nullopt;
    pushed.clear();
    age = 0;
    if (wanted.owner < 0) return;
    const PowerCommand& command = state.stoneFields[size_t(wanted.owner)];
    BuildWalls(command, wanted.remaining);
    for (BoxCollider& wall : Living(walls)) Dress(wall.Object(), command.stoneDiameter);
}

void StoneFieldEffect::MakeRoom(const PowerCommand& command, int remaining) {
    if (!runner->arena) return;
    const auto centres = Centres(command, remaining);
    // Pieces that the prison touches stay where they are; the ball is moved in any case.
    for (PionView& pion : Living(runner->arena->pions))
        if (!prison || !prison->Touches(pion.pionId)) PushOut(&pion, pion.pionId, centres, command.stoneDiameter);
    PushOut(runner->arena->Ball(), TurnResult::BallId, centres, command.stoneDiameter);
}

/// Call it once all walls exist, so that nothing is pushed into another wall.
template <class Thing>
void StoneFieldEffect::PushOut(Thing* thing, int id, std::span<const AiPoint> centres, float diameter) {
    // Whatever is absent, inactive or without a collider is left alone.
    const Collider* shape = thing && thing->Object().Active() ? thing->template Get<Collider>() : nullptr;
    if (!shape) return;
    const Vec3 here = thing->Object().Position();
    const AiPoint from = OnPlane(here);
    AiPoint to = from;
    // Each wall pushes on from where the one before left the thing, so the result can depend on
    // their order.
    for (const AiPoint centre : centres) to = StoneFieldGeometry::PushOutside(to, centre, diameter, FlatRadius(shape));
    if (to == from) return;
    // The place before the push, which Refresh restores if the walls turn out to be mistaken.
    pushed.push_back({id, here.x, here.y, here.z});
    constexpr float Sliding = 0.3f;  // seconds
    // A spot counts only outside the prison's outer radius, so that nothing is pushed into the
    // ring.
    const auto atLarge = [this](Vec3 spot) {
        return !prison || Length(Vec2(spot.x - prison->prisonX, spot.z - prison->prisonZ)) > prison->prisonRadius;
    };
    thing->Travel(runner->arena->FreeSpotOnPitch(*shape, {to.x, here.y, to.z}, atLarge), Sliding);
}

// ---- Building and removing

/// A wall is long across the pitch, so that it stands in the way of the goals.
void StoneFieldEffect::BuildWalls(const PowerCommand& command, int remaining) {
    const Vec3 size = command.stoneDiameter * Vec3{StoneFieldGeometry::WallWidth, 1.3f, StoneFieldGeometry::WallLength};
    for (const AiPoint centre : Centres(command, remaining)) {
        SceneObject& wall = Object().AddChild("Obstacle de pierre");
        wall.SetPosition({centre.x, command.stoneY, centre.z});
        // Shifted up by half its height, so that the wall stands on its position.
        walls.push_back(&wall.Add<BoxCollider>(size, Vec3{0, size.y / 2, 0}));
    }
    // MakeRoom looks for free spots right afterwards, and the physics must know the new walls by
    // then.
    Physics::SyncTransforms();
}

void StoneFieldEffect::Dress(SceneObject& wall, float diameter) {
    CartoonEffects::Puff(wall.Position() + Up * 0.08f, 0.65f * diameter, CartoonEffects::Dust, 6);
    for (int i = 0; i < StoneFieldGeometry::RocksPerObstacle; ++i) AddBlock(wall, i, diameter);
}

static constexpr float Sunk = 0.65f;  // how deep a block begins, and how far it rises

void StoneFieldEffect::AddBlock(SceneObject& wall, int index, float diameter) {
    const auto material = CartoonEffects::VolumeMaterial();
    if (!material) return;
    // Centres four blocks on the wall: -1.5, -0.5, 0.5 and 1.5 block lengths. The same number
    // tilts and turns them by -6° to 6°, and the outer two are lower.
    const float along = float(index) - 1.5f;
    const bool end = index == 0 || index == StoneFieldGeometry::RocksPerObstacle - 1;
    const Vec3 scale =
        diameter * Vec3{StoneFieldGeometry::WallWidth, end ? 1.05f : 1.3f, StoneFieldGeometry::RockLength};
    SceneObject& block = wall.AddChild("Bloc gravé");
    block.SetLocalPosition({0, -Sunk, diameter * along * StoneFieldGeometry::RockLength});
    block.SetLocalRotation(Euler(4 * along, 4 * along, 0));
    block.SetLocalScale(scale);
    block.Add<MeshRenderer>(CartoonEffects::RockMesh(), material)
        .Properties()
        .Set("_BaseColor", CartoonEffects::StoneTint(float(index) / 3));
    // The full scale is kept because OnFrame works out each frame's scale from it, not from the
    // last one.
    blocks.push_back({block, scale});
}

// With `animate` the walls play their exit after leaving the lists; without it they are switched
// off at once, so that new ones can be built in the same place.
void StoneFieldEffect::ClearWalls(bool animate) {
    for (BoxCollider& wall : Living(walls)) {
        SceneObject& object = wall.Object();
        if (animate) {
            CartoonEffects::Puff(object.Position(), 0.55f * wall.Size().x, CartoonEffects::Dust, 6);
            CartoonPowerExit::Play(&object);
        } else {
            object.SetActive(false);
            object.Destroy();
        }
    }
    walls.clear();
    blocks.clear();
}

void StoneFieldEffect::AddObstacles(AiBoard& board) const {
    int id = -2000;
    for (const BoxCollider& wall : Living(walls)) {
        if (!wall.Enabled()) continue;
        const Bounds bounds = wall.WorldBounds();
        const float length = 2 * bounds.extents.z;
        // The computer knows only round pieces, so a wall becomes a row of them. A wall of length
        // 4 gets centres at -1.5, -0.5, 0.5 and 1.5 along z, with a radius of at least 0.5 so that
        // they leave no gap.
        for (int i = 0; i < StoneFieldGeometry::RocksPerObstacle; ++i)
            board.pieces.push_back({.id = id--,
                                    .slot = -1,
                                    .position = {bounds.centre.x, bounds.centre.z + length * (float(i) - 1.5f) * 0.25f},
                                    .radius = std::max(bounds.extents.x, length / 8),
                                    .speed = 0});
    }
}

// ---- Rising

void StoneFieldEffect::OnFrame() {
    if (!runner) return Object().Destroy();
    constexpr float RiseTime = 0.45f;
    age += Time::RealDelta();
    for (size_t k = 0; k < blocks.size(); ++k) {
        const auto& [visual, scale] = blocks[k];
        if (!visual) continue;
        // Neighbouring blocks start up to 0.07 s apart. Block 1 is half grown at 0.26 s: it is
        // then 0.65 / 8 = 0.08 below its place and stretched by 15%.
        const float grown = Clamp01((age - 0.035f * float(k % 3)) / RiseTime), below = 1 - grown;
        const float bump = 0.15f * std::sin(Pi * grown);
        const Vec3 place = visual->LocalPosition();
        visual->SetLocalScale(scale * Vec3{1 - 0.35f * bump, 1 + bump, 1 - 0.35f * bump});
        // Only the height is animated; x and z stay as AddBlock set them.
        visual->SetLocalPosition({place.x, -Sunk * below * below * below, place.z});
    }
}

}  // namespace Vorlane::Match::Runtime
