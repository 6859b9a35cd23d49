/*
 * Turns a closed outline of cubic Bézier curves into a small grey sprite with smooth edges.
 * Outline samples the curves, Crossings cuts the result at one height, and Draw counts the cuts to
 * find how much of each pixel lies inside.
 */
#include "match_hud/EssenceFlame.h"

#include <algorithm>
#include <array>
#include <vector>

#include "base/Math.h"

namespace Vorlane::Match::Runtime {
namespace {

constexpr int Width = 96, Height = 128;

/// Seven curves around the flame, each from one third point to the next; shares of the picture.
constexpr Vec2 Controls[]{{0.49f, 0.97f},  {0.42f, 0.75f}, {0.77f, 0.70f}, {0.78f, 0.53f}, {0.89f, 0.60f},
                          {0.91f, 0.66f},  {0.87f, 0.73f}, {1.00f, 0.48f}, {0.98f, 0.15f}, {0.70f, 0.06f},
                          {0.38f, -0.03f}, {0.08f, 0.10f}, {0.08f, 0.36f}, {0.06f, 0.53f}, {0.17f, 0.66f},
                          {0.27f, 0.73f},  {0.22f, 0.53f}, {0.32f, 0.46f}, {0.38f, 0.54f}, {0.48f, 0.64f},
                          {0.32f, 0.82f},  {0.49f, 0.97f}};

Vec2 Bezier(const Vec2* p, float t) {
    const float u = 1 - t;
    return p[0] * (u * u * u) + p[1] * (3 * t * u * u) + p[2] * (3 * t * t * u) + p[3] * (t * t * t);
}

std::vector<Vec2> Outline() {
    std::vector<Vec2> points;
    // Neighbouring curves share a control point, hence the stride of 3. The step stops at 15/16
    // because the next curve supplies the end point: 112 points, with no doubles at the joints.
    for (int curve = 0; curve < 7; ++curve)
        for (int step = 0; step < 16; ++step) points.push_back(Bezier(Controls + 3 * curve, float(step) / 16));
    return points;
}

/// Where a line at this height crosses the outline.
std::vector<float> Crossings(const std::vector<Vec2>& outline, float y) {
    std::vector<float> crossings;
    // Starting from the last point closes the outline.
    Vec2 from = outline.back();
    for (Vec2 to : outline) {
        // A point exactly at this height counts as below it, so a corner isn't counted twice.
        // Level edges fail the test, which also keeps the divisor from being zero.
        if ((from.y > y) != (to.y > y)) crossings.push_back(from.x + (y - from.y) * (to.x - from.x) / (to.y - from.y));
        from = to;
    }
    return crossings;
}

std::shared_ptr<Sprite> Draw() {
    const std::vector<Vec2> outline = Outline();
    Image32 image(Width, Height);
    for (int y = 0; y < Height; ++y) {
        const std::array rows{Crossings(outline, (float(y) + 0.25f) / Height),
                              Crossings(outline, (float(y) + 0.75f) / Height)};
        for (int x = 0; x < Width; ++x) {
            int covered = 0;  // of four samples; inside, an odd number of crossings lies ahead
            for (const auto& row : rows)
                for (float dx : {0.25f, 0.75f})
                    covered += std::ranges::count_if(row, [&](float c) { return (float(x) + dx) / Width < c; }) % 2;
            // Runs from 185 in row 0 to 185 + 69 = 254 in row 127, so it fits into 8 bits.
            const auto grey = uint8_t(185 + 70 * y / Height);  // brighter at the top
            // Coverage becomes opacity: three samples of four inside give 191.
            image.At(x, y) = {grey, grey, grey, uint8_t(255 * covered / 4)};
        }
    }
    return Sprite::Make("Flamme essence", Texture::FromImage("Flamme essence", image, {.mipmaps = true}));
}

}  // namespace

std::shared_ptr<Sprite> EssenceFlame() {
    static const auto flame = Draw();
    return flame;
}

}  // namespace Vorlane::Match::Runtime
