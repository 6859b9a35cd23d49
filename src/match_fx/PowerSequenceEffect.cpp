/*
 * Draws a one-second light show for one armed power by rebuilding a single mesh on every frame.
 * Build must come first: it gathers caster, targets, colour and measures, and makes the mesh.
 * OnFrame then adds up the time and hands its share to Draw, which lays out sigil, ribbons and
 * impacts, whose shapes all end in AddQuad. The object destroys itself when time is up, the turn
 * changes or the ball is no longer in play.
 */
#include "match_fx/PowerSequenceEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/Living.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/looks/PowerTint.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

static Vec3 DirectionAt(float angle) {
    return {std::cos(angle), 0, std::sin(angle)};
}

// Level and at right angles to the direction, which must not be vertical: its cross product with
// Up would be zero.
static Vec3 Aside(Vec3 direction) {
    return Normalize(glm::cross(direction, Up));
}

// ---- Start and end

void PowerSequenceEffect::Build(MatchRunner& owner, const PowerCommand& command) {
    constexpr float AboveGrass = 0.05f;
    runner = owner;
    power = command.power;
    turn = command.turnIndex;
    tint = PowerTint(power);
    caster = owner.arena->FindPion(command.pionId);
    // Without a caster IsOver is true, so OnFrame cannot reach Draw while the mesh is still
    // missing.
    if (!caster) return Object().Destroy();
    radius = caster->VisualRadius();
    groundY = caster->Object().Position().y - caster->VisualHalfHeight() + AboveGrass;
    reducedMotion = UiExperiencePreferences::ReducedMotion();
    // The caster is left out because a ribbon to itself would have no length; Draw treats it
    // apart.
    for (int id : command.affected)
        if (PionView* pion = owner.arena->FindPion(id); pion && pion != caster.Get()) targets.push_back(pion);

    // One material serves all these effects, so the power's colour has to sit in the vertices.
    static const auto light = Material::Make("Lumière de pouvoir", "Sprites/Default");
    mesh = std::make_shared<Mesh>("Séquence de pouvoir");
    mesh->dynamic = true;
    auto& surface = Object().Add<MeshRenderer>(mesh, light);
    surface.castShadows = surface.receiveShadows = false;
    Draw(0);
}

void PowerSequenceEffect::CancelFor(MatchRunner& owner) {
    for (PowerSequenceEffect* effect : Scenes::FindAll<PowerSequenceEffect>(Include::Inactive))
        if (effect->runner == &owner) effect->Object().Destroy();
}

bool PowerSequenceEffect::IsOver() const {
    return !caster || !runner || !runner->State().BallInPlay() || runner->State().turnIndex != turn;
}

void PowerSequenceEffect::OnFrame() {
    constexpr float Seconds = 1;
    // Real time, so that slowed or stopped game time does not hold up the show.
    age += Time::RealDelta();
    if (IsOver() || age >= Seconds) return Object().Destroy();
    Draw(age / Seconds);
}

// ---- Animation

Vec3 PowerSequenceEffect::Ground(const PionView& pion) const {
    const Vec3 place = pion.Object().Position();
    return {place.x, groundY, place.z};
}

void PowerSequenceEffect::Draw(float t) {
    // The shapes only append, so those of the last frame must go first.
    mesh->Clear();
    const Vec3 from = Ground(*caster);
    // The sigil fades in until 0.14 and out from 0.45 to the end. While it appears, it tightens
    // from 2.1 to 1.35 caster radii.
    const float appears = SmoothStep(t / 0.14f), leaves = SmoothStep((t - 0.45f) / 0.55f);
    DrawSigil(from, radius * (reducedMotion ? 1.5f : 2.1f - 0.75f * appears), appears * (1 - leaves), t);
    for (const PionView& target : Living(targets)) {
        if (!target.Object().Active()) continue;
        DrawRibbon(from, Ground(target), t);
        DrawImpact(Ground(target), std::max(radius, target.VisualRadius()), t);
    }
    if (power == PowerId::StoneField || power == PowerId::ForestSanctuary)
        DrawArea(from, t);
    else
        DrawImpact(from, radius, t);
    mesh->Changed();
}

void PowerSequenceEffect::DrawSigil(Vec3 centre, float size, float alpha, float t) {
    const float turned = reducedMotion ? 0 : 0.45f * t;
    AddBand(centre, size, 0.11f * radius, 0.75f * alpha);
    for (int i = 0; i < 4; ++i) {
        const float angle = turned + float(i) * Pi / 2;
        AddEmblem(centre + DirectionAt(angle) * (1.12f * size), DirectionAt(angle), 0.4f * radius, alpha);
        // The angle already contains the turn, so the outer arcs go round twice as fast as the
        // emblems: 0.9 against 0.45 radians by the end.
        AddBand(centre, 1.23f * size, 0.13f * radius, 0.65f * alpha, angle + turned + 0.12f, 0.56f);
    }
}

/// A bright stretch that flies in an arc, thin at both ends, with the emblem at its head.
void PowerSequenceEffect::DrawRibbon(Vec3 from, Vec3 to, float t) {
    constexpr int Pieces = 20;
    constexpr float Tail = 0.35f, ArcHeight = 1.1f;
    // The flight lasts from 0.13 to 0.46. At t = 0.295 the head is halfway and the tail begins at
    // 0.15 of the way; after landing, the last 0.35 of the way stays and fades until 0.66.
    const float head = std::min((t - 0.13f) / 0.33f, 1.0f);
    if (reducedMotion || head <= 0 || t > 0.66f || Distance(from, to) < 0.1f) return;
    const float alpha = 1 - Clamp01((t - 0.46f) / 0.2f), begin = std::max(0.0f, head - Tail);
    const Vec3 side = Aside(Normalize(to - from));
    const auto arc = [&](float s) { return Lerp(from, to, s) + Up * (std::sin(s * Pi) * radius * ArcHeight); };
    for (int i = 0; i < Pieces; ++i) {
        const Vec3 a = arc(Lerp(begin, head, float(i) / Pieces)), b = arc(Lerp(begin, head, float(i + 1) / Pieces));
        // The sine is close to 0 at both ends and to 1 in the middle, which makes the taper. Alpha
        // narrows the stretch as well as dimming it.
        const Vec3 half = side * (alpha * std::sin((float(i) + 0.5f) / Pieces * Pi) * 0.16f * radius);
        AddQuad(a - half, b - half, b + half, a + half, 0.8f * alpha);
    }
    AddEmblem(arc(head), side, 0.32f * radius, alpha);
}

void PowerSequenceEffect::DrawImpact(Vec3 point, float size, float t) {
    const float a = Clamp01((t - 0.36f) / 0.64f), alpha = std::sin(a * Pi);
    if (alpha <= 0) return;
    // The ring rushes out and then slows, while the half sine brightens and dims it. At t = 0.68,
    // a is 0.5 and spread 0.875, so the ring stands at about 2.52 sizes.
    const float spread = 1 - (1 - a) * (1 - a) * (1 - a);
    AddBand(point, size * (reducedMotion ? 1.6f : 1.25f + 1.45f * spread), 0.17f * size, 0.7f * alpha);
    for (int i = 0; i < 8 && !reducedMotion; ++i) {
        const Vec3 way = DirectionAt(0.15f * t + float(i) * Pi / 4);
        AddEmblem(point + way * (size * (1.2f + 1.5f * a)) + Up * (alpha * size * 0.7f), way, 0.35f * size * alpha,
                  alpha);
    }
}

/// A power over the whole pitch grows from its centre spot.
void PowerSequenceEffect::DrawArea(Vec3 from, float t) {
    const Vec3 spot = runner->arena->BallKickoffPosition(), centre{spot.x, groundY, spot.z};
    DrawRibbon(from, centre, t);
    // Between 0.25 and 0.85 of the time the ring grows from two caster radii to 0.85 of the
    // pitch's half width. Reduced motion keeps one size, and only the brightness changes.
    const float grown = Clamp01((t - 0.25f) / 0.6f), smallest = 2 * radius;
    const float largest = 0.85f * runner->arena->pitchHalfWidth;
    AddBand(centre, Lerp(smallest, largest, reducedMotion ? 0.35f : grown), 0.16f * radius,
            0.45f * std::sin(grown * Pi));
}

// ---- Shapes

void PowerSequenceEffect::AddBand(Vec3 centre, float around, float halfWidth, float alpha, float begin, float sweep) {
    if (alpha < 0.002f) return;
    // About eight pieces for each radian: 51 for a full circle, 5 for the sigil's arcs of 0.56,
    // and at least 3.
    const int pieces = std::max(3, int(std::ceil(8 * sweep)));
    for (int i = 0; i < pieces; ++i) {
        const Vec3 a = DirectionAt(begin + sweep * float(i) / float(pieces));
        const Vec3 b = DirectionAt(begin + sweep * float(i + 1) / float(pieces));
        AddQuad(centre + a * (around - halfWidth), centre + a * (around + halfWidth), centre + b * (around + halfWidth),
                centre + b * (around - halfWidth), alpha);
    }
}

/// Leaves for the forest, wood and cane for what is woven and built, gems for stone and fire.
void PowerSequenceEffect::AddEmblem(Vec3 at, Vec3 direction, float size, float alpha) {
    const Vec3 side = Aside(direction), along = direction * size, across = side * size;
    switch (power) {
        case PowerId::Roots:
        case PowerId::ForestSanctuary: return AddLeaf(at, direction, size, alpha);
        case PowerId::FernVeil:
            AddBar(at - along, at + along, 0.035f * size, alpha);
            // Five pairs of leaflets from -0.8 to 0.64 along the stem, shrinking from 0.4 to 0.22
            // of the size.
            for (int i = 0; i < 5; ++i)
                for (float hand : {-1.0f, 1.0f})
                    AddLeaf(at + along * (0.36f * float(i) - 0.8f), Normalize(0.35f * direction + hand * side),
                            (0.4f - 0.045f * float(i)) * size, alpha);
            return;
        case PowerId::RattanWeave:
            // The first bars of both rounds cross in the middle; the second ones spread from one
            // point like a V.
            for (float hand : {-0.5f, 0.5f}) {
                AddBar(at - along + across * hand, at + along - across * hand, 0.1f * size, alpha);
                AddBar(at - along * 0.8f, at + along * 0.8f + across * hand, 0.08f * size, alpha);
            }
            return;
        case PowerId::MoabiWall:
        case PowerId::BambooBurst:
            for (float k : {-0.6f, 0.0f, 0.6f})
                AddBar(at + across * k - along * 0.8f, at + across * k + along, 0.18f * size, alpha);
            return;
        default: return AddGem(at, direction, 0.7f * size, alpha);
    }
}

void PowerSequenceEffect::AddLeaf(Vec3 at, Vec3 direction, float size, float alpha) {
    // Both flanks are lifted above stem and tip, which gives the quad a fold.
    const Vec3 half = Aside(direction) * (0.5f * size), lift = Up * (0.2f * size);
    AddQuad(at - 0.7f * size * direction, at + half + lift, at + size * direction, at - half + lift, alpha);
}

void PowerSequenceEffect::AddGem(Vec3 at, Vec3 direction, float size, float alpha) {
    const Vec3 half = Aside(direction) * (0.48f * size);
    AddQuad(at - size * direction, at + half, at + size * direction, at - half, alpha);
}

void PowerSequenceEffect::AddBar(Vec3 from, Vec3 to, float halfWidth, float alpha) {
    const Vec3 half = Aside(Normalize(to - from)) * halfWidth;
    AddQuad(from - half, to - half, to + half, from + half, alpha);
}

void PowerSequenceEffect::AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float alpha) {
    constexpr float Intensity = 0.95f;
    const Color32 color(tint.WithAlpha(Clamp01(Intensity * alpha)));
    const uint32_t first = mesh->AddVertex(a, Up, {0, 0}, color);
    mesh->AddVertex(b, Up, {1, 0}, color);
    mesh->AddVertex(c, Up, {1, 1}, color);
    mesh->AddVertex(d, Up, {0, 1}, color);
    mesh->AddQuad(first, first + 1, first + 2, first + 3);
}

}  // namespace Vorlane::Match::Runtime
