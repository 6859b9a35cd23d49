#pragma once
#include <cstdint>
#include <span>

#include "engine/ui/FontFace.h"

namespace Vorlane {

/// A part of a larger picture with one byte per texel.
struct FieldTarget {
    uint8_t* pixels;  // its lower left texel
    int width, height, stride;
};

/// Writes how far each texel lies from the outline: 128 on it, 255 at `reach` texels inside, 0 at `reach` outside.
/// `origin` is where the outline's (0, 0) lies, in texels, and `scale` the texels that an em takes up.
void DrawDistanceField(std::span<const FontFace::Segment> outline, FieldTarget target, Vec2 origin, float scale,
                       float reach);

}  // namespace Vorlane
