/*
 * Lays a painted sheet just above the floor for each of two styles and fades it in and out. Build
 * only measures the arena and remembers the parent; Tick passes both covers to Fade, which calls
 * CreateSurface when a wanted cover has no surface yet. Sheet, material and picture are then kept,
 * so later fades change just opacity and visibility.
 */
#include "match_fx/PitchTransformation.h"

#include "engine/Resources.h"
#include "engine/World.h"
#include "match/Pitch.h"
#include "match_fx/PowerPitchSurface.h"
#include "match_scene/ArenaSetup.h"

namespace Vorlane::Match::Runtime {

// Leaves parent unset without a marked floor; CreateSurface then gives up before it adds an
// object.
void PitchTransformation::Build(SceneObject& owner, const ArenaSetup& arena) {
    const auto* floor = Scenes::FindFirst<PowerPitchSurface>();
    if (!floor) return;
    constexpr float AboveGrass = 0.006f;  // and below the lines
    parent = owner;
    size = 2.0f * Vec2(arena.pitchHalfLength, arena.pitchHalfWidth);
    centre = {0, floor->Object().Position().y + AboveGrass, arena.BallKickoffPosition().z};
}

/// A rectangle of the new floor. Beyond the picture's edge, its mirror image goes on.
static void AddPatch(Mesh& sheet, Vec2 low, Vec2 high, Vec2 size) {
    const auto corner = [&](float x, float z) {
        // The pitch itself covers 0 to 1. With a length of 20, x = 11 gives 1.05 and folds back to
        // 0.95, while x = -11 gives -0.05 and becomes 0.05.
        const Vec2 inside = Vec2(1) - glm::abs(Vec2(1) - glm::abs(Vec2(x, z) / size + 0.5f));
        return sheet.AddVertex({x, 0, z}, Up, inside);
    };
    const uint32_t first = corner(low.x, low.y);
    corner(low.x, high.y), corner(high.x, high.y), corner(high.x, low.y);
    sheet.AddQuad(first, first + 1, first + 2, first + 3);
}

/// The pitch and the ground in both goals.
std::shared_ptr<Mesh> PitchTransformation::BuildMesh() const {
    constexpr float GoalHalfWidth = Pitch::GoalHalfWidth, GoalDepth = Pitch::GoalDepth;
    auto sheet = std::make_shared<Mesh>("Sol transformé");
    const Vec2 half = size / 2.0f;
    AddPatch(*sheet, -half, half, size);
    // Both goal patches start where the pitch ends: an overlap would draw the transparent floor
    // twice and show as a darker or denser strip.
    AddPatch(*sheet, {-half.x - GoalDepth, -GoalHalfWidth}, {-half.x, GoalHalfWidth}, size);
    AddPatch(*sheet, {half.x, -GoalHalfWidth}, {half.x + GoalDepth, GoalHalfWidth}, size);
    sheet->Changed();
    return sheet;
}

/// Painted when it is first needed: most matches never see it.
void PitchTransformation::CreateSurface(Cover& cover) {
    constexpr int Width = 1024, Height = 614;
    const auto filter = Resources::Load<Material>(cover.filter);
    // The cover stays without a surface here, so Fade asks again on its next wanted tick.
    if (!filter || !parent) return;
    static const auto grass = Texture::FromImage("Gazon", Image32(1, 1, {110, 165, 70, 255}));
    const auto picture = RenderTexture::Make(std::string("Sol ") + cover.filter, Width, Height);
    Painter(*picture).Filter(*grass, *filter);

    auto material = Material::Make("Sol transformé", "Ground");
    material->transparent = true;
    material->order = -5;  // below halos and shadows, also those further away
    material->SetTexture(picture);
    SceneObject& sheet = parent->AddChild("Sol transformé");
    sheet.SetPosition(centre);
    cover.surface = sheet.Add<MeshRenderer>(BuildMesh(), material);
    cover.surface->castShadows = false;
}

void PitchTransformation::Fade(Cover& cover, bool wanted, float seconds) {
    constexpr float ChangeSeconds = 0.6f;
    if (wanted && !cover.surface) CreateSurface(cover);
    if (!cover.surface) return;
    cover.presence = MoveTowards(cover.presence, wanted ? 1.0f : 0.0f, seconds / ChangeSeconds);
    cover.surface->SetEnabled(cover.presence > 0);
    // Presence runs evenly over 0.6 seconds and the curve only shapes opacity. It ends at 0.85, so
    // the old floor still shows through a little; after 0.3 seconds it is 0.425.
    cover.surface->Properties().Set("_BaseColor", Color::White.WithAlpha(0.85f * SmoothStep(cover.presence)));
}

void PitchTransformation::Tick(Style style, float seconds) {
    Fade(stone, style == Style::Stone, seconds);
    Fade(forest, style == Style::Forest, seconds);
}

}  // namespace Vorlane::Match::Runtime
