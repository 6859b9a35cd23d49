#pragma once
// How a glyph's distance field becomes ink, for the fragment shader that draws the interface.

#include <string>

#include "engine/ui/GlyphAtlas.h"

namespace Vorlane {

/// Declares, for a vertex of kind 1 and the texture GlyphAtlas::Gpu():
///
///     vec4 Glyph(sampler2D atlas, vec2 at, vec4 face, vec4 outline, float outlineWidth, float dilate, float softness)
///
/// The arguments are the vertex's own `uv` (in texels, so that it outlives the atlas's growth), `color`, `outline`,
/// and the three bytes as 0..1. The result is straight, not premultiplied. The outline fades with the face's alpha:
/// a group's alpha is to be applied to `face` alone.
inline std::string GlyphShader() {
    return "const float GlyphReach = " + std::to_string(GlyphAtlas::Reach) + ".0;\n" + R"(
vec2 GlyphInk(sampler2D atlas, vec2 at, vec2 edges, float sharpness) {
    float field = texture(atlas, at / vec2(textureSize(atlas, 0))).r;
    return clamp((vec2(field) * 2.0 - 1.0 + edges) * sharpness + 0.5, 0.0, 1.0);
}

vec4 Glyph(sampler2D atlas, vec2 at, vec4 face, vec4 outline, float outlineWidth, float dilate, float softness) {
    vec2 right = dFdx(at), up = dFdy(at);
    float texelsPerPixel = max(0.5 * (length(right) + length(up)), 1e-4);
    vec2 edges = vec2(dilate, dilate + outlineWidth);
    // Small letters skip texels: four looks a pixel keep their thin strokes whole.
    float looks = texelsPerPixel > 1.5 ? 2.0 : 1.0;
    float sharpness = 1.0 / max(texelsPerPixel / (looks * GlyphReach), softness);
    vec2 ink = GlyphInk(atlas, at, edges, sharpness);
    if (looks > 1.0)
        ink = 0.25 * (GlyphInk(atlas, at + 0.125 * right + 0.375 * up, edges, sharpness) +
                      GlyphInk(atlas, at - 0.375 * right + 0.125 * up, edges, sharpness) +
                      GlyphInk(atlas, at - 0.125 * right - 0.375 * up, edges, sharpness) +
                      GlyphInk(atlas, at + 0.375 * right - 0.125 * up, edges, sharpness));
    float inside = ink.x * face.a;
    float around = outlineWidth > 0.0 ? max(ink.y - ink.x, 0.0) * outline.a * face.a : 0.0;
    float alpha = inside + around;
    return vec4((face.rgb * inside + outline.rgb * around) / max(alpha, 1e-4), alpha);
}
)";
}

}  // namespace Vorlane
