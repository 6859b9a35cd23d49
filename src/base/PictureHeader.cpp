#include "base/PictureHeader.h"

#include <algorithm>
#include <cstring>

namespace Vorlane {
namespace {

using Bytes = std::span<const uint8_t>;

int ReadBigEndian(Bytes file, size_t at, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | file[at + size_t(i)];
    return int(std::min<uint32_t>(value, INT32_MAX));
}

std::optional<PictureHeader> ReadPng(Bytes file) {
    static constexpr uint8_t start[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    constexpr size_t lastChunk = 12;  // length, name, check
    if (file.size() < 24 || !std::equal(std::begin(start), std::end(start), file.begin())) return {};
    if (std::memcmp(file.data() + 12, "IHDR", 4) != 0) return {};
    if (std::memcmp(file.data() + file.size() - lastChunk + 4, "IEND", 4) != 0) return {};
    return PictureHeader{ReadBigEndian(file, 16, 4), ReadBigEndian(file, 20, 4), true};
}

/// A truncated JPEG decodes without an error, with the rest grey. So look for the end marker.
bool HasEnd(Bytes file, size_t from) {
    static constexpr uint8_t end[] = {0xff, 0xd9};
    return std::search(file.begin() + ptrdiff_t(from), file.end(), std::begin(end), std::end(end)) != file.end();
}

std::optional<PictureHeader> ReadJpeg(Bytes file) {
    if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8) return {};
    constexpr uint8_t PrintColours = 4;  // components of CMYK, which the game can't decode
    size_t at = 2;
    while (at + 9 < file.size()) {
        if (file[at] != 0xff) return {};
        const uint8_t mark = file[at + 1];
        if (mark == 0xff) {  // padding
            ++at;
            continue;
        }
        // These have no length. Decoders go on right after them, and could find a frame with another size.
        if (mark < 0xc0 || (mark >= 0xd0 && mark <= 0xd9)) return {};
        const int length = ReadBigEndian(file, at + 2, 2);
        const bool frame = mark >= 0xc0 && mark <= 0xcf && mark != 0xc4 && mark != 0xc8 && mark != 0xcc;
        if (frame && file[at + 9] != PrintColours && HasEnd(file, at))
            return PictureHeader{ReadBigEndian(file, at + 7, 2), ReadBigEndian(file, at + 5, 2), false};
        if (frame || length < 2 || mark == 0xda) return {};
        at += 2 + size_t(length);
    }
    return {};
}

}  // namespace

std::optional<PictureHeader> PictureHeader::Read(Bytes file, int longestSide) {
    auto header = ReadPng(file);
    if (!header) header = ReadJpeg(file);
    if (!header || header->width < 1 || header->height < 1) return {};
    return std::max(header->width, header->height) <= longestSide ? header : std::nullopt;
}

}  // namespace Vorlane
