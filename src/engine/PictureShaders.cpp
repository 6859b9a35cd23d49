// The shaders of Shader.h that turn one picture into another.

#include "engine/Shader.h"

namespace Vorlane {
namespace {

// Covers the whole target with one triangle that needs no vertex buffer.
const std::string coverVertex = R"(
out vec2 at;
void main() {
    at = vec2(float((gl_VertexID & 1) * 2), float(gl_VertexID & 2));
    gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
}
)";

// How much sunlight the shadows take away from each place on the ground (y = 0): the mean of four places nearby.
const std::string softenFragment = R"(
in vec2 at;
uniform highp sampler2DShadow shadowMap;
uniform vec3 groundDepth;
out vec4 result;
void main() {
    vec3 here = vec3(at, dot(groundDepth, vec3(at, 1.0)) - 0.002);
    const vec3 a = vec3(2.1, 0.8, 0.0) / 1024.0, b = vec3(-0.8, 2.1, 0.0) / 1024.0;
    float sun = texture(shadowMap, here + a) + texture(shadowMap, here - a) + texture(shadowMap, here + b) +
                texture(shadowMap, here - b);
    result = vec4(1.0 - 0.25 * sun);
}
)";

// Stretches the rectangle `shown` over the whole target. With shown = (0.5, 0, 0.5, 1), the middle
// of the target, at.x = 0.5, reads the picture at x = 0.75, so only the right half is seen.
const std::string copyFragment = R"(
in vec2 at;
uniform sampler2D picture;
uniform vec4 shown;  // corner and size
out vec4 result;
void main() { result = texture(picture, shown.xy + at * shown.zw); }
)";

// The multisampled texture holds a part of the picture; `corner` is where that part begins.
const std::string resolveFragment = R"(
in vec2 at;
uniform highp sampler2DMS picture;
uniform vec2 size, corner;
out vec4 result;
void main() {
    ivec2 p = ivec2(at * size - corner);
    result = 0.25 * (texelFetch(picture, p, 0) + texelFetch(picture, p, 1) + texelFetch(picture, p, 2) +
                     texelFetch(picture, p, 3));
}
)";

// Takes positions from 0 to 1 across the target and maps them to clip space, so x = 0.25 becomes
// -0.5. The three locations have to match the vertex layout of the caller. The filters below use
// this stage too, though they read only `at`.
const std::string paintVertex = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
out vec2 at;
out vec4 tint;
void main() {
    gl_Position = vec4(position * 2.0 - 1.0, 0.0, 1.0);
    at = uv;
    tint = color;
}
)";

const std::string paintFragment = R"(
in vec2 at;
in vec4 tint;
uniform sampler2D picture;
out vec4 result;
void main() { result = texture(picture, at) * tint; }
)";

// Put in front of the forest and stone shaders, which therefore must not declare these names
// again. Chance gives the same number for the same place, so the patterns stand still between
// frames. Noise blends the values at a cell's four corners; the curve t * t * (3 - 2t) is flat at
// both ends, which hides the cell borders. Chalk takes the weakest channel, so a bright yellow
// such as (1, 1, 0.2) gives 0 and isn't mistaken for a white line.
const std::string filterInputs = R"(
in vec2 at;
uniform sampler2D picture;
out vec4 result;

float Chance(vec2 p) { return fract(sin(dot(p, vec2(12.9898, 78.233))) * 43758.5453); }
float Noise(vec2 p) {
    vec2 cell = floor(p), t = fract(p);
    t = t * t * (3.0 - 2.0 * t);
    return mix(mix(Chance(cell), Chance(cell + vec2(1, 0)), t.x),
               mix(Chance(cell + vec2(0, 1)), Chance(cell + vec2(1, 1)), t.x), t.y);
}
// 1 on the pitch's white lines, which every filter keeps.
float Chalk(vec3 c) { return smoothstep(0.55, 0.8, min(c.r, min(c.g, c.b))); }
)";

// Layers coarse clumps and fine blades, and adds the source's brightness so that its light and
// dark places still show through. Noise above 0.86 turns into yellowish spots, mixed in by half at
// the most. The chalk lines are laid on last, so no grass covers them.
const std::string forestFragment = filterInputs + R"(
void main() {
    vec4 source = texture(picture, at);
    float shade = dot(source.rgb, vec3(0.3, 0.6, 0.1));
    float clumps = Noise(at * vec2(26.0, 16.0)), blades = Noise(at * vec2(340.0, 150.0));
    vec3 lawn = mix(vec3(0.09, 0.27, 0.11), vec3(0.25, 0.5, 0.17), clumps * 0.5 + blades * 0.3 + shade * 0.35);
    lawn = mix(lawn, vec3(0.45, 0.56, 0.2), smoothstep(0.86, 0.97, Noise(at * vec2(120.0, 70.0) + 7.0)) * 0.5);
    result = vec4(mix(lawn, vec3(0.9, 0.97, 0.84), Chalk(source.rgb)), source.a);
}
)";

// Lays 15 by 10 slabs over the picture. Odd rows move by half a slab, which must happen before the
// noise bends the edges, or the row number could change along a row. `near` is the distance to the
// closest edge: a place at (0.98, 0.5) inside its slab has 0.02, below 0.025, and gets the colour
// of the joint. Chance(floor(p)) is constant within a slab, so each has its own brightness. Chalk
// is weakened to 60% in the joints.
const std::string stoneFragment = filterInputs + R"(
void main() {
    vec4 source = texture(picture, at);
    vec2 p = at * vec2(15.0, 10.0);
    p.x += 0.5 * mod(floor(p.y), 2.0);
    p += (vec2(Noise(at * 40.0), Noise(at * 40.0 + 9.0)) - 0.5) * 0.07;
    vec2 inside = fract(p);
    vec2 near = min(inside, 1.0 - inside);
    float joint = smoothstep(0.025, 0.06, min(near.x, near.y));
    float lit = smoothstep(0.16, 0.05, 1.0 - inside.y) - smoothstep(0.16, 0.05, inside.y);
    vec3 slab = vec3(0.52, 0.61, 0.63) * (0.84 + 0.24 * Chance(floor(p)) + 0.1 * Noise(at * 150.0) + 0.07 * lit);
    vec3 c = mix(vec3(0.27, 0.33, 0.36), slab, joint);
    result = vec4(mix(c, vec3(0.93, 0.95, 0.93), Chalk(source.rgb) * (0.6 + 0.4 * joint)), source.a);
}
)";

// A _Blend of 0 shows `picture` and 1 shows `_TargetTex`; 0.25 keeps three quarters of the first.
// Both are read at the same coordinates.
const std::string blendFragment = R"(
in vec2 at;
uniform sampler2D picture;
uniform sampler2D _TargetTex;
uniform float _Blend;
out vec4 result;
void main() { result = mix(texture(picture, at), texture(_TargetTex, at), _Blend); }
)";

}  // namespace

// As with the other programs here, the static reference is set at the first call, and later calls
// return the same program.
Gpu::Program& SoftenProgram() {
    static Gpu::Program& program = KeepProgram("Soften", coverVertex, softenFragment);
    return program;
}

// Multisampled textures can be read only from GLSL ES 3.10 on, hence the explicit version.
Gpu::Program& ResolveProgram() {
    static Gpu::Program& program = *new Gpu::Program("Resolve", coverVertex, resolveFragment, "310 es");
    return program;
}

Gpu::Program& CopyProgram() {
    static Gpu::Program& program = KeepProgram("Copy", coverVertex, copyFragment);
    return program;
}

Gpu::Program& PaintProgram() {
    static Gpu::Program& program = KeepProgram("Paint", paintVertex, paintFragment);
    return program;
}

Gpu::Program& ForestFilter() {
    static Gpu::Program& program = KeepProgram("Filter/Forest", paintVertex, forestFragment);
    return program;
}

Gpu::Program& StoneFilter() {
    static Gpu::Program& program = KeepProgram("Filter/Stone", paintVertex, stoneFragment);
    return program;
}

// Reads two pictures, so the caller has to bind them to different texture units and set _Blend.
Gpu::Program& BlendFilter() {
    static Gpu::Program& program = KeepProgram("Filter/Blend", paintVertex, blendFragment);
    return program;
}

}  // namespace Vorlane
