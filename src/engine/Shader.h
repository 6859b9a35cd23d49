#pragma once
// The shaders that materials refer to by name, and their data per object. Those that turn one picture into another are
// in PictureShaders.cpp.

#include <string>
#include <string_view>

#include "engine/Gpu.h"

namespace Vorlane {

struct Shader {
    enum class Kind { Surface, Filter };

    std::string name;
    Kind kind;
    bool blended, twoSided;  // initial values of new materials
    Gpu::Program& program;
};

/// By its current or an older name; null if there is none. Works without a display, too.
const Shader* FindShader(std::string_view name);

/// Writes only depth, for the shadow map.
Gpu::Program& ShadowProgram();
/// Turns the shadow map into soft shadows on the ground. Draw it with Gpu::FillTarget.
Gpu::Program& SoftenProgram();
/// Averages the four samples of each pixel. Draw it with Gpu::FillTarget. Needs OpenGL ES 3.1.
Gpu::Program& ResolveProgram();
/// Copies a part of a picture over the whole target. Draw it with Gpu::FillTarget.
Gpu::Program& CopyProgram();
/// Draws texture × colour, with positions from 0 to 1; for Painter.
Gpu::Program& PaintProgram();
/// For Painter::Filter: turn the picture of a pitch into lawn or stone slabs, or blend two pictures.
Gpu::Program& ForestFilter();
Gpu::Program& StoneFilter();
Gpu::Program& BlendFilter();

/// Never destroyed, because statics may still use the program at exit.
inline Gpu::Program& KeepProgram(std::string name, const std::string& vertex, const std::string& fragment) {
    return *new Gpu::Program(std::move(name), vertex, fragment);
}

/// Vertex attributes per object: three rows of its world matrix, its colour, its glow (w: smoothness) and its texture's
/// scale and offset. Nets use the last two for _NetBounds and _NetWidth.
struct Instance {
    static constexpr GLuint FirstLocation = 4;
    Vec4 rows[3];
    Vec4 color, glow, textureArea;
};

}  // namespace Vorlane
