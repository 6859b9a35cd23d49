#pragma once
// Fragment shader code that draws glyphs from their distance fields.

#include <string>

#include "engine/ui/GlyphAtlas.h"

namespace Vorlane {

/// Declares, for the corners of letters and the texture GlyphAtlas::Gpu():
///
///     vec4 Glyph(sampler2D atlas, vec2 at, vec4 face, vec4 outline, float outlineWidth, float dilate)
///
/// The arguments are the vertex's own `uv` (in texels, so that it stays valid when the atlas grows), `color`,
/// `outline`, and the two bytes as 0..1. The result isn't premultiplied. Apply a group's alpha to `face` only: the
/// outline fades with it.
inline std::string GlyphShader() {
    return "const float GlyphReach = " + std::to_string(GlyphAtlas::Reach) + ".0;\n" + R"(
vec4 Glyph(sampler2D atlas, vec2 at, vec4 face, vec4 outline, float outlineWidth, float dilate) {
    vec2 right = dFdx(at), up = dFdy(at), texel = 1.0 / vec2(textureSize(atlas, 0));
    float texelsPerPixel = max(0.5 * (length(right) + length(up)), 1e-4);
    // In small letters, a pixel covers several texels: the mean of four places keeps thin strokes visible. In large
    // letters, all four places are the same.
    float spread = texelsPerPixel > 1.5 ? 1.0 : 0.0;
    vec2 one = (0.125 * right + 0.375 * up) * spread * texel, other = (0.375 * right - 0.125 * up) * spread * texel;
    at *= texel;
    vec4 field = vec4(texture(atlas, at + one).r, texture(atlas, at - one).r, texture(atlas, at + other).r,
                      texture(atlas, at - other).r);
    float sharpness = (1.0 + spread) * GlyphReach / texelsPerPixel;
    vec4 depth = (field * 2.0 - 1.0 + dilate) * sharpness + 0.5;
    vec2 ink = vec2(dot(clamp(depth, 0.0, 1.0), vec4(0.25)),
                    dot(clamp(depth + outlineWidth * sharpness, 0.0, 1.0), vec4(0.25)));
    float inside = ink.x * face.a;
    float around = outlineWidth > 0.0 ? max(ink.y - ink.x, 0.0) * outline.a * face.a : 0.0;
    float alpha = inside + around;
    return vec4((face.rgb * inside + outline.rgb * around) / max(alpha, 1e-4), alpha);
}
)";
}

}  // namespace Vorlane
