#include "match_fx/PitchTransformation.h"

#include "engine/Resources.h"
#include "engine/World.h"
#include "match_fx/PowerPitchSurface.h"
#include "match_scene/ArenaSetup.h"

namespace Vorlane::Match::Runtime {

void PitchTransformation::Build(SceneObject& owner, const ArenaSetup& arena) {
    const auto* floor = Scenes::FindFirst<PowerPitchSurface>();
    if (!floor) return;
    constexpr float AboveGrass = 0.006f;  // and below the lines
    parent = owner;
    size = 2.0f * Vec2(arena.pitchHalfLength, arena.pitchHalfWidth);
    centre = {0, floor->Object().Position().y + AboveGrass, arena.BallKickoffPosition().z};
}

/// Painted when it is first needed: most matches never see it.
void PitchTransformation::Lay(Cover& cover) {
    constexpr int Width = 1024, Height = 614;
    const auto filter = Resources::Load<Material>(cover.filter);
    if (!filter || !parent) return;
    static const auto grass = Texture::FromImage("Gazon", Image32(1, 1, {110, 165, 70, 255}));
    const auto picture = RenderTexture::Make(std::string("Sol ") + cover.filter, Width, Height);
    Painter(*picture).Filter(*grass, *filter);

    auto material = Material::Make("Sol transformé", "Ground");
    material->transparent = true;
    material->SetTexture(picture);
    SceneObject& sheet = parent->AddChild("Sol transformé");
    sheet.SetPosition(centre);
    cover.surface = sheet.Add<MeshRenderer>(Mesh::Quad(size), material);
    cover.surface->castShadows = false;
}

void PitchTransformation::Fade(Cover& cover, bool wanted, float seconds) {
    constexpr float ChangeSeconds = 0.6f;
    if (wanted && !cover.surface) Lay(cover);
    if (!cover.surface) return;
    cover.presence = MoveTowards(cover.presence, wanted ? 1.0f : 0.0f, seconds / ChangeSeconds);
    cover.surface->SetEnabled(cover.presence > 0);
    cover.surface->Properties().Set("_BaseColor", Color::White.WithAlpha(0.85f * SmoothStep(cover.presence)));
}

void PitchTransformation::Tick(Style style, float seconds) {
    Fade(stone, style == Style::Stone, seconds);
    Fade(forest, style == Style::Forest, seconds);
}

}  // namespace Vorlane::Match::Runtime
