#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "base/Color.h"
#include "base/PictureHeader.h"

namespace Vorlane {

/// Pixels in memory, row 0 at the bottom.
struct Image32 {
    int width = 0, height = 0;
    std::vector<Color32> pixels;

    Image32() = default;
    Image32(int w, int h, Color32 fill = {0, 0, 0, 0}) : width(w), height(h), pixels(size_t(w) * h, fill) {}
    Color32& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    const Color32& At(int x, int y) const { return pixels[size_t(y) * width + x]; }
};

/// Decodes a PNG or JPEG. Null if it is broken, or if a side is longer than `longestSide`: that is checked in the
/// header before any decoding.
std::shared_ptr<Image32> DecodeImage(std::span<const uint8_t> file, int longestSide = PictureHeader::LongestSide);

}  // namespace Vorlane
