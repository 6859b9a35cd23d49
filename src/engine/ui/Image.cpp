/*
 * Turns an image's sprite, mode and rectangle into quads or, for a radial fill, into a fan of
 * triangles. Image::Fill chooses the area and the part of the texture, then hands both to the
 * helper for the mode. Partial fills cut positions and uv by the same shares, so the picture is
 * cropped and not squeezed. SlicesOf gives the borders of a sliced image twice: as drawn, and as
 * shares of the texture.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

// Takes shares of the whole from its low corner: 0 to 0.25 across an area at x 10, 200 wide, is x
// 10, 50 wide.
Area Part(Area whole, float x0, float y0, float x1, float y1) {
    return {whole.x + whole.width * x0, whole.y + whole.height * y0, whole.width * (x1 - x0), whole.height * (y1 - y0)};
}

/// The largest area inside `area` with the picture's aspect ratio, aligned by the pivot.
Area FitInside(Area area, Vec2 picture, Vec2 pivot) {
    if (picture.x <= 0 || picture.y <= 0 || area.width <= 0 || area.height <= 0) return area;
    // The tighter side decides. A 50 × 50 picture in 200 × 100 gets scale 2, and the 100 left over
    // in width is split by the pivot: 0.5 moves it right by 50.
    const float scale = std::min(area.width / picture.x, area.height / picture.y);
    const Vec2 size = picture * scale, left = area.Size() - size;
    return {area.x + left.x * pivot.x, area.y + left.y * pivot.y, size.x, size.y};
}

// Four lines per axis make nine fields. In the border vectors, x and y are the sides at the low
// end, z and w those at the high end.
void FillSliced(UiMesh& mesh, Area area, const ImageSlices& slices, Color32 color, bool centre) {
    const std::array x{area.x, area.x + slices.drawn.x, area.XMax() - slices.drawn.z, area.XMax()};
    const std::array y{area.y, area.y + slices.drawn.y, area.YMax() - slices.drawn.w, area.YMax()};
    const Area uv = slices.uv;
    const std::array u{uv.x, uv.x + slices.inPicture.x, uv.XMax() - slices.inPicture.z, uv.XMax()};
    const std::array v{uv.y, uv.y + slices.inPicture.y, uv.YMax() - slices.inPicture.w, uv.YMax()};
    for (size_t i = 0; i < 3; ++i)
        for (size_t j = 0; j < 3; ++j) {
            // A side without a border gives a field of no size, which is skipped.
            if ((i == 1 && j == 1 && !centre) || x[i + 1] <= x[i] || y[j + 1] <= y[j]) continue;
            mesh.Quad({x[i], y[j], x[i + 1] - x[i], y[j + 1] - y[j]}, {u[i], v[j], u[i + 1] - u[i], v[j + 1] - v[j]},
                      color);
        }
}

void FillTiled(UiMesh& mesh, Area area, Area uv, Vec2 tile, Color32 color) {
    constexpr float most = 64;  // tiles per side: vertex indices have only 16 bits
    // Tiles grow when there would be too many: on a width of 1000, tiles of 10 become 15.625.
    tile = glm::max(tile, area.Size() / most);
    // A step of 0 would keep the loops below from ending. The negated form turns away NaN as well.
    if (!(tile.x > 0 && tile.y > 0)) return;
    for (float y = 0; y < area.height; y += tile.y)
        for (float x = 0; x < area.width; x += tile.x) {
            // The last tile is cut, not squeezed: tiles of 40 on a width of 100 end with one of 20
            // that shows half of the picture.
            const float w = std::min(tile.x, area.width - x), h = std::min(tile.y, area.height - y);
            mesh.Quad({area.x + x, area.y + y, w, h}, Part(uv, 0, 0, w / tile.x, h / tile.y), color);
        }
}

/// A sector, clockwise from the top.
void FillRadial(UiMesh& mesh, Area area, Area uv, float amount, Color32 color) {
    auto rim = [](float turn) {  // where a ray from the middle leaves the unit square
        const Vec2 ray{std::sin(turn), std::cos(turn)};
        // Dividing by the longer component puts the point on the edge: a turn of 0 gives (0.5, 1),
        // an eighth of a circle the corner (1, 1).
        return Vec2(0.5f) + ray * (0.5f / std::max(std::abs(ray.x), std::abs(ray.y)));
    };
    auto vertex = [&](Vec2 share) {
        return mesh.Vertex(Vec2(area.x, area.y) + area.Size() * share, color, Vec2(uv.x, uv.y) + uv.Size() * share);
    };
    const uint16_t middle = vertex(Vec2(0.5f));
    const float end = amount * 2 * Pi;
    uint16_t before = vertex(rim(0));
    // The corners, as multiples of Pi. Each needs a vertex, or a triangle would cut it off. The
    // last lies beyond a full circle, so `end` is always reached: an amount of 0.5 stops at Pi,
    // after three triangles.
    for (float corner : {0.25f, 0.75f, 1.25f, 1.75f, 2.25f}) {
        const float turn = std::min(corner * Pi, end);
        const uint16_t next = vertex(rim(turn));
        mesh.Triangle(middle, before, next);
        before = next;
        if (turn >= end) break;
    }
}

}  // namespace

ImageSlices SlicesOf(const Sprite& sprite, float multiplier, Vec2 size) {
    ImageSlices slices;
    slices.uv = sprite.Uv();
    slices.drawn = sprite.border * (100 / std::max(sprite.pixelsPerUnit * std::max(multiplier, 0.01f), 1e-6f));
    const Vec2 both{slices.drawn.x + slices.drawn.z, slices.drawn.y + slices.drawn.w};
    // Borders of 30 and 30 on a width of 40 are scaled by 2/3, to 20 each.
    const Vec2 fits = glm::max(size, Vec2(0)) / glm::max(both, Vec2(1e-6f));
    slices.drawn *= std::min({1.0f, fits.x, fits.y});  // together, so that round corners stay round
    const Vec2 texels = glm::max(sprite.Size(), Vec2(1));
    // One pixel's share of the texture, times the border: if 64 pixels cover 0.25 of it, a border
    // of 16 is 0.0625.
    slices.inPicture = sprite.border * Vec4(slices.uv.Size() / texels, slices.uv.Size() / texels);
    return slices;
}

const Texture* Image::PictureTexture() const {
    return sprite ? sprite->texture.get() : nullptr;
}

Area Image::DrawnArea() const {
    const Rect& rect = GetRect();
    return keepAspect && sprite ? FitInside(rect.Local(), sprite->Size(), rect.Where().pivot) : rect.Local();
}

void Image::Fill(UiMesh& mesh) {
    const Area area = mode == ImageMode::Sliced || mode == ImageMode::Tiled ? GetRect().Local() : DrawnArea();
    if (area.width <= 0 || area.height <= 0) return;
    const Area uv = sprite ? sprite->Uv() : Area{0, 0, 1, 1};
    const Color32 color(GetColor());
    switch (mode) {
        case ImageMode::Simple: return mesh.Quad(area, uv, color);
        case ImageMode::Sliced:
            // Without a border there is nothing to slice; one quad covers it all, whatever
            // fillCentre says.
            if (!sprite || sprite->border == Vec4(0)) return mesh.Quad(area, uv, color);
            return FillSliced(mesh, area, SlicesOf(*sprite, borderMultiplier, area.Size()), color, fillCentre);
        case ImageMode::Tiled:
            if (!sprite) return mesh.Quad(area, uv, color);
            return FillTiled(mesh, area, uv,
                             sprite->Size() * (100 / (sprite->pixelsPerUnit * std::max(borderMultiplier, 0.01f))),
                             color);
        case ImageMode::FillHorizontal:
            if (fillAmount > 0) mesh.Quad(Part(area, 0, 0, fillAmount, 1), Part(uv, 0, 0, fillAmount, 1), color);
            return;
        case ImageMode::FillVertical:
            if (fillAmount > 0) mesh.Quad(Part(area, 0, 0, 1, fillAmount), Part(uv, 0, 0, 1, fillAmount), color);
            return;
        case ImageMode::FillRadial:
            if (fillAmount >= 1) return mesh.Quad(area, uv, color);
            if (fillAmount > 0) FillRadial(mesh, area, uv, fillAmount, color);
            return;
    }
}

}  // namespace Vorlane
