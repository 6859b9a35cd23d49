/*
 * Dresses the running scene in the equipped skins and can take everything off again. Apply first
 * calls Restore, then goes from the ball and the stadium to the pieces, and last to each goal with
 * its mascot. A skin either swaps the model, through ReplaceModel and Spawn, or changes the
 * materials, through Repaint. These helpers note their work in spawned, painted and hidden, and
 * PlaceMascot notes the mascots it hides in replaced. Restore works from these four lists alone,
 * so a change that isn't noted there outlasts the skin.
 */
#include "match_fx/MatchCosmeticsApplier.h"

#include <algorithm>
#include <ranges>

#include "engine/Living.h"
#include "engine/Particles.h"
#include "engine/Physics.h"
#include "engine/World.h"
#include "match_fx/PowerPitchSurface.h"
#include "match_fx/StadiumMascot.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionPaint.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

namespace {

/// The renderers that a skin replaces. Trails, lines and particles are kept.
std::vector<Renderer*> ModelOf(const SceneObject& root) {
    auto all = root.GetAllInChildren<Renderer>();
    // Disabled renderers don't count either. A model hidden by ReplaceModel is therefore not
    // measured again, and Restore may enable whatever is in its list, since it was enabled before.
    std::erase_if(all, [](Renderer* r) {
        return !r->Enabled() || dynamic_cast<ParticleSystem*>(r) || dynamic_cast<TrailRenderer*>(r) ||
               dynamic_cast<LineRenderer*>(r);
    });
    return all;
}

/// An empty box at the object's position when it has no visible model.
Bounds ModelBounds(const SceneObject& root) {
    const auto model = ModelOf(root);
    if (model.empty()) return {root.Position(), Vec3(0)};
    // Growing from the first renderer's box, not from a default one, keeps points outside the
    // model from stretching the result.
    Bounds all = model[0]->WorldBounds();
    for (const Renderer* renderer : model) all.Encapsulate(renderer->WorldBounds());
    return all;
}

// Extents are half sizes, hence the doubling: extents of 1, 0.5 and 2 give 4.
float LongestSide(const Bounds& bounds) {
    return 2 * std::max({bounds.extents.x, bounds.extents.y, bounds.extents.z});
}

/// The goal's model: the whole tree above its trigger, unless that is the whole match; then only the trigger's parent.
SceneObject& CageOf(GoalTrigger& goal) {
    SceneObject& top = goal.Object().Top();
    // If the top of such a tree were the cage, a goal skin would hide or repaint the ball and the
    // pieces as well.
    const bool containsMatch =
        top.GetInChildren<BallView>(Include::Inactive) || top.GetInChildren<MatchRunner>(Include::Inactive);
    if (!containsMatch) return top;
    return goal.Object().Parent() ? *goal.Object().Parent() : goal.Object();
}

// Judged by the materials worn now, so a floor that is already repainted may not be recognised.
// Apply restores the original ones first.
bool IsPitchFloor(const Renderer& renderer) {
    return std::ranges::any_of(renderer.materials, [](const std::shared_ptr<Material>& material) {
        if (!material) return false;
        const auto texture = material->MainTexture();
        return material->name.starts_with("Ground 1") || (texture && texture->Name() == "NewStade");
    });
}

}  // namespace

void MatchCosmeticsApplier::OnStarted() {
    MatchCosmetics::Changed.Add(this, &MatchCosmeticsApplier::Apply);
    if (auto* match = Get<MatchRunner>()) match->GoalsSwapped.Add(this, &MatchCosmeticsApplier::SwapGoals);
    Apply();
}

// Restore comes first because it shows the stadium's own mascots again, and only then can the
// search find them to change their side. The Restore inside Apply then has empty lists and does
// nothing.
void MatchCosmeticsApplier::SwapGoals() {
    Restore();
    for (StadiumMascot* own : Scenes::FindAll<StadiumMascot>()) own->ChangeSide();
    Apply();
}

void MatchCosmeticsApplier::Apply() {
    Restore();
    const CosmeticSet sets[]{MatchCosmetics::For(0), MatchCosmetics::For(1)};
    DressBall(sets[0].ball);  // one ball: the home side's
    // Before the goals, so that where both skins paint the same renderer, the goal's is the one
    // that stays.
    DressStadium(MatchCosmetics::StadiumForMatch());
    for (int side : {0, 1}) DressPions(side, sets[side].pion);
    for (GoalTrigger* goal : Scenes::FindAll<GoalTrigger>()) {
        // A goal wears the skin of the side that defends it: where slot 0 scores, side 1 defends.
        const int side = goal->scoringSlot == 0 ? 1 : 0;
        const CosmeticSet& defender = sets[side];
        SceneObject& cage = CageOf(*goal);
        DressGoal(cage, defender.goal);
        PlaceMascot(cage, side, defender.mascot);
    }
}

void MatchCosmeticsApplier::Restore() {
    const bool wasDressed = !spawned.empty() || !painted.empty();
    for (SceneObject& object : Living(spawned)) object.Destroy();
    // A renderer painted twice has two entries, and the second holds the first skin's materials.
    // Going backwards ends with the oldest entry, the original look.
    for (const Painted& p : std::views::reverse(painted))  // undo in reverse order
        if (p.renderer) p.renderer->materials = p.before;
    for (Renderer& renderer : Living(hidden)) renderer.SetEnabled(true);
    for (SceneObject& own : Living(replaced)) own.SetActive(true);
    spawned.clear();
    painted.clear();
    hidden.clear();
    replaced.clear();
    if (!wasDressed) return;
    // Pieces remember the meshes that they paint, so they must look them up again.
    for (PionView* pion : Scenes::FindAll<PionView>(Include::Inactive)) pion->RefreshAfterDressing();
}

void MatchCosmeticsApplier::DressBall(const CosmeticSkin& skin) {
    auto* ball = Scenes::FindFirst<BallView>();
    if (ball && !skin.IsEmpty()) Dress(ball->visualRoot ? *ball->visualRoot : ball->Object(), skin);
}

void MatchCosmeticsApplier::DressPions(int side, const CosmeticSkin& skin) {
    if (skin.IsEmpty()) return;
    for (PionView* pion : Scenes::FindAll<PionView>(Include::Inactive)) {
        if (pion->ownerSlot != side) continue;
        Dress(pion->visualRoot ? *pion->visualRoot : pion->Object(), skin, pion->crestMaterialHint);
        pion->RefreshAfterDressing();
    }
}

/// The stadium's own posts and nets stand beside the goal's volume.
void MatchCosmeticsApplier::DressGoal(SceneObject& cage, const CosmeticSkin& skin) {
    // Without a material, the skin can only swap the cage's model. With one, the whole scene is
    // searched for posts and trim, and a model is added without hiding the old cage.
    if (!skin.material) return Dress(cage, skin);
    const float side = cage.Position().x;
    for (Renderer* renderer : Scenes::FindAll<Renderer>()) {
        // The product is positive only on the goal's own half: for a goal at x = -6, a post at
        // -5.8 passes and one at 5.8 doesn't. Anything centred on x = 0 belongs to neither goal.
        if (renderer->WorldBounds().centre.x * side <= 0) continue;
        // Read before the posts are repainted, so the trim's name is compared with what the
        // renderer wore until now.
        const auto own = renderer->MainMaterial();
        if (renderer->Object().name == "Poteaux") Repaint(*renderer, skin.material);
        if (skin.trimMaterial && own && own->name == skin.trimMaterial->name) Repaint(*renderer, skin.trimMaterial);
    }
    // The model keeps its own place and size here. It suits the goal at positive x, so the other
    // one gets it turned half round.
    if (skin.model && side < 0) Spawn(nullptr, skin).SetRotation(Euler(0, 180, 0));
    if (skin.model && side > 0) Spawn(nullptr, skin);
}

void MatchCosmeticsApplier::DressStadium(const CosmeticSkin& skin) {
    if (skin.pitchMaterial)
        for (Renderer* renderer : Scenes::FindAll<Renderer>())
            if (IsPitchFloor(*renderer)) {
                // Restore leaves this component on the floor, so a later Apply must find it
                // instead of adding a second.
                renderer->Object().GetOrAdd<PowerPitchSurface>();
                Repaint(*renderer, skin.pitchMaterial);
            }
    if (skin.trimMaterial)
        for (Renderer* renderer : Scenes::FindAll<Renderer>())
            if (renderer->Object().name == "Bandes de bois") Repaint(*renderer, skin.trimMaterial);
    if (skin.material) {
        // A copy, so that renderers found by name don't end up in the public setting and are
        // looked up again at the next Apply.
        auto backdrop = stadiumBackdrop;
        if (SceneObject* found = backdrop.empty() ? Scenes::Find("TerrainBG") : nullptr)
            for (Renderer* renderer : found->GetAllInChildren<Renderer>()) backdrop.push_back(renderer);
        for (Renderer& renderer : Living(backdrop)) Repaint(renderer, skin.material);
    }
    if (skin.model) Spawn(nullptr, skin);
}

/// Replaces the stadium's own mascot, which is hidden meanwhile.
void MatchCosmeticsApplier::PlaceMascot(const SceneObject& cage, int side, const CosmeticSkin& skin) {
    if (!skin.model) return;
    SceneObject* spot = nullptr;
    for (StadiumMascot* own : Scenes::FindAll<StadiumMascot>()) {
        if (own->teamSlot != side) continue;
        own->Object().SetActive(false);
        replaced.push_back(own->Object());
        // The new mascot becomes a child of the same parent and is not moved or scaled. Without
        // such a parent, spot stays null and PutBeside chooses the place.
        spot = own->Object().Parent();
    }
    SceneObject& object = Spawn(spot, skin);
    if (!spot) PutBeside(cage, object);
    object.GetOrAdd<StadiumMascot>().teamSlot = side;
}

/// Beyond the far side line, looking at the pitch.
void MatchCosmeticsApplier::PutBeside(const SceneObject& cage, SceneObject& mascot) const {
    const Bounds goal = ModelBounds(cage), field = FieldBounds(goal);
    constexpr float beside = 0.98f;  // nearer to the middle, the scoreboard would hide it
    mascot.SetPosition({beside * goal.centre.x, field.Min().y, field.Max().z + mascotMargin});
    mascot.SetRotation(LookAlong({0, 0, -1}));
    // Measured after the spawn, because the skins' models differ in size. With a goal 1.5 high, a
    // factor of 1.4 and a mascot 2 high, the scale is 2.1 / 2 = 1.05. A flat box on either side
    // leaves the scale alone and avoids a division by zero.
    const float height = 2 * ModelBounds(mascot).extents.y, goalHeight = 2 * goal.extents.y;
    constexpr float Flat = 0.001f;
    if (height > Flat && goalHeight > Flat)
        mascot.SetLocalScale(mascot.LocalScale() * (goalHeight * mascotHeightFromGoal / height));
}

// Tries the pitch that was set, then the object named Terrain, and last the caller's own box,
// which puts the mascot just behind the goal.
Bounds MatchCosmeticsApplier::FieldBounds(const Bounds& otherwise) const {
    if (pitch) return pitch->WorldBounds();
    SceneObject* terrain = Scenes::Find("Terrain");
    const Renderer* floor = terrain ? terrain->GetInChildren<Renderer>() : nullptr;
    return floor ? floor->WorldBounds() : otherwise;
}

// ---- Single objects

void MatchCosmeticsApplier::Dress(SceneObject& root, const CosmeticSkin& skin, std::string_view face) {
    if (skin.model) return ReplaceModel(root, skin);
    if (!skin.material) return;
    for (Renderer* renderer : ModelOf(root)) Repaint(*renderer, skin.material, face);
}

/// The new model takes the old one's size and middle.
void MatchCosmeticsApplier::ReplaceModel(SceneObject& root, const CosmeticSkin& skin) {
    constexpr float Smallest = 0.0001f;
    // Must be measured before the loop, since ModelBounds ignores disabled renderers and would
    // return an empty box afterwards.
    const Bounds before = ModelBounds(root);
    for (Renderer* renderer : ModelOf(root)) {
        renderer->SetEnabled(false);
        hidden.push_back(renderer);
    }
    SceneObject& model = Spawn(&root, skin);
    const float wanted = LongestSide(before), size = LongestSide(ModelBounds(model));
    // One factor for all axes keeps the proportions: an old model of 0.6 and a new one of 2 give
    // 0.3.
    if (wanted > Smallest && size > Smallest) model.SetLocalScale(model.LocalScale() * (wanted / size));
    // The middle is measured again here, because scaling around the model's origin may have moved
    // it.
    model.SetPosition(model.Position() + before.centre - ModelBounds(model).centre);
}

void MatchCosmeticsApplier::Repaint(Renderer& renderer, const std::shared_ptr<Material>& material,
                                    std::string_view face) {
    // The whole list is saved before any of it changes, including the face materials that are
    // kept.
    painted.push_back({renderer, renderer.materials});
    std::ranges::replace_if(
        renderer.materials, [&](const auto& old) { return !PionPaint::CarriesFace(old, face); }, material);
}

/// Cosmetic models never take part in the physics.
SceneObject& MatchCosmeticsApplier::Spawn(SceneObject* parent, const CosmeticSkin& skin) {
    constexpr const char* Name = "Cosmétique";
    // Built inactive, so that its colliders and bodies are gone before the object wakes up. The
    // searches below must therefore include inactive objects.
    SceneObject& object = parent ? parent->AddInactiveChild(Name) : Scenes::Active().AddInactive(Name);
    skin.model(object);
    for (Collider* collider : object.GetAllInChildren<Collider>(Include::Inactive)) collider->Destroy();
    for (RigidBody* body : object.GetAllInChildren<RigidBody>(Include::Inactive)) body->Destroy();
    object.SetActive(true);
    spawned.push_back(object);
    return object;
}

}  // namespace Vorlane::Match::Runtime
