// The generated shapes. They share one texture, so that boxes, discs and glows are drawn in one call.

#include <algorithm>
#include <cmath>

#include "engine/ui/Ui.h"

namespace Vorlane::Ui {
namespace {

constexpr int Gap = 16;  // pixels around each shape, so that its neighbours don't show in small mipmaps

float Distance(float x, float y, float size) {
    return std::hypot(x - size / 2, y - size / 2);
}

// Measures the distance to the inner square from 48 to 80. Along a straight side one of the
// differences is 0, and in the corners both count, which rounds them. At (0.5, 64) the distance is
// 47.5 and the alpha 1; at (0.5, 0.5) it is about 67 and the result is negative, which Draw()
// clamps to 0.
float RoundBoxAlpha(float x, float y) {
    return 48.5f - std::hypot(x - std::clamp(x, 48.0f, 80.0f), y - std::clamp(y, 48.0f, 80.0f));
}
float DiscAlpha(float x, float y) {
    return 64 - Distance(x, y, 128);
}
float RingAlpha(float x, float y) {
    const float distance = Distance(x, y, 256);
    // The smaller of the distances to the outer and inner edge: opaque from 115 to 127, fading
    // over one pixel on both sides.
    return std::min(128 - distance, distance - 114);
}
float GlowAlpha(float x, float y) {
    const float near = 1 - std::min(1.0f, Distance(x, y, 128) / 64);
    // Squared for a soft fall: halfway out, at a distance of 32, the alpha is 0.25.
    return near * near;
}

struct Shapes {
    std::shared_ptr<Sprite> roundBox, disc, ring, glow;

    Shapes() {
        // The places include room for the gaps: the hoop with its gap ends at 288, just where
        // those of its neighbours begin.
        constexpr Area box{304, 16, 128, 128}, round{304, 176, 128, 128}, hoop{16, 16, 256, 256},
            soft{16, 304, 128, 128};
        const auto texture = Texture::Painted("Formes", 512, 512, {.mipmaps = true}, [=](Image32& image) {
            // White even where transparent, so that filtering at the edges blends only the alpha
            // and leaves no dark rim.
            std::ranges::fill(image.pixels, Color32{255, 255, 255, 0});
            Draw(image, box, RoundBoxAlpha);
            Draw(image, round, DiscAlpha);
            Draw(image, hoop, RingAlpha);
            Draw(image, soft, GlowAlpha);
        });
        roundBox = Sprite::Make("Arrondi", texture, box, Vec4(48), 100);
        roundBox->solid = true;
        disc = Sprite::Make("Disque", texture, round, Vec4(0), 100);
        ring = Sprite::Make("Anneau", texture, hoop, Vec4(0), 100);
        glow = Sprite::Make("Lueur", texture, soft, Vec4(0), 100);
    }

private:
    // Expects a square, as only the width is read, and at least Gap pixels of the image around it.
    static void Draw(Image32& image, Area where, float (*alpha)(float, float)) {
        const int left = int(where.x), bottom = int(where.y), size = int(where.width);
        for (int y = -Gap; y < size + Gap; ++y)
            for (int x = -Gap; x < size + Gap; ++x) {
                // Pixels in the gap repeat the nearest edge pixel: x = -5 is sampled at 0.5, the
                // centre of the first column.
                const float inX = float(std::clamp(x, 0, size - 1)) + 0.5f;
                const float inY = float(std::clamp(y, 0, size - 1)) + 0.5f;
                image.At(left + x, bottom + y).a = uint8_t(Clamp01(alpha(inX, inY)) * 255);
            }
    }
};

const Shapes& Generated() {
    // Painted at the first call and then kept, so the four getters return sprites of the same
    // texture.
    static const Shapes shapes;
    return shapes;
}

}  // namespace

std::shared_ptr<Sprite> RoundBox() {
    return Generated().roundBox;
}
std::shared_ptr<Sprite> Disc() {
    return Generated().disc;
}
std::shared_ptr<Sprite> Ring() {
    return Generated().ring;
}
std::shared_ptr<Sprite> SoftGlow() {
    return Generated().glow;
}

}  // namespace Vorlane::Ui
