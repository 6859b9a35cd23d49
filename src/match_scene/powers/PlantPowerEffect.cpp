/*
 * Shows the plant powers as one dynamic mesh, emptied and filled again every frame around the
 * caster, towards the ball or at a fixed anchor. Build has to run before the first OnLateFrame,
 * which destroys an effect that has no match or caster. From then on OnLateFrame ages the plant
 * and asks Lives whether the rules still need it; once they don't, it plays a short exit and
 * destroys the object. MoabiBurst makes a variant whose roots also carry colliders, which Loosen
 * switches off when the exit begins.
 */
#include "match_scene/powers/PlantPowerEffect.h"

#include <cmath>

#include "engine/Living.h"
#include "engine/Renderers.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PowerTargets.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/looks/CartoonEffects.h"
#include "match_scene/powers/PlantShapes.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

static constexpr Color Gold{0.78f, 0.52f, 0.17f}, Lime{0.78f, 0.98f, 0.28f}, LeafGreen{0.5f, 0.84f, 0.16f};
constexpr float ExitTime = 0.4f;  // seconds
constexpr int Stalks = 22;        // of a bamboo ring
constexpr int Roots = 6;          // around a Moabi that has stopped a ball

// A level unit vector: index 0 points along x, and rising indices turn towards z.
static Vec3 Around(int index, int count, float turned = 0) {
    const float angle = 2 * Pi * float(index) / float(count) + turned;
    return {std::cos(angle), 0, std::sin(angle)};
}

// ---- Planting

void PlantPowerEffect::Build(MatchRunner& owner, const PowerCommand& armed) {
    runner = owner;
    command = armed;
    caster = owner.Piece(armed.pionId);
    // A command for a piece that doesn't exist leaves no effect behind.
    if (!caster) return Object().Destroy();
    constexpr float AboveGrass = 0.025f;
    scale = caster->VisualRadius();
    const Vec3 foot = caster->Object().Position();
    // The caster's centre less its half height is the grass; the small addition lifts the plants
    // just above it.
    ground = foot.y - caster->VisualHalfHeight() + AboveGrass;
    // Stays where the caster stood when planting. Bamboo and burst roots use it, while the other
    // plants follow the caster.
    anchor = {foot.x, ground, foot.z};
    AddMesh();
    // `burst` must be set before Build, or the roots of a burst would get a border too.
    if (mesh && command.power == PowerId::MoabiWall && !burst) AddBorder();
}

/// The mesh is in world coordinates, so its object stays at the origin.
void PlantPowerEffect::AddMesh() {
    const auto material = CartoonEffects::VolumeMaterial();
    if (!material) return;
    mesh = std::make_shared<Mesh>("Botanique cartoon");
    mesh->dynamic = true;
    auto& renderer = AddSibling<MeshRenderer>(mesh, material);
    renderer.castShadows = renderer.receiveShadows = false;
    Draw();
}

/// Planks in the grass mark the line that no ball passes. They don't move, so they have a mesh of their own.
void PlantPowerEffect::AddBorder() {
    constexpr int Planks = 13;
    // Each plank fills 0.6 of its step. With a half width of 6.5 the step is 1, the first middle
    // lies at -6, and gaps of 0.4 remain.
    const float half = runner->arena->pitchHalfWidth, step = 2 * half / Planks;
    const Vec3 across = Right * 0.09f, along = Forward * (0.3f * step);
    auto planks = std::make_shared<Mesh>("Planches");
    for (int i = 0; i < Planks; ++i) {
        const Vec3 middle = Forward * (step * (float(i) + 0.5f) - half);
        PlantShapes::Quad(*planks, middle - across - along, middle - across + along, middle + across + along,
                          middle + across - along, {0.8f, 0.5f, 0.22f});
    }
    planks->Changed();
    border = Object().AddChild("Limite du mur");
    auto& renderer = border->Add<MeshRenderer>(planks, CartoonEffects::VolumeMaterial());
    renderer.castShadows = renderer.receiveShadows = false;
    DrawBorder(0);
}

/// It grows from the middle. Its place is set every frame, since the sides may change ends.
void PlantPowerEffect::DrawBorder(float growth) {
    // Draw calls this for every power, and for the first time from AddMesh, before there can be a
    // border.
    if (!border) return;
    border->SetPosition({PowerTargets::DefendedThird(*runner->arena, command.playerSlot), ground, 0});
    border->SetLocalScale({growth, 1, growth});
}

PlantPowerEffect* PlantPowerEffect::MoabiBurst(MatchRunner& owner, Vec3 position, int pionId) {
    const PionView* caster = owner.Piece(pionId);
    // Null when the piece is unknown, so callers have to test the result.
    if (!caster) return nullptr;
    auto& roots = Scenes::NewObject("Contreforts du Moabi").Add<PlantPowerEffect>();
    roots.burst = true;
    roots.Build(owner, {.turnIndex = owner.State().turnIndex,
                        .playerSlot = caster->ownerSlot,
                        .pionId = pionId,
                        .power = PowerId::MoabiWall});
    // Build has put the anchor under the caster, so it can move to the given spot only now.
    // AddSolidRoots reads it and must come after. The height remains that of the caster's ground.
    roots.anchor = {position.x, roots.ground, position.z};
    roots.AddSolidRoots();
    CartoonEffects::Puff(roots.anchor, 1.5f * roots.scale, {0.38f, 0.27f, 0.12f}, 7);
    return &roots;
}

void PlantPowerEffect::AddSolidRoots() {
    for (int i = 0; i < Roots; ++i) {
        SceneObject& root = Object().AddChild("Racine solide");
        root.SetPosition(anchor + Around(i, Roots) * (2.15f * scale));
        // Turning about the upward axis takes x away from z, while Around goes towards z, hence
        // the minus. Root 1 stands at 60 degrees and turns by -60, so the long side of its box
        // points outwards.
        root.SetRotation(AngleAxis(-360.0f * float(i) / Roots, Up));
        // Each box reaches from 1.2 to 3.1 times the scale from the anchor and starts where
        // DrawButtress starts its root. Raising the centre by half the height stands it on the
        // ground.
        walls.push_back(&root.Add<BoxCollider>(scale * Vec3{1.9f, 1.4f, 0.22f}, Vec3{0, 0.7f * scale, 0}));
    }
}

// Called when the exit begins: a plant on its way out no longer stops the ball, though it is still
// drawn.
void PlantPowerEffect::Loosen() {
    for (Collider& wall : Living(walls)) wall.SetEnabled(false);
}

void PlantPowerEffect::CancelFor(MatchRunner& owner) {
    for (PlantPowerEffect* effect : Scenes::FindAll<PlantPowerEffect>()) {
        // Effects of another match are left alone. Those of this one go without playing their
        // exit.
        if (effect->runner.Get() != &owner) continue;
        effect->Object().SetActive(false);
        effect->Object().Destroy();
    }
}

// ---- Living

/// The rules decide, not the phase: a plant must be seen for as long as it acts.
bool PlantPowerEffect::Lives() const {
    constexpr float BambooTime = 1.35f;
    const MatchState& state = runner->State();
    const bool waits = runner->Powers().RidesOnShot(command.pionId);
    // Solid roots last only while the turn that made them resolves. This comes before the switch,
    // because a burst carries the same power as the palisade.
    if (burst) return state.phase == MatchPhase::Resolving && state.turnIndex == command.turnIndex;
    switch (command.power) {
        case PowerId::MoabiWall: return state.HasMoabiWall(command.playerSlot);
        // While the power still rides on a shot to come, the plant stays; after that the state of
        // the shot decides.
        case PowerId::RattanWeave: return waits || runner->Shot().RattanLive();
        case PowerId::FernVeil: return waits || runner->Shot().VeilIsUp();
        // Timed instead of asked: DrawBamboo has faded the stalks to nothing by 1.35 seconds.
        default: return age < BambooTime;
    }
}

void PlantPowerEffect::OnLateFrame() {
    if (!runner || !caster) return Object().Destroy();
    age += Time::RealDelta();
    // A negative `exit` means the plant still lives. It is set once, so a plant that has begun to
    // leave doesn't come back.
    if (exit < 0 && !Lives()) {
        exit = age;
        Loosen();
    }
    if (exit >= 0 && age - exit > ExitTime) return Object().Destroy();
    if (mesh) Draw();
}

// ---- Growing

void PlantPowerEffect::Draw() {
    float growth = SmoothStep(age / 0.45f);
    // Multiplied rather than replaced, so a plant that must leave while still growing shrinks from
    // its present size without a jump.
    if (exit >= 0) growth *= 1 - SmoothStep((age - exit) / ExitTime);
    const Vec3 place = SmoothMotion::VisiblePosition(caster->Object()), foot{place.x, ground, place.z};
    // The drawing methods only add to the mesh, so without this every frame would pile up on the
    // last.
    mesh->Clear();
    switch (command.power) {
        case PowerId::RattanWeave: DrawRattan(foot, growth); break;
        case PowerId::MoabiWall: burst ? DrawRoots(growth) : DrawPalisade(foot, growth); break;
        case PowerId::BambooBurst: DrawBamboo(growth); break;
        case PowerId::FernVeil: DrawFerns(foot, growth); break;
        default: break;
    }
    mesh->Changed();
    DrawBorder(growth);
}

/// Three strands that wind around each other in an arch from the caster to the ball.
void PlantPowerEffect::DrawRattan(Vec3 foot, float growth) {
    constexpr int Strands = 3, Steps = 36;
    const BallView* ball = runner->arena ? runner->arena->Ball() : nullptr;
    // The mesh is already empty here, so without a ball the strands simply aren't drawn in this
    // frame.
    if (!ball) return;
    const Vec3 way = SmoothMotion::VisiblePosition(ball->Object()) - foot;
    // Level and square to the way to the ball; together with Up it spans the plane in which the
    // strands circle.
    const Vec3 side = Normalize(glm::cross(Normalize(way), Up));
    for (int i = 0; i < Strands; ++i) {
        const Color color = Lerp(Gold, Color(0.96f, 0.78f, 0.4f), 0.3f * float(i));
        Vec3 before = foot;
        for (int j = 1; j <= Steps; ++j) {
            // Strands start a third of a turn apart and wind six times. Over 36 steps that is 60
            // degrees a step, so fewer steps would make the coils visibly angular.
            const float along = float(j) / Steps, angle = 2 * Pi * float(i) / Strands + 12 * Pi * along;
            const Vec3 winding = (side * std::cos(angle) + Up * std::sin(angle)) * (0.11f * scale * growth);
            // The sine lifts the middle by half the scale and leaves both ends down. `winding`
            // shrinks with growth, the arch doesn't.
            const Vec3 point = foot + way * along + Up * (std::sin(Pi * along) * 0.5f * scale) + winding;
            PlantShapes::Tube(*mesh, 6, before, point, 0.065f * scale * growth, color);
            before = point;
        }
    }
}

/// A ring of thick planks with their bark on, which moves with its caster.
void PlantPowerEffect::DrawPalisade(Vec3 foot, float growth) {
    constexpr int Planks = 14;
    // Each plank takes 92 percent of its share of the circle, which leaves narrow gaps between
    // them.
    const float around = 1.5f * scale, width = 0.92f * 2 * Pi * around / Planks, thick = 0.16f * scale;
    for (int i = 0; i < Planks; ++i) {
        const Vec3 out = Around(i, Planks), along = Vec3{-out.z, 0, out.x} * (width / 2);
        const Vec3 outer = foot + out * (around + thick), inner = foot + out * (around - thick);
        // i * 5 % 3 runs 0, 2, 1, so heights go 0.62, 0.82, 0.72 and the top looks uneven but is
        // the same in every frame.
        const Vec3 high = Up * (scale * (0.62f + 0.1f * float(i * 5 % 3)) * growth);
        const Color bark = Lerp(Color(0.42f, 0.22f, 0.1f), Color(0.56f, 0.32f, 0.15f), float(i % 3) / 2);
        PlantShapes::Quad(*mesh, outer + along, outer - along, outer - along + high, outer + along + high, bark);
        // Corners run the other way round than on the outer face, so that this one faces the
        // caster.
        PlantShapes::Quad(*mesh, inner - along, inner + along, inner + along + high, inner - along + high, bark * 0.8f);
        PlantShapes::Quad(*mesh, outer + along + high, outer - along + high, inner - along + high, inner + along + high,
                          {0.86f, 0.62f, 0.34f});
    }
}

void PlantPowerEffect::DrawRoots(float growth) {
    for (int i = 0; i < Roots; ++i) DrawButtress(Around(i, Roots), growth);
}

/// High at the trunk, running out on the ground, with ribs of bark on one side.
void PlantPowerEffect::DrawButtress(Vec3 outwards, float growth) {
    constexpr int Segments = 7;
    const Vec3 base = anchor + outwards * (1.2f * scale), aside = Vec3{-outwards.z, 0, outwards.x} * scale;
    // The square of u keeps the root straight near the trunk and bends it aside towards its end.
    const auto foot = [&](int k) {
        const float u = float(k) / Segments;
        return base + outwards * (u * 2.5f * scale) + aside * (0.35f * u * u);
    };
    const auto crest = [&](int k) {
        // Falls from 1.5 times the scale at the trunk to 0.3 at the far end, since 0.2 of the
        // height is kept.
        return foot(k) + Up * (1.5f * scale * (1 - 0.8f * std::pow(float(k) / Segments, 1.5f)) * growth);
    };
    const auto half = [&](int k) { return aside * (0.24f * (1 - 0.8f * float(k) / Segments) * growth); };
    // Closes the end at the trunk, which the segments below leave open.
    PlantShapes::Quad(*mesh, foot(0) - half(0), foot(0) + half(0), crest(0) + half(0), crest(0) - half(0),
                      {0.62f, 0.36f, 0.17f});
    for (int k = 0; k < Segments; ++k) {
        const float u = float(k) / Segments;
        const Color bark{0.42f + 0.2f * u, 0.2f + 0.12f * u, 0.09f + 0.05f * u};
        // Both ends come from the same functions of k, so neighbouring segments meet without a
        // gap.
        const Vec3 a = foot(k), b = foot(k + 1), aTop = crest(k), bTop = crest(k + 1), near = half(k),
                   far = half(k + 1);
        PlantShapes::Quad(*mesh, aTop - near, bTop - far, b - far, a - near, bark);
        PlantShapes::Quad(*mesh, a + near, b + far, bTop + far, aTop + near, bark * 0.85f);
        PlantShapes::Quad(*mesh, aTop + near, bTop + far, bTop - far, aTop - near, Lerp(bark, Gold, 0.4f));
        // The factor 1.01 sets the rib just outside the bark, so that the two surfaces don't fight
        // for the same depth.
        PlantShapes::Tube(*mesh, 4, a + 1.01f * near, Lerp(a, aTop, 0.85f) + 1.01f * near, 0.018f * scale,
                          {0.7f, 0.4f, 0.18f});
    }
}

void PlantPowerEffect::DrawBamboo(float growth) {
    // Stalks start to lean at 0.8 seconds and to shrink at 0.95, so they are already falling
    // outwards as they go.
    const float fade = 1 - SmoothStep((age - 0.95f) / 0.4f), lean = SmoothStep((age - 0.8f) / 0.5f);
    for (int i = 0; i < Stalks; ++i) DrawStalk(i, growth * fade, lean);
}

void PlantPowerEffect::DrawStalk(int stalk, float growth, float lean) {
    const Vec3 outwards = Around(stalk, Stalks);
    // Stalks stand at 0.91, 0.945 and 0.98 of the prison's radius in turn, so the ring looks
    // natural yet stays within it.
    const Vec3 base = anchor + outwards * (command.prisonRadius * (0.91f + 0.035f * float(stalk % 3)));
    if (std::abs(base.x) > Pitch::HalfLength || std::abs(base.z) > Pitch::HalfWidth) return;  // in the stands
    const Vec3 way = Up * ((3.8f + 0.35f * float(stalk % 4)) * scale * growth) + outwards * (2 * scale * lean);
    PlantShapes::Tube(*mesh, 7, base, base + way, 0.22f * scale * growth, {0.58f, 0.74f, 0.22f});
    PlantShapes::Lid(*mesh, 7, base, base + way, 0.22f * scale * growth, {0.86f, 0.88f, 0.5f});
    for (int node = 1; node <= 3; ++node) {
        // Joints sit at a quarter, half and three quarters of the stalk and are wider than it, or
        // they would vanish inside.
        const Vec3 place = base + way * (0.25f * float(node)), half = Up * (0.055f * scale * growth);
        PlantShapes::Tube(*mesh, 7, place - half, place + half, 0.26f * scale * growth, {0.25f, 0.46f, 0.12f});
        // 110 degrees from joint to joint and 18 from stalk to stalk keep the leaves from lining
        // up.
        const Vec3 leaf = TurnAboutY(Forward, 110.0f * float(node) + 18.0f * float(stalk)) * 0.9f + Up * 0.3f;
        PlantShapes::Leaf(*mesh, place, place + leaf * scale, 0.2f * scale * growth, {0.48f, 0.74f, 0.18f});
    }
}

void PlantPowerEffect::DrawFerns(Vec3 foot, float growth) {
    constexpr int Fronds = 9;
    // With reduced motion the ring stands still; otherwise it turns once in about 14 seconds.
    const float turned = UiExperiencePreferences::ReducedMotion() ? 0 : 0.45f * age;
    for (int i = 0; i < Fronds; ++i) {
        const Vec3 outwards = Around(i, Fronds, turned);
        const Vec3 base = foot + outwards * (1.4f * scale);              // the halo stays in sight
        const Vec3 rise = Up * (scale * (0.3f + 0.12f * float(i % 3)));  // flat enough to be seen from above
        DrawFrond(base, base + (outwards * (0.85f * scale) + rise) * growth, outwards, growth);
    }
}

void PlantPowerEffect::DrawFrond(Vec3 base, Vec3 tip, Vec3 outwards, float growth) {
    constexpr int Pairs = 7;
    PlantShapes::Tube(*mesh, 5, base, tip, 0.045f * scale * growth, {0.62f, 0.8f, 0.2f});
    // Sideways to the frond. The rise that DrawFerns adds keeps stem and `outwards` from being
    // parallel, where the cross product would be zero.
    const Vec3 stem = tip - base, across = Normalize(glm::cross(Normalize(stem), outwards));
    for (int j = 1; j <= Pairs; ++j) {
        const float along = 0.125f * float(j);
        // Leaves are longest at pair 4, halfway up, and shorter towards both ends: pair 1 has
        // about 0.38 of that reach.
        const Vec3 place = base + stem * along, reach = across * (std::sin(Pi * along) * scale * 0.65f * growth);
        const float width = 0.09f * scale * growth;
        PlantShapes::Leaf(*mesh, place, place + reach + stem * 0.12f, width, LeafGreen);
        PlantShapes::Leaf(*mesh, place, place - reach + stem * 0.12f, width, Lime);
    }
}

}  // namespace Vorlane::Match::Runtime
