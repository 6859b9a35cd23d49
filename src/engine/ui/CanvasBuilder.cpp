// Puts the graphics of a canvas together into one list of triangles, cut only where texture or clipping change.

#include <algorithm>

#include "engine/ui/UiState.h"

namespace Vorlane {

enum VertexKind : uint8_t { Picture = 0, Glyph = 1, Plain = 2 };

class CanvasBuilder {
public:
    CanvasBuilder(UiWorld::State& ui, CanvasPicture& picture, Area screen) : ui(ui), picture(picture), screen(screen) {}

    void Build() {
        picture.vertices.clear();
        picture.triangles.clear();
        picture.runs.clear();
        for (int index : picture.items) Add(ui.items[size_t(index)]);
    }

private:
    void Add(const UiItem& item) {
        Graphic& graphic = *item.graphic;
        const Rect::Seen& seen = item.rect->seen;
        if (seen.alpha <= 0) return;  // filled once it shows again
        if (std::exchange(graphic.stale, false)) {
            graphic.mesh.Clear();
            graphic.Fill(graphic.mesh);
        }
        graphic.tinted = false;
        const Color tint = graphic.tint * Color(1, 1, 1, seen.alpha);
        if (item.hidden || graphic.mesh.triangles.empty() || tint.a <= 0) return;

        for (int i = item.firstCopy; i < item.firstCopy + item.copies; ++i) {
            const GraphicCopy& copy = ui.copies[size_t(i)];
            const Vec2 by = copy.seenOffset;
            const Color ink = copy.seenColor * Color(1, 1, 1, tint.a);
            if (!copy.fourTimes) {
                Append(item, by, ink, true);
                continue;
            }
            for (Vec2 corner : {by, Vec2(by.x, -by.y), Vec2(-by.x, by.y), -by}) Append(item, corner, ink, true);
        }
        Append(item, Vec2(0), tint, false);
    }

    /// `flat` replaces the graphic's own colours but for their opacity.
    void Append(const UiItem& item, Vec2 offset, Color ink, bool flat) {
        const UiMesh& mesh = item.graphic->mesh;
        const Texture* texture = item.graphic->PictureTexture();
        const Mat4& toPixels = item.rect->seen.toPixels;
        const Vec2 right(toPixels[0]), up(toPixels[1]), origin = Vec2(toPixels[3]) + right * offset.x + up * offset.y;
        const size_t first = picture.vertices.size();
        picture.vertices.resize(first + mesh.vertices.size());
        Vec2 low(1e9f), high(-1e9f);
        bool visible = false, glyphs = false;
        for (size_t i = 0; i < mesh.vertices.size(); ++i) {
            UiVertex& vertex = picture.vertices[first + i] = mesh.vertices[i];
            vertex.position = origin + right * vertex.position.x + up * vertex.position.y;
            vertex.color =
                flat ? Color32(ink.WithAlpha(ink.a * float(vertex.color.a) / 255)) : Times(vertex.color, ink);
            if (flat) vertex.outline = {vertex.color.r, vertex.color.g, vertex.color.b, vertex.outline.a};
            if (vertex.kind == Picture && !texture) vertex.kind = Plain;
            low = glm::min(low, vertex.position);
            high = glm::max(high, vertex.position);
            visible |= vertex.color.a > 0;
            glyphs |= vertex.kind == Glyph;
        }
        const Area clip = item.clip >= 0 ? Overlap(ui.clips[size_t(item.clip)].bounds, screen) : screen;
        if (!visible || low.x >= clip.XMax() || low.y >= clip.YMax() || high.x <= clip.x || high.y <= clip.y)
            return picture.vertices.resize(first);

        // What lies inside its mask needs no clipping, and is drawn together with its neighbours outside.
        const bool inside = low.x >= clip.x && low.y >= clip.y && high.x <= clip.XMax() && high.y <= clip.YMax();
        CanvasRun& run = inside && !InShape(item.clip) ? RunFor(-1, texture, screen) : RunFor(item.clip, texture, clip);
        run.glyphs |= glyphs;
        run.count += mesh.triangles.size();
        for (uint16_t corner : mesh.triangles) picture.triangles.push_back(uint32_t(first + corner));
    }

    static Color32 Times(Color32 color, const Color& ink) {
        if (ink == Color::White) return color;
        auto scaled = [](uint8_t byte, float by) { return uint8_t(std::clamp(float(byte) * by + 0.5f, 0.0f, 255.0f)); };
        return {scaled(color.r, ink.r), scaled(color.g, ink.g), scaled(color.b, ink.b), scaled(color.a, ink.a)};
    }

    bool InShape(int clip) const {
        while (clip >= 0 && !ui.clips[size_t(clip)].shape) clip = ui.clips[size_t(clip)].outer;
        return clip >= 0;
    }

    CanvasRun& RunFor(int clipIndex, const Texture* texture, Area clip) {
        const bool sameClip = !picture.runs.empty() && clipIndex == lastClip;
        if (sameClip) {
            CanvasRun& last = picture.runs.back();
            if (!texture || !last.texture || texture == last.texture) {
                if (texture) last.texture = texture;
                return last;
            }
        }
        lastClip = clipIndex;
        CanvasRun& run = picture.runs.emplace_back();
        run.texture = texture;
        run.clip = clip;
        run.first = picture.triangles.size();
        for (int i = clipIndex; i >= 0 && run.shapes.size() < 2; i = ui.clips[size_t(i)].outer)
            if (ui.clips[size_t(i)].shape) run.shapes.push_back(ShapeOf(ui.clips[size_t(i)]));
        return run;
    }

    static CanvasRun::Shape ShapeOf(const UiClip& clip) {
        const Image& image = *clip.shape;
        const Sprite* sprite = image.GetSprite().get();
        const Area area = image.Mode() == ImageMode::Sliced ? clip.rect->Local() : image.DrawnArea();
        CanvasRun::Shape shape;
        shape.size = area.Size();
        Mat4 corner{1};
        corner[3] = Vec4(area.x, area.y, 0, 1);
        Mat4 toPixels = clip.rect->seen.toPixels * corner;
        toPixels[2] = Vec4(0, 0, 1, 0);  // flat on the screen, whichever way it was turned
        toPixels[0].z = toPixels[1].z = toPixels[3].z = 0;
        shape.toShape = glm::inverse(toPixels);
        if (!sprite) return shape;
        shape.texture = sprite->texture.get();
        shape.uv = sprite->Uv();
        if (image.Mode() != ImageMode::Sliced) return shape;
        const ImageSlices slices = SlicesOf(*sprite, image.BorderMultiplier(), area.Size());
        shape.border = slices.drawn;
        shape.uvBorder = slices.inPicture / Vec4(slices.uv.Size(), slices.uv.Size());
        return shape;
    }

    UiWorld::State& ui;
    CanvasPicture& picture;
    Area screen;
    int lastClip = -1;
};

void UiWorld::State::Build(CanvasPicture& picture) {
    const Vec2 screen = Screen::Size();
    CanvasBuilder(*this, picture, {0, 0, screen.x, screen.y}).Build();
    picture.changed = false;
    picture.uploaded = false;
    ++picture.canvas->rebuilds;
}

}  // namespace Vorlane
