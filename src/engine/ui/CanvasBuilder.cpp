// Combines the graphics of a canvas into as few batches (draw calls) as textures and clipping allow. A graphic joins an
// earlier batch if nothing that it covers is drawn after that batch. So a page of cards takes one batch for each
// texture, not one for each layer of each card.

#include <algorithm>

#include "engine/ui/UiState.h"

namespace Vorlane {

static constexpr Color32 NoRim{255, 255, 255, 255};

class CanvasBuilder {
public:
    CanvasBuilder(UiWorld::State& ui, CanvasPicture& picture, Area screen)
        : ui(ui),
          picture(picture),
          screen(screen),
          across(int(screen.width / Cell) + 1),
          down(int(screen.height / Cell) + 1) {}

    void Build() {
        picture.vertices.clear();
        picture.triangles.clear();
        picture.batches.clear();
        ui.pieces.clear();
        ui.lastBatches.assign(size_t(across) * size_t(down), 0);
        for (UiClip& clip : ui.clips) clip.solid = SolidPart(clip);
        for (int index : picture.items) Add(ui.items[size_t(index)]);
        for (CanvasBatch& batch : picture.batches) Finish(batch);
    }

private:
    void Add(const UiItem& item) {
        Graphic& graphic = *item.graphic;
        const Rect::Cached& cached = item.rect->cached;
        if (cached.alpha <= 0) return;  // filled once it shows again
        const Color tint = graphic.tint * Color(1, 1, 1, cached.alpha);
        if (graphic.layered) {
            const bool faded = tint.a < 1 || !ShownWhole(item);
            graphic.stale |= std::exchange(graphic.faded, faded) != faded;
        }
        if (std::exchange(graphic.stale, false)) {
            graphic.mesh.Clear();
            graphic.Fill(graphic.mesh);
        }
        graphic.tinted = false;
        if (item.hidden || graphic.mesh.triangles.empty() || tint.a <= 0) return;

        for (int i = item.firstCopy; i < item.firstCopy + item.copies; ++i) {
            const GraphicCopy& copy = ui.copies[size_t(i)];
            const Vec2 by = copy.lastOffset;
            const Color ink = copy.lastColor * Color(1, 1, 1, tint.a);
            if (!copy.fourTimes) {
                Append(item, by, ink, true);
                continue;
            }
            for (Vec2 corner : {by, Vec2(by.x, -by.y), Vec2(-by.x, by.y), -by}) Append(item, corner, ink, true);
        }
        Append(item, Vec2(0), tint, false);
    }

    /// What one graphic, or one copy of it, adds to the picture.
    struct Piece {
        const Texture* texture;
        size_t first;  // its vertices
        Vec2 low{1e9f}, high{-1e9f};
        bool visible = false, rims = false;
        int paints = 0;

        bool Meets(Area area) const {
            return low.x < area.XMax() && low.y < area.YMax() && high.x > area.x && high.y > area.y;
        }
        bool Inside(Area area) const {
            return low.x >= area.x && low.y >= area.y && high.x <= area.XMax() && high.y <= area.YMax();
        }
    };

    /// `flat`: draw in the colour `ink`, and keep only the alpha of the graphic's own colours.
    void Append(const UiItem& item, Vec2 offset, const Color& ink, bool flat) {
        const Piece piece = CopyVertices(item, offset, ink, flat);
        const Area clip = item.clip >= 0 ? Overlap(ui.clips[size_t(item.clip)].bounds, screen) : screen;
        if (!piece.visible || !piece.Meets(clip)) return picture.vertices.resize(piece.first);

        // A graphic that lies entirely inside its mask needs no clipping, so it may share a batch with unmasked ones.
        const bool unclipped = item.clip < 0 || piece.Inside(ui.clips[size_t(item.clip)].solid);
        const int batch = unclipped ? BatchFor(piece, -1, screen) : BatchFor(piece, item.clip, clip);
        Chain(picture.batches[size_t(batch)], {&item.graphic->mesh, uint32_t(piece.first), -1});
    }

    void Chain(CanvasBatch& batch, const CanvasPiece& piece) {
        const int index = int(ui.pieces.size());
        ui.pieces.push_back(piece);
        int& link = batch.firstPiece < 0 ? batch.firstPiece : ui.pieces[size_t(batch.lastPiece)].next;
        link = batch.lastPiece = index;
    }

    void Finish(CanvasBatch& batch) {
        batch.first = picture.triangles.size();
        for (int i = batch.firstPiece; i >= 0; i = ui.pieces[size_t(i)].next) {
            const CanvasPiece& piece = ui.pieces[size_t(i)];
            for (uint16_t corner : piece.mesh->triangles)
                if (picture.vertices[piece.firstVertex + corner].paint != NoPaint)
                    picture.triangles.push_back(piece.firstVertex + corner);
        }
        batch.count = picture.triangles.size() - batch.first;
    }

    Piece CopyVertices(const UiItem& item, Vec2 offset, const Color& ink, bool flat) {
        const UiMesh& mesh = item.graphic->mesh;
        const Mat4& toPixels = item.rect->cached.toPixels;
        const Vec2 right(toPixels[0]), up(toPixels[1]), origin = Vec2(toPixels[3]) + right * offset.x + up * offset.y;
        Piece piece{item.graphic->PictureTexture(), picture.vertices.size()};
        // Outlined labels hold each letter twice: with its outline, and without it on top. In one colour the second
        // can't be seen, so it is left out.
        const bool outlined = flat && !mesh.vertices.empty() && mesh.vertices[0].outlineWidth > 0;
        for (const UiVertex& from : mesh.vertices) {
            UiVertex& vertex = picture.vertices.emplace_back(from);
            vertex.position = origin + right * from.position.x + up * from.position.y;
            vertex.color = flat ? Color32(ink.WithAlpha(ink.a * float(from.color.a) / 255)) : Multiply(from.color, ink);
            if (from.paint != LetterPaint)
                vertex.outline = NoRim;
            else if (flat)
                vertex.outline = {vertex.color.r, vertex.color.g, vertex.color.b, from.outline.a};
            if (from.paint == PicturePaint && !piece.texture) vertex.paint = PlainPaint;
            if (outlined && from.paint == LetterPaint && !from.outlineWidth) vertex.paint = NoPaint;
            piece.low = glm::min(piece.low, vertex.position);
            piece.high = glm::max(piece.high, vertex.position);
            piece.visible |= vertex.color.a > 0;
            piece.paints |= vertex.paint;
        }
        piece.rims = Tilted(right, up) && HasStraightRim(*item.graphic);
        if (piece.rims) MarkRim(mesh, piece.first);
        return piece;
    }

    static bool Tilted(Vec2 right, Vec2 up) {
        constexpr float least = 0.002f;
        return std::min(std::abs(right.x), std::abs(right.y)) > least * Length(right) ||
               std::min(std::abs(up.x), std::abs(up.y)) > least * Length(up);
    }
    static bool HasStraightRim(const Graphic& graphic) {
        return typeid(graphic) == typeid(Image) || typeid(graphic) == typeid(RawImage);
    }

    /// Marks the vertices on the left, lower, right and upper edge. The shader fades the last pixel before the edge, so
    /// that tilted pictures have smooth edges.
    void MarkRim(const UiMesh& mesh, size_t first) {
        Vec2 low(1e9f), high(-1e9f);
        for (const UiVertex& vertex : mesh.vertices) {
            low = glm::min(low, vertex.position);
            high = glm::max(high, vertex.position);
        }
        auto on = [](float at, float rim) { return uint8_t(at == rim ? 0 : 255); };
        for (size_t i = 0; i < mesh.vertices.size(); ++i) {
            const Vec2 at = mesh.vertices[i].position;
            picture.vertices[first + i].outline = {on(at.x, low.x), on(at.y, low.y), on(at.x, high.x),
                                                   on(at.y, high.y)};
        }
    }

    static Color32 Multiply(Color32 color, const Color& ink) {
        if (ink == Color::White) return color;
        auto scaled = [](uint8_t byte, float by) { return uint8_t(std::clamp(float(byte) * by + 0.5f, 0.0f, 255.0f)); };
        return {scaled(color.r, ink.r), scaled(color.g, ink.g), scaled(color.b, ink.b), scaled(color.a, ink.a)};
    }

    bool ShownWhole(const UiItem& item) const {
        if (item.clip < 0) return true;
        const Area box = BoxAround(item.rect->cached.toPixels, item.rect->Local()),
                   solid = ui.clips[size_t(item.clip)].solid;
        return box.x >= solid.x && box.y >= solid.y && box.XMax() <= solid.XMax() && box.YMax() <= solid.YMax();
    }

    /// Needs `solid` of the outer mask, which comes earlier in `clips`.
    Area SolidPart(const UiClip& clip) const {
        const Area outer = clip.outer >= 0 ? Overlap(ui.clips[size_t(clip.outer)].solid, clip.bounds) : clip.bounds;
        if (!clip.shape) return outer;
        const Mat4& toPixels = clip.rect->cached.toPixels;
        const Sprite* sprite = clip.shape->GetSprite().get();
        const bool plain = !sprite || (sprite->solid && clip.shape->Mode() == ImageMode::Sliced);
        if (!plain || Tilted(Vec2(toPixels[0]), Vec2(toPixels[1]))) return {};
        Area area = clip.rect->Local();
        if (sprite) {
            const Vec4 border = SlicesOf(*sprite, clip.shape->BorderMultiplier(), area.Size()).drawn;
            area = {area.x + border.x, area.y + border.y, area.width - border.x - border.z,
                    area.height - border.y - border.w};
        }
        return Overlap(outer, BoxAround(toPixels, area));
    }

    /// The cheapest batch for the piece, or a new one. It is never drawn before something that the piece covers.
    int BatchFor(const Piece& piece, int clipIndex, Area clip) {
        int covered = 0;  // the last batch below this piece, counted from 1
        ForCells(piece, clip, [&](uint16_t& last) { covered = std::max<int>(covered, last); });
        const Area visible =
            Overlap({piece.low.x, piece.low.y, piece.high.x - piece.low.x, piece.high.y - piece.low.y}, clip);
        const float area = visible.width * visible.height;
        int batch = -1;
        float least = CallCost;
        for (int i = int(picture.batches.size()) - 1; i >= std::max(0, covered - 1) && least > 0; --i) {
            const CanvasBatch& candidate = picture.batches[size_t(i)];
            if (!CanJoin(candidate, piece, clipIndex)) continue;
            const float cost = CostOfJoining(candidate, piece.paints, area);
            if (cost < least) batch = i, least = cost;
        }
        if (batch < 0) batch = NewBatch(clipIndex, clip);
        ForCells(piece, clip, [&](uint16_t& last) { last = uint16_t(batch + 1); });

        CanvasBatch& joined = picture.batches[size_t(batch)];
        if (piece.texture) joined.texture = piece.texture;
        joined.paints |= piece.paints;
        joined.rims |= piece.rims;
        joined.area += area;
        return batch;
    }

    static bool CanJoin(const CanvasBatch& batch, const Piece& piece, int clipIndex) {
        return batch.clipIndex == clipIndex && (!piece.texture || !batch.texture || piece.texture == batch.texture);
    }

    /// In units of plain pixels. Every pixel of a batch costs as much as the batch's whole set of paints.
    static float CostOfJoining(const CanvasBatch& batch, int paints, float area) {
        constexpr float perPixel[] = {0, 1, 3, 3, 8, 8, 11, 11};  // by the set of paints
        return (batch.area + area) * perPixel[batch.paints | paints] - batch.area * perPixel[batch.paints] -
               area * perPixel[paints];
    }

    int NewBatch(int clipIndex, Area clip) {
        CanvasBatch& batch = picture.batches.emplace_back();
        batch.clip = clip;
        batch.clipIndex = clipIndex;
        for (int i = clipIndex; i >= 0 && batch.shapeCount < int(batch.shapes.size()); i = ui.clips[size_t(i)].outer)
            if (ui.clips[size_t(i)].shape) batch.shapes[size_t(batch.shapeCount++)] = ShapeOf(ui.clips[size_t(i)]);
        return int(picture.batches.size()) - 1;
    }

    /// Visits the coarse screen cells under a piece. Each holds the last batch that drew there.
    template <class F>
    void ForCells(const Piece& piece, Area clip, F visit) {
        auto cell = [](float at, int count) { return std::clamp(int(at / Cell), 0, count - 1); };
        const int x0 = cell(std::max(piece.low.x, clip.x), across),
                  x1 = cell(std::min(piece.high.x, clip.XMax()), across);
        const int y0 = cell(std::max(piece.low.y, clip.y), down), y1 = cell(std::min(piece.high.y, clip.YMax()), down);
        for (int y = y0; y <= y1; ++y)
            for (int x = x0; x <= x1; ++x) visit(ui.lastBatches[size_t(y * across + x)]);
    }

    static CanvasBatch::Shape ShapeOf(const UiClip& clip) {
        const Image& image = *clip.shape;
        const Sprite* sprite = image.GetSprite().get();
        const Area area = image.Mode() == ImageMode::Sliced ? clip.rect->Local() : image.DrawnArea();
        CanvasBatch::Shape shape;
        shape.size = area.Size();
        Mat4 corner{1};
        corner[3] = Vec4(area.x, area.y, 0, 1);
        Mat4 toPixels = clip.rect->cached.toPixels * corner;
        toPixels[2] = Vec4(0, 0, 1, 0);  // projected flat onto the screen, even if it is turned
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
    static constexpr float Cell = 12;  // pixels
    // In plain pixels: on a phone, a draw call takes as long as drawing a tenth of the screen.
    static constexpr float CallCost = 150000;
    int across, down;
};

void UiWorld::State::Build(CanvasPicture& picture) {
    const Vec2 screen = Screen::Size();
    CanvasBuilder(*this, picture, {0, 0, screen.x, screen.y}).Build();
    picture.changed = false;
    picture.uploaded = false;
    ++picture.canvas->rebuilds;
}

}  // namespace Vorlane
