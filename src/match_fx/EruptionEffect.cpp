/*
 * Runs one patch of burning ground from Build until it destroys its own object. Build finds the
 * piece, starts embers and lava, and listens for impacts; from then on OnLateFrame keeps the fire
 * under the piece and checks whether its shot is still to come. Closing goes one way: closedFor
 * leaves -1, counts up in real seconds, and at 0.55 the object goes. If the piece strikes the ball
 * with its shot, HandleImpact hands the fire over to a FireTrail before it closes.
 */
#include "match_fx/EruptionEffect.h"

#include <cmath>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/looks/CartoonEffects.h"
#include "match_scene/looks/HaloDisc.h"

namespace Vorlane::Match::Runtime {

/// A struck ball takes the fire along and leaves a trail of it.
class EruptionEffect::FireTrail : public Component {
public:
    // Starts the trail at the ball's present place, so the first flames don't stretch from
    // somewhere else. The particle system sits on the same object, which is why moving that object
    // moves the source of the flames.
    void Follow(MatchRunner& match, BallView& struck) {
        runner = match;
        ball = struck;
        last = struck.Object().Position();
        flames = AddSibling<ParticleSystem>();
        flames->realTime = true;
        flames->looping = false;
        flames->maxParticles = 120;
        flames->lifetime = {0.25f, LastFlame};
        flames->size = {1.4f * struck.Radius(), 3 * struck.Radius()};
        flames->colorFrom = {1, 0.3f, 0.04f};
        flames->colorTo = {1, 0.85f, 0.25f};
        flames->shape = ParticleSystem::Shape::Circle;
        flames->radius = 0.5f * struck.Radius();
        flames->materials = {HaloDisc::SolidMaterial()};
        flames->castShadows = flames->receiveShadows = false;
        flames->sizeOverLife = {{0, 1}, {1, 0}};
    }

private:
    static constexpr float LastFlame = 0.5f;

    // Once the shot is over, or the match or ball is gone, no more flames are added. The object
    // waits for LastFlame, the longest life a flame can have, so that none is cut off.
    void OnFrame() override {
        constexpr float Apart = 0.08f;
        if (!runner || !ball || runner->State().phase != MatchPhase::Resolving) {
            sinceShot += Time::RealDelta();
            if (sinceShot > LastFlame) Object().Destroy();
            return;
        }
        const Vec3 here = ball->Object().Position();
        // Flames are spaced by distance, not by frame, so a fast ball leaves no gaps. If it moved
        // 0.2, flames appear after 0.08 and 0.16, and the remaining 0.04 counts towards the next
        // frame.
        for (float left = Distance(last, here); left >= Apart; left = Distance(last, here)) {
            last += (here - last) * (Apart / left);
            Object().SetPosition(last);
            flames->Emit(1);
        }
    }

    Ref<MatchRunner> runner;
    Ref<BallView> ball;
    Ref<ParticleSystem> flames;
    Vec3 last{0};
    float sinceShot = 0;  // seconds since the shot was over
};

void EruptionEffect::Build(MatchRunner& owner, const PowerCommand& command) {
    runner = owner;
    turn = command.turnIndex;
    caster = owner.arena->FindPion(command.pionId);
    if (!caster) return Object().Destroy();
    StartEmbers(caster->VisualRadius());
    AddLava(caster->VisualRadius());
    owner.Shot().Impacted.Add(this, &EruptionEffect::HandleImpact);
    CartoonEffects::Puff(GroundPosition(), 1.4f * caster->VisualRadius(), {1, 0.58f, 0.16f}, 10);
}

// All sizes follow the piece's radius. The rate is left to OnLateFrame, which raises it smoothly
// to its full value during the first 0.35 s.
void EruptionEffect::StartEmbers(float radius) {
    embers = AddSibling<ParticleSystem>();
    embers->realTime = true;
    embers->maxParticles = 30;
    embers->lifetime = {0.35f, 0.6f};
    embers->speed = 0.4f;
    embers->size = {0.16f * radius, 0.34f * radius};
    embers->colorFrom = {1, 0.42f, 0.08f};
    embers->colorTo = {1, 0.95f, 0.5f};
    embers->shape = ParticleSystem::Shape::Torus;
    embers->radius = 1.35f * radius;
    embers->tube = 0.2f * radius;
    embers->shapeRotation = Euler(90, 0, 0);
    embers->velocityY = {1.2f, 2.4f};
    embers->materials = {HaloDisc::SolidMaterial()};
    embers->castShadows = embers->receiveShadows = false;
    embers->sizeOverLife = {{0, 1}, {1, 0}};
    embers->Play();
}

/// From bright lava at the piece's foot to a black, ragged edge, with islands of crust between.
static std::shared_ptr<Mesh> MakeLava() {
    constexpr int Corners = 36;
    struct Band {
        float radius, ragged;
        Color32 color;
    };
    // Radii are in units of the piece's radius, as AnimateLava scales the mesh by it. The last
    // band has the colour of the one before but no opacity, so the edge fades out.
    constexpr Band Bands[]{{0.9f, 0, {255, 244, 150, 255}},
                           {1.25f, 0.06f, {255, 176, 32, 255}},
                           {1.55f, 0.16f, {236, 66, 14, 255}},
                           {1.72f, 0.2f, {70, 18, 14, 255}},
                           {1.9f, 0.26f, {70, 18, 14, 0}}};
    auto lava = std::make_shared<Mesh>("Lave");
    for (const Band& band : Bands)
        for (int i = 0; i < Corners; ++i) {
            // The wave lies between -2 and 2, so half of it shifts a corner by at most the band's
            // ragged value: the outer edge stays between 1.64 and 2.16. Whole multiples of the
            // angle make the outline close without a step, and since the bands share the wave,
            // they bulge together and don't cross.
            const float angle = 2 * Pi * float(i) / Corners, wave = std::sin(5 * angle + 1) + std::sin(9 * angle);
            const float r = band.radius + band.ragged * 0.5f * wave;
            lava->AddVertex({r * std::cos(angle), 0, r * std::sin(angle)}, Up, Vec2(0), band.color);
        }
    for (uint32_t band = 0; band + 1 < std::size(Bands); ++band)
        for (uint32_t i = 0; i < Corners; ++i) {
            // Corners are stored band after band, and the last one joins the first: for band 1 and
            // corner 35, the quad uses 71, 36, 72 and 107.
            const uint32_t next = (i + 1) % Corners, inner = band * Corners, outer = inner + Corners;
            lava->AddQuad(inner + i, inner + next, outer + next, outer + i);
        }
    // Nine crusts, 40 degrees apart, in three alternating sizes and distances. They lie 0.01 above
    // the lava so that the two surfaces don't coincide. Each is a fan whose middle is stored
    // first, with its five rim corners directly after it; the indices below depend on that order.
    for (int crust = 0; crust < 9; ++crust) {
        const float angle = 40.0f * float(crust) * DegToRad, size = 0.11f + 0.03f * float(crust % 3);
        const Vec3 middle = Vec3{std::cos(angle), 0, std::sin(angle)} * (1.28f + 0.12f * float(crust % 3)) + Up * 0.01f;
        const uint32_t first = lava->AddVertex(middle, Up, Vec2(0), {96, 26, 18, 255});
        for (int i = 0; i < 5; ++i) {
            const float turn = angle + 2 * Pi * float(i) / 5;
            lava->AddVertex(middle + Vec3{std::cos(turn), 0, std::sin(turn)} * size, Up, Vec2(0), {52, 14, 14, 255});
        }
        for (uint32_t i = 0; i < 5; ++i) lava->AddTriangle(first, first + 1 + (i + 1) % 5, first + 1 + i);
    }
    lava->Changed();
    return lava;
}

// Mesh and material are made once and shared by all pools, so whatever differs between them must
// stay on the renderer or its object. The scale of 0 hides the pool until AnimateLava opens it.
void EruptionEffect::AddLava(float radius) {
    constexpr float AboveGrass = 0.03f;
    static const auto mesh = MakeLava();
    static const auto glow = Material::Make("Lave", "Sprites/Default");
    SceneObject& pool = Object().AddChild("Lave");
    pool.SetLocalPosition({0, AboveGrass, 0});
    pool.SetLocalScale(0);
    lava = pool.Add<MeshRenderer>(mesh, glow);
    lava->castShadows = lava->receiveShadows = false;
    poolSize = radius;
}

// Opening and closing are multiplied, so a pool that closes while still opening shrinks from the
// size it has, without a jump. It is gone after 0.5 s, just before OnLateFrame destroys the
// object. The brightness swings between 0.8 and 1.
void EruptionEffect::AnimateLava() {
    const float open = SmoothStep(age / 0.3f) * (closedFor < 0 ? 1 : 1 - SmoothStep(closedFor / 0.5f));
    const float heat = 0.9f + 0.1f * std::sin(7 * age);
    lava->Object().SetLocalScale(poolSize * open * (1 + 0.03f * std::sin(5 * age)));
    lava->Object().SetLocalRotation(AngleAxis(9 * age, Up));
    lava->Properties().Set("_BaseColor", Color(heat, heat, heat));
}

Vec3 EruptionEffect::GroundPosition() const {
    return SmoothMotion::VisiblePosition(caster->Object()) - Up * caster->VisualHalfHeight();
}

// False as soon as the turn has changed, the piece is inactive or the ball is out of play. Runner
// and caster must exist, which OnLateFrame checks first.
bool EruptionEffect::AwaitsShot() const {
    const MatchState& state = runner->State();
    return state.turnIndex == turn && caster->Object().Active() && state.BallInPlay();
}

void EruptionEffect::OnLateFrame() {
    constexpr float BuildUp = 0.35f, FullRate = 22, ExitTime = 0.55f;
    if (!runner || !caster || !embers) return Object().Destroy();
    age += Time::RealDelta();
    AnimateLava();
    if (!AwaitsShot()) Close();
    if (closedFor >= 0) {
        closedFor += Time::RealDelta();
        if (closedFor >= ExitTime) Object().Destroy();
        return;
    }
    // Reached only while the fire burns. Once closed, it stays where it was and no longer follows
    // the piece that has been shot.
    Object().SetPosition(GroundPosition());
    embers->rate = FullRate * SmoothStep(age / BuildUp);
}

// Further calls do nothing. Otherwise OnLateFrame, which calls this on each frame without a shot
// to wait for, would set the countdown back to 0 again and again.
void EruptionEffect::Close() {
    if (closedFor >= 0) return;
    closedFor = 0;
    if (embers) embers->Stop();
}

// Counts only when the caster itself is the shooter and touches the ball while the shot resolves;
// being hit by another piece lights nothing. Close at the end makes sure that a second touch
// starts no second trail.
void EruptionEffect::HandleImpact(const MatchImpact& impact) {
    const bool erupts = impact.involvesBall && impact.pion && caster.Get() == impact.pion &&
                        runner->Shot().Shooter() == caster->pionId && runner->State().phase == MatchPhase::Resolving;
    if (closedFor >= 0 || !erupts) return;
    CartoonEffects::Puff(impact.point, 1.8f * caster->VisualRadius(), {1, 0.52f, 0.12f}, 12);
    // The trail gets an object of its own, since this one is destroyed after 0.55 s while the ball
    // may still be rolling.
    Scenes::NewObject("Feu du ballon").Add<FireTrail>().Follow(*runner, *runner->arena->Ball());
    Close();
}

}  // namespace Vorlane::Match::Runtime
