/*
 * Assembles the GLSL sources for drawing objects and offers the finished programs by name. Shared
 * blocks such as objectInputs, grading and finish are joined in front of a main function, which
 * keeps attribute locations and uniform names equal across programs. FindShader searches a table
 * that Shaders() builds on its first call; ShadowProgram stands apart from it. The blocks are
 * namespace-level strings, filled in order of definition, so a block must stand above the text
 * that uses it.
 */
#include "engine/Shader.h"

#include <vector>

namespace Vorlane {
namespace {

// Light is computed with sRGB colours, not with linear ones: with this soft light the difference hardly shows, and
// phones save two conversions per pixel.

const std::string objectInputs = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec4 vertexColor;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in vec4 color;
layout(location = 8) in vec4 glow;
layout(location = 9) in vec4 textureArea;
uniform mat4 camera;
uniform vec3 exposure;

vec3 World(vec3 p) {
    vec4 q = vec4(p, 1.0);
    return vec3(dot(row0, q), dot(row1, q), dot(row2, q));
}

// Still perpendicular to its surface when the object is stretched or mirrored.
vec3 WorldNormal(vec3 n) {
    vec3 a = cross(row1.xyz, row2.xyz);
    vec3 turned = vec3(dot(a, n), dot(cross(row2.xyz, row0.xyz), n), dot(cross(row0.xyz, row1.xyz), n));
    return normalize(turned * sign(dot(row0.xyz, a)) + vec3(0.0, 1e-9, 0.0));
}
)";

// Colour grading. `exposure` is applied in the vertex shader already, with the same result.
const std::string grading = R"(
uniform vec2 grade;  // saturation, brightness
vec3 Graded(vec3 c) { return mix(vec3(dot(c, vec3(0.2126, 0.7152, 0.0722))), c, grade.x) + grade.y; }
)";

// All simple shaders pass the same two values from vertices to pixels (`at`, `tint`): some drivers compile extra code
// for each new set of values.
const std::string flatVertex = objectInputs + R"(
out vec4 at;
out vec4 tint;
void main() {
    gl_Position = camera * vec4(World(position), 1.0);
    at = vec4(uv * textureArea.xy, textureArea.zw);
    tint = vertexColor * color * vec4(exposure, 1.0);
}
)";

const std::string flatFragment = grading + R"(
in vec4 at;
in vec4 tint;
uniform sampler2D picture;
out vec4 result;
void main() {
    vec4 c = texture(picture, at.xy + at.zw) * tint;
    result = vec4(Graded(c.rgb), c.a);
}
)";

// Both functions expect unit vectors. Sunlight gives 1 for a surface facing the sun, 0.2 at a
// right angle and 0 once the dot product falls to -0.25. Shade gives the pure sky colour for a
// normal pointing up, the ground colour for one pointing down, and an even mix for walls.
const std::string sunlight = R"(
uniform vec3 toSun, sunColor, skyColor, groundColor;

// Light also reaches surfaces that face slightly away from the sun, so that shading has no hard edge.
vec3 Sunlight(vec3 n) { return sunColor * clamp(dot(n, toSun) * 0.8 + 0.2, 0.0, 1.0); }
vec3 Shade(vec3 n) { return mix(groundColor, skyColor, n.y * 0.5 + 0.5); }
)";

// Values up to 0.85 pass unchanged, and the square lets the curve bend from there without a kink.
// An input of 1.0 becomes 1.0 - 0.8 * 0.15 * 0.15 = 0.982, and 1.45 becomes 1.162. Beyond that the
// reduction stays at 0.288, since `over` is limited to 0.6.
const std::string finish = grading + R"(
// Compresses bright colours, because details would disappear where they are cut off at white.
vec3 Finish(vec3 c) {
    c = Graded(c);
    vec3 over = clamp(c - 0.85, 0.0, 0.6);
    return c - 0.8 * over * over;
}
)";

// All light is computed per vertex. A vertex without a normal keeps its own colour.
const std::string matteVertex = objectInputs + sunlight + finish + R"(
out vec4 tint;
void main() {
    gl_Position = camera * vec4(World(position), 1.0);
    vec3 up = WorldNormal(normal);
    vec3 light = normal == vec3(0.0) ? vec3(1.0) : Shade(up) + Sunlight(up);
    tint = vertexColor * color;
    tint.rgb = Finish((tint.rgb * light + glow.rgb) * exposure);
}
)";

const std::string matteFragment = R"(
in vec4 tint;
out vec4 result;
void main() { result = tint; }
)";

// Diffuse light is computed per vertex: surfaces are flat or finely divided, and a phone has far more pixels than
// vertices to draw. Only shadows and gloss are computed per pixel.
std::string LitVertex(bool facesBothWays) {
    // inShade and inSun travel separately because a shadow takes away sunlight but leaves the
    // light from sky and ground. The shadow lookup starts 0.03 off the surface along its normal,
    // or the surface could cast specks of shadow on itself. Smoothness in glow.w sets the strength
    // and the exponent of the reflection: 0 gives no gloss, 0.5 an exponent of 51, and 1 a narrow
    // highlight with 96.
    return objectInputs + sunlight + R"(
uniform mat4 shadowPlace;
uniform vec3 eye;
out vec2 atTexture;
out vec3 atShadow;
out vec3 up;
out vec3 toEye;
out vec3 halfway;
out vec4 inShade;
out vec3 inSun;
flat out vec3 glowing;
flat out vec4 shine;
)" + (facesBothWays ? "out vec3 inShadeBehind;\nout vec3 inSunBehind;\n" : "") +
           R"(
void main() {
    vec3 at = World(position);
    gl_Position = camera * vec4(at, 1.0);
    up = WorldNormal(normal);
    toEye = normalize(eye - at);
    halfway = normalize(toEye + toSun);
    atShadow = (shadowPlace * vec4(at + up * 0.03, 1.0)).xyz;
    atTexture = uv * textureArea.xy + textureArea.zw;
    vec4 tint = vertexColor * color * vec4(exposure, 1.0);
    inShade = tint * vec4(Shade(up), 1.0);
    inSun = tint.rgb * Sunlight(up);
    glowing = glow.rgb * exposure;
    shine = vec4(sunColor * glow.w * exposure, 6.0 + 90.0 * glow.w);
)" +
           (facesBothWays ? "    inShadeBehind = tint.rgb * Shade(-up);\n    inSunBehind = tint.rgb * Sunlight(-up);\n"
                          : "") +
           "}\n";
}

// Needs the same facesBothWays as its LitVertex: an input that the vertex shader doesn't declare
// would stop the program from linking.
std::string LitFragment(bool facesBothWays) {
    // SunReaches treats places outside the shadow map, or within 0.002 of its border, as sunlit.
    // With a shadowShare of 0.6 and a map reading of 0.25, 1 - 0.6 * 0.75 = 0.55 of the sunlight
    // arrives. That share also dims the reflection, but not the bright edge. For back faces `side`
    // turns the normal around, since `up` belongs to the front.
    return finish + R"(
in vec2 atTexture;
in vec3 atShadow;
in vec3 up;
in vec3 toEye;
in vec3 halfway;
in vec4 inShade;
in vec3 inSun;
flat in vec3 glowing;
flat in vec4 shine;
uniform sampler2D picture;
uniform highp sampler2DShadow shadowMap;
uniform float shadowShare;
out vec4 result;

// How much sunlight arrives. Reads the map only once: the hardware averages four texels.
float SunReaches(vec3 at) {
    if (shadowShare == 0.0 || any(greaterThan(abs(at - 0.5), vec3(0.498)))) return 1.0;
    return 1.0 - shadowShare * (1.0 - texture(shadowMap, at));
}

// The sun's reflection, and a faint bright edge where the surface turns away from the camera.
vec3 Gloss(vec3 n, float sun) {
    float reflection = pow(max(dot(n, halfway), 0.0), shine.w);
    float edge = 1.0 - max(dot(n, toEye), 0.0);
    return shine.rgb * (reflection * 0.5 * sun + edge * edge * edge * 0.12);
}
)" + (facesBothWays ? "in vec3 inShadeBehind;\nin vec3 inSunBehind;\n" : "") +
           R"(
void main() {
    vec4 base = texture(picture, atTexture);
    float sun = SunReaches(atShadow);
)" +
           (facesBothWays ? R"(
    vec3 light = gl_FrontFacing ? inShade.rgb + inSun * sun : inShadeBehind + inSunBehind * sun;
    float side = gl_FrontFacing ? 1.0 : -1.0;
)"
                          : R"(
    vec3 light = inShade.rgb + inSun * sun;
    const float side = 1.0;
)") + R"(
    vec3 c = base.rgb * light + glowing + Gloss(normalize(up) * side, sun);
    result = vec4(Finish(c), base.a * inShade.a);
}
)";
}

// Floors fill most of the picture, so their shader does little per pixel: they are flat, never glossy, and read shadows
// that were softened beforehand.
const std::string groundVertex = objectInputs + R"(
uniform mat4 shadowPlace;
uniform vec3 levelLight;
out vec4 at;  // place in the texture (xy) and in the soft shadows (zw)
out vec4 tint;
void main() {
    vec3 place = World(position);
    gl_Position = camera * vec4(place, 1.0);
    at = vec4(uv * textureArea.xy + textureArea.zw, (shadowPlace * vec4(place, 1.0)).xy);
    tint = vec4(vertexColor.rgb * color.rgb * levelLight * exposure, color.a);
}
)";

// `shaded` has a value per colour channel, so a shadow can change the hue too. At 0.4 and a shadow
// of 0.5, 1 - 0.4 * 0.5 = 0.8 of the light remains. Alpha comes from the object's colour alone.
const std::string groundFragment = grading + R"(
in vec4 at;
in vec4 tint;
uniform sampler2D picture;
uniform sampler2D softShadows;
uniform vec3 shaded;  // share of the light that a full shadow takes away
out vec4 result;
void main() {
    vec3 c = texture(picture, at.xy).rgb * tint.rgb * (1.0 - shaded * texture(softShadows, at.zw).r);
    result = vec4(Graded(c), tint.a);
}
)";

// `depth` runs from the goal's mouth (0) to the back of the net (1). After a goal, the net bulges and ripples, most at
// its back and halfway between the posts.
const std::string netVertex = objectInputs + grading + R"(
out vec4 at;  // place on the grid of threads (xy), and how far it swings (zw)
out vec4 tint;

vec2 OnThreads(vec3 place, vec3 side) {
    vec2 p = side.x > max(side.y, side.z) ? place.zy : side.y > side.z ? place.xz : place.xy;
    return vec2(p.x + p.y, p.x - p.y) / 0.3;
}

void main() {
    vec4 bounds = glow, width = textureArea;
    vec3 place = World(position);
    vec3 side = abs(WorldNormal(normal));
    float depth = clamp((place.x - bounds.x) * width.z / max(bounds.y, 0.01), 0.0, 1.0);
    float height = clamp((place.y - bounds.z) / max(bounds.w, 0.01), 0.0, 1.0);
    float across = clamp((place.z - width.x) / max(width.y, 0.01), -1.0, 1.0);
    float swell = width.w * depth * (1.0 - 0.6 * across * across);
    vec3 swing = vec3(0.0, width.w * 0.5 * sin(5.0 * across + 4.0 * depth), 0.0);
    at = vec4(OnThreads(place, side), OnThreads(swing, side));
    place.x += width.z * swell * (0.4 + 0.6 * sin(3.14159 * height));
    place.y += swell * 0.35 * height;
    place.z += swell * 0.5 * across;
    gl_Position = camera * vec4(place, 1.0);
    tint = vertexColor * color;
    tint.rgb = Graded(tint.rgb * exposure);
}
)";

// Threads run where a coordinate of p is a whole number, and 0.5 - off is the distance to the
// nearest one. With a blur of 0.1, a line is full up to a distance of 0.05, half at 0.1 and gone
// at 0.15. Above a blur of 0.15 the lines fade, and 0.3 halves them, so that distant nets turn
// into an even haze rather than flicker. The 1e-5 avoids a division by zero.
const std::string netFragment = R"(
in vec4 at;
in vec4 tint;
out vec4 result;
void main() {
    vec2 p = at.xy + at.zw;
    vec2 blur = fwidth(p) + 1e-5;
    vec2 off = abs(fract(p) - 0.5);
    vec2 lines = clamp((0.05 + blur - (0.5 - off)) / blur, 0.0, 1.0) * min(vec2(1.0), 0.15 / blur);
    float cover = max(lines.x, lines.y) * 0.8 + 0.04;
    result = vec4(tint.rgb, tint.a * cover);
}
)";

const std::string shadowVertex = objectInputs + "void main() { gl_Position = camera * vec4(World(position), 1.0); }\n";
// No colour output: the hardware writes the depth without any code here.
const std::string shadowFragment = "void main() {}\n";

const std::vector<Shader>& Shaders() {
    using Kind = Shader::Kind;
    // Shared by "Unlit" and "Sprites/Default", which differ just in their initial blending and
    // sidedness.
    static Gpu::Program& flat = KeepProgram("Unlit", flatVertex, flatFragment);
    // Left undeleted like the programs, so pointers handed out by FindShader stay valid during
    // exit.
    static const std::vector<Shader>& all = *new std::vector<Shader>{
        {"Lit", Kind::Surface, false, false, KeepProgram("Lit", LitVertex(false), LitFragment(false))},
        {"Volume", Kind::Surface, false, true, KeepProgram("Volume", LitVertex(true), LitFragment(true))},
        {"Ground", Kind::Surface, false, false, KeepProgram("Ground", groundVertex, groundFragment)},
        {"Matte", Kind::Surface, false, false, KeepProgram("Matte", matteVertex, matteFragment)},
        {"Unlit", Kind::Surface, false, false, flat},
        {"Sprites/Default", Kind::Surface, true, true, flat},
        {"Net", Kind::Surface, true, true, KeepProgram("Net", netVertex, netFragment)},
        {"Filter/Forest", Kind::Filter, false, true, ForestFilter()},
        {"Filter/Stone", Kind::Filter, false, true, StoneFilter()},
        {"Filter/Blend", Kind::Filter, false, true, BlendFilter()},
    };
    return all;
}

}  // namespace

const Shader* FindShader(std::string_view name) {
    // The entry found carries the current name: asking for "Standard" yields a Shader named "Lit".
    if (name == "Standard") name = "Lit";
    if (name == "UI/Default") name = "Sprites/Default";
    for (const Shader& shader : Shaders())
        if (shader.name == name) return &shader;
    return nullptr;
}

Gpu::Program& ShadowProgram() {
    static Gpu::Program& program = KeepProgram("Shadow", shadowVertex, shadowFragment);
    return program;
}

}  // namespace Vorlane
