/*
 * Turns an outline of straight pieces into a distance field with one byte per texel.
 * DrawDistanceField() moves each piece into the target's texels and gives it to a Field twice:
 * once to lower the distances of the texels around it, once to note where it crosses the rows. A
 * last pass sums the crossings along each row into a winding number, which decides the sign of the
 * distance.
 */
#include "engine/ui/DistanceField.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Vorlane {
namespace {

struct Field {
    int width, height;
    std::vector<float> nearest;  // squared distance to the outline
    std::vector<int> turns;      // change of the winding number from the texel to the left

    // Distances start at the largest that counts, so texels far from all pieces end as exactly 0
    // or 255.
    Field(int width, int height, float reach)
        : width(width), height(height), nearest(size_t(width * height), reach * reach), turns(nearest.size()) {}

    void MeasureDistances(Vec2 a, Vec2 b, float reach) {
        const int x0 = std::max(0, int(std::min(a.x, b.x) - reach)), y0 = std::max(0, int(std::min(a.y, b.y) - reach));
        const int x1 = std::min(width, int(std::max(a.x, b.x) + reach) + 1);
        const int y1 = std::min(height, int(std::max(a.y, b.y) + reach) + 1);
        const Vec2 along = b - a;
        // The lower bound avoids a division by zero for a piece without length, which then counts
        // as a point.
        const float lengthSquared = std::max(glm::dot(along, along), 1e-12f);
        const Vec2 share = along / lengthSquared;
        for (int y = y0; y < y1; ++y) {
            float* row = &nearest[size_t(y * width)];
            const float py = float(y) + 0.5f - a.y;
            for (int x = x0; x < x1; ++x) {
                const float px = float(x) + 0.5f - a.x;
                const float t = std::min(std::max(px * share.x + py * share.y, 0.0f), 1.0f);
                const float dx = px - t * along.x, dy = py - t * along.y;
                row[x] = std::min(row[x], dx * dx + dy * dy);
            }
        }
    }

    void CountCrossings(Vec2 a, Vec2 b) {
        const int turn = a.y < b.y ? 1 : -1;
        if (turn < 0) std::swap(a, b);
        // A row counts if its centre lies in [a.y, b.y), so the shared end of two pieces counts
        // once and level pieces never reach the division below.
        const int y0 = std::max(0, int(std::ceil(a.y - 0.5f))), y1 = std::min(height, int(std::ceil(b.y - 0.5f)));
        for (int y = y0; y < y1; ++y) {
            const float x = a.x + (b.x - a.x) * (float(y) + 0.5f - a.y) / (b.y - a.y);
            // First texel whose centre isn't left of the crossing: 3.2 gives 3. Crossings left of
            // the target count from column 0.
            const int from = std::max(0, int(std::ceil(x - 0.5f)));
            if (from < width) turns[size_t(y * width + from)] += turn;
        }
    }
};

}  // namespace

void DrawDistanceField(std::span<const FontFace::Segment> outline, FieldTarget target, Vec2 origin, float scale,
                       float reach) {
    Field field(target.width, target.height, reach);
    for (const FontFace::Segment& piece : outline) {
        const Vec2 from = piece.from * scale + origin, to = piece.to * scale + origin;
        field.MeasureDistances(from, to, reach);
        field.CountCrossings(from, to);
    }
    for (int y = 0; y < target.height; ++y) {
        int winding = 0;
        for (int x = 0; x < target.width; ++x) {
            const size_t i = size_t(y * target.width + x);
            winding += field.turns[i];
            const float distance = std::sqrt(field.nearest[i]) / reach * (winding ? 1.0f : -1.0f);
            target.pixels[size_t(y) * size_t(target.stride) + size_t(x)] =
                uint8_t(std::clamp(127.5f + 127.5f * distance + 0.5f, 0.0f, 255.0f));
        }
    }
}

}  // namespace Vorlane
