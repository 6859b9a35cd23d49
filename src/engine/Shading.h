#pragma once
// The shaders behind the materials' names, and what they read.

#include <string>
#include <string_view>

#include "engine/Gpu.h"

namespace Vorlane {

struct Shading {
    enum class Kind { Surface, Net, Filter };

    std::string name;
    Kind kind;
    bool blended, twoSided;  // how materials start out
    Gpu::Program& program;
};

/// By its own name or an older one; null when there is none. Answers without a display, too.
const Shading* FindShading(std::string_view name);

/// Depth alone, for the shadow map.
Gpu::Program& ShadowProgram();
/// From the shadow map to the soft shadows on the ground; draws three vertices of no data.
Gpu::Program& SoftenProgram();
/// The mean of a picture's four samples a pixel; draws three vertices of no data. Needs OpenGL ES 3.1.
Gpu::Program& MixProgram();
/// Texture × colour in a space from 0 to 1, for Painter.
Gpu::Program& CopyProgram();
Gpu::Program& PaintProgram();
/// For Painter::Filter: a pitch that turns into lawn or slabs, and the way between two pictures.
Gpu::Program& ForestFilter();
Gpu::Program& StoneFilter();
Gpu::Program& BlendFilter();

/// Lasts to the very end: programs may be freed after everything else of the game.
inline Gpu::Program& KeepProgram(std::string name, const std::string& vertex, const std::string& fragment) {
    return *new Gpu::Program(std::move(name), vertex, fragment);
}

/// Where a shader finds what belongs to one object: three rows of its place in the world, then its colour, its glow
/// (w: smoothness) and the scale and offset of its texture. A net keeps its _NetBounds and _NetWidth in the last two.
struct Instance {
    static constexpr GLuint FirstLocation = 4;
    Vec4 rows[3];
    Vec4 color, glow, textureArea;
};

}  // namespace Vorlane
