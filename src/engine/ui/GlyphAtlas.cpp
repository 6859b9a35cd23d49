/*
 * Packs the glyphs of all fonts into one growing one-channel image in memory and mirrors it in an
 * OpenGL texture. Acquire measures a new glyph, reserves a cleared cell for it and queues it; its
 * field is drawn later, when Gpu() takes a limited batch from the queue and then uploads the
 * changed rows. Cells count their users. One without users keeps its place and pixels, ready to be
 * acquired again, until the atlas can't grow any more and needs the room.
 */
#include "engine/ui/GlyphAtlas.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <future>
#include <ranges>
#include <unordered_map>
#include <vector>

#include "base/Log.h"
#include "engine/Gpu.h"
#include "engine/ui/DistanceField.h"
#include "engine/ui/FontFace.h"

namespace Vorlane {
namespace {

constexpr int FirstHeight = 512, WidestGlyph = 640, TallestGlyph = 320;  // texels
constexpr size_t MostNewGlyphs = 256;  // per frame: limits the delay caused by a name full of new letters

/// A row of cells of about the same height. While it is `open` it has no cells yet, and shelves of any height may be
/// cut from it.
struct Shelf {
    // A free stretch of the shelf, in texels from its left end.
    struct Gap {
        int x, width;
    };
    // Shelves are sorted by y and together cover the atlas from 0 to its height, without holes
    // between them.
    int y, height;
    bool open = true;
    std::vector<Gap> gaps{{0, GlyphAtlas::Width}};
};

struct Atlas {
    int height = FirstHeight;
    std::vector<uint8_t> pixels = std::vector<uint8_t>(size_t(GlyphAtlas::Width) * FirstHeight);
    std::vector<Shelf> shelves{{0, FirstHeight}};
    // The cells handed out and those in `undrawn` are pointers into this map. An unordered_map
    // never moves its elements, so they hold until the cell itself is erased. Glyphs without ink
    // have an entry too, with width 0.
    std::unordered_map<uint64_t, GlyphAtlas::Cell> cells;  // by face and glyph
    std::deque<GlyphAtlas::Cell*> undrawn;
    // Counts the cells that have an area but no users. Entries of width 0 aren't counted.
    int unused = 0;
    bool full = false;  // already logged

    GLuint texture = 0;
    uint32_t generation = 0;
    // Rows from dirtyFrom up to, but not including, dirtyTo differ from the texture. A dirtyTo of
    // 0 means that none do.
    int uploadedHeight = 0, dirtyFrom = 0, dirtyTo = 0;

    uint8_t* Texel(int x, int y) { return &pixels[size_t(y) * GlyphAtlas::Width + size_t(x)]; }
    // Keeps a single range: rows 0 to 40 and 200 to 232 become 0 to 232, and what lies between is
    // uploaded as well.
    void MarkDirty(int from, int to) {
        dirtyFrom = dirtyTo ? std::min(dirtyFrom, from) : from;
        dirtyTo = std::max(dirtyTo, to);
    }

    bool Place(GlyphAtlas::Cell& cell);
    bool PlaceOnShelves(GlyphAtlas::Cell& cell, int tallest);
    bool PlaceOnNewShelf(GlyphAtlas::Cell& cell, int height);
    bool Grow();
    void RemoveUnused();
    void FindGaps();
    void DrawNewGlyphs();
    std::future<void> DrawGlyphs(size_t count, bool here);
    void Upload();
};

// Never destroyed: labels in statics may release their cells after everything else.
Atlas& TheAtlas() {
    static auto* atlas = new Atlas;
    return *atlas;
}

/// Prefers shelves of about the cell's height; takes any that is high enough only when the atlas is full.
bool Atlas::Place(GlyphAtlas::Cell& cell) {
    // Multiples of 8 let glyphs of similar height share shelves. A cell 37 high takes a shelf of
    // 37 to 48, or cuts a new one of 40.
    const int rounded = (cell.height + 7) / 8 * 8;
    auto place = [&] { return PlaceOnShelves(cell, rounded + 8) || PlaceOnNewShelf(cell, rounded); };
    if (place()) return true;
    while (Grow())
        if (place()) return true;
    // Comes after growing, because it throws away finished fields that a later text might have
    // used again.
    if (unused) {
        RemoveUnused();
        if (place()) return true;
    }
    return PlaceOnShelves(cell, GlyphAtlas::Tallest);
}

bool Atlas::PlaceOnShelves(GlyphAtlas::Cell& cell, int tallest) {
    for (Shelf& shelf : shelves) {
        // An open shelf has no final height yet; only PlaceOnNewShelf may take from it.
        if (shelf.open || shelf.height < cell.height || shelf.height > tallest) continue;
        for (Shelf::Gap& gap : shelf.gaps) {
            if (gap.width < cell.width) continue;
            cell.x = gap.x, cell.y = shelf.y;
            gap.x += cell.width, gap.width -= cell.width;
            return true;
        }
    }
    return false;
}

bool Atlas::PlaceOnNewShelf(GlyphAtlas::Cell& cell, int wanted) {
    for (size_t i = 0; i < shelves.size(); ++i) {
        if (!shelves[i].open || shelves[i].height < wanted) continue;
        // The rest stays open, right behind, which keeps the order by y. Cutting 40 from an open
        // shelf of 512 at y 0 leaves one of 472 at y 40. The insertion may move all shelves, so
        // they are reached by index here.
        if (const int rest = shelves[i].height - wanted; rest > 0)
            shelves.insert(shelves.begin() + long(i) + 1, Shelf{shelves[i].y + wanted, rest});
        shelves[i].height = wanted;
        shelves[i].open = false;
        // Succeeds, since a shelf that was open has one gap of the full width, far wider than the
        // widest cell.
        return PlaceOnShelves(cell, wanted);
    }
    return false;
}

// Doubles the height up to Tallest: 512, 1024, 2048. The width stays, so old cells keep their
// places and pixels, but the buffer may move: no pointer from Texel may be in use meanwhile.
bool Atlas::Grow() {
    if (height >= GlyphAtlas::Tallest) return false;
    shelves.push_back({height, height});
    height *= 2;
    pixels.resize(size_t(GlyphAtlas::Width) * size_t(height));
    return true;
}

void Atlas::RemoveUnused() {
    // The queue goes first: it points into `cells`, and its pointers couldn't be followed once
    // those entries are gone.
    std::erase_if(undrawn, [](auto* cell) { return cell->users == 0; });
    std::erase_if(cells, [](auto& entry) { return entry.second.users == 0; });
    unused = 0;
    FindGaps();
}

// Rebuilds the shelves from the cells that are left. A cell's y is that of its shelf, which tells
// where it belongs.
void Atlas::FindGaps() {
    std::unordered_map<int, std::vector<Shelf::Gap>> taken;  // by the shelf's y
    for (auto& [key, cell] : cells)
        if (cell.width) taken[cell.y].push_back({cell.x, cell.width});
    std::vector<Shelf> kept;
    for (Shelf& shelf : shelves) {
        std::vector<Shelf::Gap>& cellsHere = taken[shelf.y];
        // Empty neighbours merge into one open shelf, which can be cut to other heights again: 40
        // and 48 become 88.
        if (cellsHere.empty() && !kept.empty() && kept.back().open) {
            kept.back().height += shelf.height;
            continue;
        }
        std::sort(cellsHere.begin(), cellsHere.end(), [](auto& a, auto& b) { return a.x < b.x; });
        Shelf& result = kept.emplace_back(Shelf{shelf.y, shelf.height, cellsHere.empty(), {}});
        // Walks from cell to cell. With cells at 0 to 50 and 100 to 160, the gaps are 50 to 100
        // and 160 to 2048.
        int x = 0;
        for (const Shelf::Gap& cell : cellsHere) {
            if (cell.x > x) result.gaps.push_back({x, cell.x - x});
            x = cell.x + cell.width;
        }
        result.gaps.push_back({x, GlyphAtlas::Width - x});
    }
    shelves = std::move(kept);
}

/// Reads the outlines on this thread and draws them on another. With `here`, they are drawn on this thread, when the
/// future is waited for.
std::future<void> Atlas::DrawGlyphs(size_t count, bool here) {
    // All that the drawing needs, so that other threads touch neither the cells nor the queue.
    struct Job {
        std::vector<FontFace::Segment> outline;
        FieldTarget target;
        Vec2 origin;
    };
    std::vector<Job> jobs;
    for (; count > 0; --count) {
        const GlyphAtlas::Cell& cell = *undrawn.front();
        jobs.push_back({cell.face->Outline(cell.glyph),
                        {Texel(cell.x, cell.y), cell.width, cell.height, GlyphAtlas::Width},
                        Vec2(-cell.left, -cell.bottom)});
        // Acquire marked these rows too, but they may have been uploaded, still blank, while the
        // glyph waited.
        MarkDirty(cell.y, cell.y + cell.height);
        undrawn.pop_front();
    }
    return std::async(here ? std::launch::deferred : std::launch::async, [jobs = std::move(jobs)] {
        for (const Job& job : jobs)
            DrawDistanceField(job.outline, job.target, job.origin, GlyphAtlas::Em, GlyphAtlas::Reach);
    });
}

/// Draws the first of the new glyphs; the others wait for the next frame.
void Atlas::DrawNewGlyphs() {
    // Glyphs per part. 40 new glyphs make parts of 16, 16 and 8, and the 8 are drawn on this
    // thread. All parts are finished on return, as the upload reads the pixels next.
    constexpr size_t together = 16;
    std::vector<std::future<void>> parts;
    for (size_t left = std::min(MostNewGlyphs, undrawn.size()); left > 0;) {
        const size_t count = std::min(left, together);
        left -= count;
        parts.push_back(DrawGlyphs(count, left == 0));
    }
    // The last part first: it runs on this thread, while others work on the rest.
    for (auto& part : std::views::reverse(parts)) part.get();
}

void Atlas::Upload() {
    // A new generation gets a new texture. Height 0 then forces a complete upload from the copy in
    // memory.
    if (generation != Gpu::Generation()) {
        generation = Gpu::Generation();
        glGenTextures(1, &texture);
        uploadedHeight = 0;
    }
    if (uploadedHeight == height && !dirtyTo) return;
    glBindTexture(GL_TEXTURE_2D, texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // A texture's size is fixed by glTexImage2D, so growth sends everything again, dirty rows
    // included.
    if (uploadedHeight != height) {
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, GlyphAtlas::Width, height, 0, GL_RED, GL_UNSIGNED_BYTE, pixels.data());
        uploadedHeight = height;
    } else {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, dirtyFrom, GlyphAtlas::Width, dirtyTo - dirtyFrom, GL_RED,
                        GL_UNSIGNED_BYTE, Texel(0, dirtyFrom));
    }
    dirtyFrom = dirtyTo = 0;
}

/// The cell that a glyph needs, distance field included. Its size is 0 if the glyph has no ink or is far too large.
GlyphAtlas::Cell Measure(const std::shared_ptr<FontFace>& face, uint32_t glyph) {
    GlyphAtlas::Cell cell;
    cell.face = face;
    cell.glyph = glyph;
    const Area ink = face->GlyphArea(glyph);
    if (ink.width <= 0 || ink.height <= 0 || ink.width * GlyphAtlas::Em > WidestGlyph ||
        ink.height * GlyphAtlas::Em > TallestGlyph)
        return cell;
    constexpr float em = GlyphAtlas::Em;
    // Rounds outwards and adds the reach on both sides. Ink from 3.6 to 39.6 texels gives left 3 -
    // 12 = -9 and width 40 + 12 + 9 = 61.
    cell.left = int(std::floor(ink.x * em)) - GlyphAtlas::Reach;
    cell.bottom = int(std::floor(ink.y * em)) - GlyphAtlas::Reach;
    cell.width = int(std::ceil(ink.XMax() * em)) + GlyphAtlas::Reach - cell.left;
    cell.height = int(std::ceil(ink.YMax() * em)) + GlyphAtlas::Reach - cell.bottom;
    return cell;
}

}  // namespace

GlyphAtlas::Cell* GlyphAtlas::Acquire(const std::shared_ptr<FontFace>& face, uint32_t glyph) {
    Atlas& atlas = TheAtlas();
    const uint64_t key = uint64_t(face->id) << 32 | glyph;
    if (auto known = atlas.cells.find(key); known != atlas.cells.end()) {
        Cell& cell = known->second;
        if (!cell.width) return nullptr;
        // The field is still in place, or the glyph still in the queue, so nothing has to be drawn
        // again.
        if (cell.users++ == 0) --atlas.unused;
        return &cell;
    }
    // Stays outside the map until it has a place: Place may erase all entries without users, and
    // this one has none yet.
    Cell cell = Measure(face, glyph);
    if (cell.width && !atlas.Place(cell)) {
        if (!atlas.full) LogWarning("[GlyphAtlas] No room for more letters");
        atlas.full = true;
        return nullptr;
    }
    Cell& kept = atlas.cells.emplace(key, std::move(cell)).first->second;
    if (!kept.width) return nullptr;
    // An erased glyph may have left its field here, and it would show until this one's turn to be
    // drawn. 0 is far outside any outline.
    for (int y = 0; y < kept.height; ++y) std::fill_n(atlas.Texel(kept.x, kept.y + y), kept.width, uint8_t(0));
    atlas.MarkDirty(kept.y, kept.y + kept.height);
    atlas.undrawn.push_back(&kept);
    kept.users = 1;
    return &kept;
}

void GlyphAtlas::Release(Cell* cell) {
    if (cell && --cell->users == 0) ++TheAtlas().unused;
}

uint32_t GlyphAtlas::Gpu() {
    if (!Gpu::Ready()) return 0;
    TheAtlas().DrawNewGlyphs();
    TheAtlas().Upload();
    return TheAtlas().texture;
}

}  // namespace Vorlane
