// Draws the canvases that CanvasBuilder put together.

#include <array>
#include <cmath>

#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/GlyphShader.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

// Places vertices given in pixels from the lower left corner: (0, 0) goes to (-1, -1) and `screen`
// to (1, 1). The paint byte arrives as 0 to 1, so it is scaled back by 255 and compared halfway
// between whole numbers: 1 or less is plain, 2 or 3 a picture, 4 and above a letter. The outline
// attribute goes out twice, because a letter needs it flat as a colour and a picture needs it
// interpolated as a distance to its rims.
const char* const VertexShader = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 outline;
layout(location = 4) in vec3 style;                    // paint, outline width, dilate
uniform vec2 screen;
out vec2 at;
out vec4 face;
flat out vec4 edge;
out vec4 rim;
flat out vec2 letter;
void main() {
    gl_Position = vec4(position / screen * 2.0 - 1.0, 0.0, 1.0);
    float paint = style.x * 255.0;
    at = paint < 1.5 ? vec2(-9.0) : uv;                // outside of the texture: see IsPlain()
    face = color;
    edge = outline;
    rim = outline;                                     // of a picture: 0 on its left, lower, right, upper edge
    letter = paint < 3.5 ? vec2(-1.0) : style.yz;      // outline width, dilate; below 0: not a letter, see IsLetter()
}
)";

// Plain vertices carry (-9, -9) in `at`, which sums to -18 and so passes the test against -16;
// `letter` is (-1, -1) for all that isn't a letter.
const char* const Inputs = R"(
in vec2 at;
in vec4 face;
flat in vec4 edge;
flat in vec2 letter;
uniform sampler2D picture, letters;
out vec4 result;
bool IsPlain() { return at.x + at.y < -16.0; }
bool IsLetter() { return letter.x >= 0.0; }
)";

// Reads a mask's texture where its nine-slice image would show it.
const char* const ShapeLookUp = R"(
uniform sampler2D shapePicture0, shapePicture1;
uniform mat4 toShape0, toShape1;
uniform vec4 shapeSize0, shapeSize1;                   // width, height, 1 with a picture, 0 for no mask
uniform vec4 shapeBorder0, shapeBorder1, shapeUvBorder0, shapeUvBorder1, shapeUv0, shapeUv1;

float Slice(float place, float size, float low, float high, float uvLow, float uvHigh) {
    if (place < low) return place / low * uvLow;
    if (place > size - high) return 1.0 - (size - place) / high * uvHigh;
    return uvLow + (place - low) / max(size - low - high, 1e-4) * (1.0 - uvLow - uvHigh);
}

float Shape(sampler2D shape, mat4 toShape, vec4 size, vec4 border, vec4 uvBorder, vec4 uv) {
    vec2 place = (toShape * vec4(gl_FragCoord.xy, 0.0, 1.0)).xy;
    vec2 perPixel = max(vec2(length(toShape[0].xy), length(toShape[1].xy)), vec2(1e-6));
    vec2 inside = clamp(min(place, size.xy - place) / perPixel + 0.5, 0.0, 1.0);
    vec2 share = vec2(Slice(place.x, size.x, border.x, border.z, uvBorder.x, uvBorder.z),
                      Slice(place.y, size.y, border.y, border.w, uvBorder.y, uvBorder.w));
    float ink = size.z > 0.5 ? texture(shape, uv.xy + clamp(share, 0.0, 1.0) * uv.zw).a : 1.0;
    return size.w > 0.5 ? ink * inside.x * inside.y : 1.0;
}

float Shape0() { return Shape(shapePicture0, toShape0, shapeSize0, shapeBorder0, shapeUvBorder0, shapeUv0); }
float Shape1() { return Shape(shapePicture1, toShape1, shapeSize1, shapeBorder1, shapeUvBorder1, shapeUv1); }
)";

// Fades a picture's edges over one pixel. Dividing each rim value by its change per pixel turns it
// into a distance in pixels: a value of 0.005 that grows by 0.01 per pixel gives 0.5, so half the
// alpha. The nearest of the four edges decides. This needs the interpolated `rim`, as a flat input
// has no slope.
const char* const RimFade = R"(
in vec4 rim;
float Rim() {
    vec4 right = dFdx(rim), up = dFdy(rim);
    vec4 pixels = rim / max(sqrt(right * right + up * up), vec4(1e-5));
    return clamp(min(min(pixels.x, pixels.y), min(pixels.z, pixels.w)), 0.0, 1.0);
}
)";

/// The shader features that a batch needs. Letters are expensive and most of a screen is plain, so there are several
/// shaders. But each takes time to compile, so the rare masked and tilted batches share a few, and all masked ones test
/// two masks.
struct ShaderFeatures {
    bool letters, pictures, rims, masks;

    // Rims or masks switch on letters and pictures too, whatever the batch paints. That leaves 7
    // of the 16 possible numbers: 0 to 3 for ordinary batches, 7 with rims, 11 with masks and 15
    // with both.
    explicit ShaderFeatures(const CanvasBatch& batch)
        : letters(batch.paints & LetterPaint || batch.rims || batch.shapeCount),
          pictures(batch.paints & PicturePaint || batch.rims || batch.shapeCount),
          rims(batch.rims),
          masks(batch.shapeCount) {}
    // One bit for each feature, used as the index into Programs::made; a masked batch gives 8 + 2
    // + 1 = 11. A new feature needs another bit here and an array twice as long there.
    size_t Number() const { return size_t(masks * 8 + rims * 4 + letters * 2 + pictures); }
};

// Puts the source together from the pieces above. The helper functions must come before main(),
// and in main() the order counts: the face colour is multiplied by the picture, a letter then
// replaces the result, and rims and masks only lower the final alpha.
std::string FragmentShader(const ShaderFeatures& features) {
    std::string text = Inputs;
    if (features.letters) text += GlyphShader();
    if (features.masks) text += ShapeLookUp;
    if (features.rims) text += RimFade;
    // All shaders read all inputs, even those that don't need them (`edge` adds 0 there): with the same inputs
    // everywhere, drivers prepare only one variant.
    text += "void main() {\n    result = face";
    // For anything but a letter the sum is -1 + -1 = -2, which max() raises to 0, so the outline
    // colour is read without showing.
    text += features.letters ? ";\n" : " + edge * max(letter.x + letter.y, 0.0);\n";
    text += "    if (!IsPlain()) result *= ";
    // Without pictures, the pixels that aren't plain belong to letters, and the line added next
    // replaces their result; so the factor 0.0 only keeps `at` in use.
    text += features.pictures ? "texture(picture, at);\n" : "0.0;\n";
    if (features.letters) text += "    if (IsLetter()) result = Glyph(letters, at, face, edge, letter.x, letter.y);\n";
    // Rim() takes derivatives, which GLSL leaves undefined inside a branch that differs between
    // pixels, so it is called before the IsLetter() test and not within it.
    if (features.rims) text += "    float inside = Rim();\n";
    // A letter's outline attribute holds a colour and not distances to edges, so the fade must
    // leave letters out.
    if (features.rims)
        text += features.letters ? "    if (!IsLetter()) result.a *= inside;\n" : "    result.a *= inside;\n";
    // Multiplying the two masks shows only what lies inside both. With a single mask, Shape1()
    // returns 1.
    if (features.masks) text += "    result.a *= Shape0() * Shape1();\n";
    return text + "}\n";
}

// Keeps one program for each feature number. A program is compiled when a batch first asks for it
// and then stays, so the first such draw is the slow one, which UiWorld::PrepareDrawing() brings
// forward.
struct Programs {
    std::array<std::unique_ptr<Gpu::Program>, 16> made;

    Gpu::Program& For(const CanvasBatch& batch) {
        const ShaderFeatures features(batch);
        auto& program = made[features.Number()];
        if (!program)
            program = std::make_unique<Gpu::Program>("Interface " + std::to_string(features.Number()), VertexShader,
                                                     FragmentShader(features));
        return *program;
    }
};

void Bind(int unit, GLuint texture) {
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(GL_TEXTURE_2D, texture);
}

/// The first Gpu() call may upload the texture and change the bindings, so call this for all textures before binding
/// any. Without a texture, a common one is used: drivers prepare a shader again for each new combination of texture
/// kinds, and an empty or leftover binding would be one more.
GLuint UploadedTexture(const Texture* texture) {
    return (texture ? texture : Ui::Disc()->texture.get())->Gpu();
}

// Hands one mask to the shader. Masks use texture units 2 and 3, since 0 and 1 belong to the
// picture and the letters. The unit given to the sampler must be the one bound at the end.
void SetShape(Gpu::Program& program, const CanvasBatch::Shape& shape, bool second) {
    auto name = [second](const char* first, const char* other) { return second ? other : first; };
    program.Set(name("toShape0", "toShape1"), shape.toShape);
    // The third number tells Shape() whether to read the texture; with 0 the mask is a plain
    // rectangle. The fourth marks the mask as present.
    program.Set(name("shapeSize0", "shapeSize1"), Vec4(shape.size, shape.texture ? 1 : 0, 1));
    program.Set(name("shapeBorder0", "shapeBorder1"), shape.border);
    program.Set(name("shapeUvBorder0", "shapeUvBorder1"), shape.uvBorder);
    program.Set(name("shapeUv0", "shapeUv1"), Vec4(shape.uv.x, shape.uv.y, shape.uv.width, shape.uv.height));
    program.Set(name("shapePicture0", "shapePicture1"), second ? 3 : 2);
    Bind(second ? 3 : 2, UploadedTexture(shape.texture));
}

// Uniforms keep their values between draws, so a second mask of an earlier batch would still cut
// this one. A size of 0 in the fourth place makes Shape() return 1 instead.
void SetNoSecondShape(Gpu::Program& program) {
    program.Set("shapeSize1", Vec4(0));
    program.Set("shapePicture1", 3);
    Bind(3, UploadedTexture(nullptr));
}

// Rounds both edges and takes the width from them, so that areas which touch share the same pixel
// edge. With x = 10.4 and a width of 5.3 the edges are 10 and 16, so 6 pixels; a neighbour that
// starts at 15.7 begins at 16. An inverted area becomes empty, because glScissor rejects negative
// sizes.
void SetClip(Area clip) {
    const int x = int(std::lround(clip.x)), y = int(std::lround(clip.y));
    glScissor(x, y, std::max(0, int(std::lround(clip.XMax())) - x), std::max(0, int(std::lround(clip.YMax())) - y));
}

// Draws pictures with the blending and scissor state that PaintAll() has set. It only refers to
// the programs, which must outlive it.
class CanvasPainter {
public:
    CanvasPainter(Programs& programs, Vec2 screen) : programs(programs), screen(screen) {}

    // Sends the vertices to the GPU only when `uploaded` is false or the geometry doesn't exist
    // there. Code that changes the vertices of a picture already drawn must therefore clear
    // `uploaded`, or the old ones stay on screen.
    void Draw(CanvasPicture& picture) {
        if (!picture.uploaded || !picture.geometry.Exists())
            picture.geometry.Upload(picture.vertices.data(), picture.vertices.size(), picture.triangles.data(),
                                    picture.triangles.size(), true);
        picture.uploaded = true;
        for (const CanvasBatch& batch : picture.batches) Draw(picture, batch);
    }

private:
    void Draw(CanvasPicture& picture, const CanvasBatch& batch) {
        Gpu::Program& program = programs.For(batch);
        // Uniforms go to the program in use, so this comes before every Set(). If the program
        // can't be used, only this batch is left out.
        if (!program.Use()) return;
        const GLuint letters = GlyphAtlas::Gpu(), image = UploadedTexture(batch.texture);
        // The results are dropped on purpose: SetShape() asks for them again, and by then an
        // upload would disturb the textures already bound to units 0 and 1.
        for (int i = 0; i < batch.shapeCount; ++i) UploadedTexture(batch.shapes[size_t(i)].texture);
        program.Set("screen", screen);
        program.Set("picture", 0);
        program.Set("letters", 1);
        Bind(1, letters);
        Bind(0, image);
        if (batch.shapeCount) {
            SetShape(program, batch.shapes[0], false);
            if (batch.shapeCount > 1)
                SetShape(program, batch.shapes[1], true);
            else
                SetNoSecondShape(program);
        }
        SetClip(batch.clip);
        picture.geometry.Draw(batch.first, batch.count);
    }

    Programs& programs;
    Vec2 screen;
};

// Draws the pictures in the order given, later ones over earlier ones, as there is no depth test.
// The programs are static, so those made by PrepareDrawing() serve Paint() as well.
void PaintAll(std::span<CanvasPicture* const> pictures) {
    static Programs programs;
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    Gpu::BlendByAlpha();
    glEnable(GL_SCISSOR_TEST);
    CanvasPainter painter(programs, Screen::Size());
    for (CanvasPicture* picture : pictures) painter.Draw(*picture);
    glDisable(GL_SCISSOR_TEST);
    glActiveTexture(GL_TEXTURE0);
}

/// The other common kind of texture: its sides aren't powers of two.
const Texture& OddPicture() {
    // Held through a pointer that is never deleted, so the texture's destructor doesn't run when
    // the program exits.
    static const auto& odd =
        *new std::shared_ptr<Texture>(Texture::FromImage("Impair", Image32(3, 3), {.mipmaps = true}));
    return *odd;
}

}  // namespace

// Draws one invisible triangle per call, so that shaders are compiled and used before a real
// canvas needs them. Callers count `step` up from 0; false means that the steps are over or that
// the GPU isn't ready yet.
bool UiWorld::PrepareDrawing(int step) {
    struct Kind {
        int paints;
        bool masked = false, tilted = false, odd = false;
    };
    constexpr int Mixed = PicturePaint | LetterPaint;
    // These ten steps reach six shaders, because the odd kinds repeat a shader with the other kind
    // of texture. No kind is both masked and tilted, so shader 15 is compiled when such a batch is
    // first drawn.
    constexpr Kind kinds[] = {{PlainPaint},
                              {PicturePaint},
                              {Mixed},
                              {.paints = Mixed, .masked = true},
                              {.paints = PicturePaint, .odd = true},
                              {.paints = Mixed, .odd = true},
                              {.paints = Mixed, .masked = true, .odd = true},
                              {LetterPaint},
                              {.paints = Mixed, .tilted = true},
                              {.paints = Mixed, .tilted = true, .odd = true}};
    if (!Gpu::Ready() || step >= int(std::size(kinds))) return false;
    const Kind& kind = kinds[step];
    CanvasPicture nothing;  // a triangle that the empty clip hides
    nothing.vertices.resize(3);
    nothing.triangles = {0, 1, 2};
    CanvasBatch& batch = nothing.batches.emplace_back();
    batch.texture = kind.odd ? &OddPicture() : nullptr;
    batch.paints = kind.paints;
    // True counts as one mask, so this also runs SetNoSecondShape().
    batch.shapeCount = kind.masked;
    batch.rims = kind.tilted;
    batch.count = nothing.triangles.size();
    PaintAll(std::array{&nothing});
    return true;
}

// The first number of each entry is the location in VertexShader. The last entry reads three bytes
// from `paint` on, so the outline width and dilate must follow it directly in UiVertex.
CanvasPicture::CanvasPicture()
    : geometry({{0, 2, GL_FLOAT, offsetof(UiVertex, position)},
                {1, 2, GL_FLOAT, offsetof(UiVertex, uv)},
                {2, 4, GL_UNSIGNED_BYTE, offsetof(UiVertex, color)},
                {3, 4, GL_UNSIGNED_BYTE, offsetof(UiVertex, outline)},
                {4, 3, GL_UNSIGNED_BYTE, offsetof(UiVertex, paint)}},
               sizeof(UiVertex)) {}

void UiWorld::State::Paint() {
    PaintAll(drawingOrder);
}

}  // namespace Vorlane
