#pragma once
#include <cstdint>
#include <optional>
#include <span>

namespace Vorlane {

/// The size of a PNG or JPEG file, read without decoding it.
struct PictureHeader {
    static constexpr int LongestSide = 4096;  // of any picture

    int width = 0, height = 0;
    bool png = false;

    /// None if the file is something else, is cut off, has print colours, or has a side longer than `longestSide`.
    static std::optional<PictureHeader> Read(std::span<const uint8_t> file, int longestSide = LongestSide);
};

/// Limits for pictures that didn't ship with the game: small phones can't show larger ones.
struct DownloadedPicture {
    static constexpr size_t LargestFile = 8 << 20;
    static constexpr int LongestSide = 2048;

    static bool CanBeShown(std::span<const uint8_t> file) {
        return file.size() <= LargestFile && PictureHeader::Read(file, LongestSide);
    }
};

}  // namespace Vorlane
