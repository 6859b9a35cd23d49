// Pictures may come from other players: their size is checked in the header before a decoder allocates memory, and only
// PNG and JPEG files reach a decoder.

#include "engine/Image32.h"

#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <cstring>

namespace Vorlane {
namespace {

using Bytes = std::span<const uint8_t>;

struct Header {
    uint32_t width, height;
    bool png;
};

uint32_t ReadBigEndian(Bytes file, size_t at, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | file[at + size_t(i)];
    return value;
}

std::optional<Header> PngHeader(Bytes file) {
    static constexpr uint8_t start[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    if (file.size() < 24 || !std::equal(std::begin(start), std::end(start), file.begin())) return {};
    if (std::memcmp(file.data() + 12, "IHDR", 4) != 0) return {};
    return Header{ReadBigEndian(file, 16, 4), ReadBigEndian(file, 20, 4), true};
}

/// A truncated JPEG decodes without an error, with the rest grey. So look for the end marker.
bool HasEnd(Bytes file, size_t from) {
    static constexpr uint8_t end[] = {0xff, 0xd9};
    return std::search(file.begin() + ptrdiff_t(from), file.end(), std::begin(end), std::end(end)) != file.end();
}

std::optional<Header> JpegHeader(Bytes file) {
    if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8) return {};
    size_t at = 2;
    while (at + 9 < file.size()) {
        if (file[at] != 0xff) return {};
        const uint8_t mark = file[at + 1];
        if (mark == 0xff) {  // padding
            ++at;
            continue;
        }
        const size_t length = ReadBigEndian(file, at + 2, 2);
        const bool frame = mark >= 0xc0 && mark <= 0xcf && mark != 0xc4 && mark != 0xc8 && mark != 0xcc;
        if (frame && HasEnd(file, at))
            return Header{ReadBigEndian(file, at + 7, 2), ReadBigEndian(file, at + 5, 2), false};
        if (frame || length < 2 || mark == 0xda) return {};
        at += 2 + length;
    }
    return {};
}

std::optional<Header> ReadHeader(Bytes file, int longestSide) {
    auto header = PngHeader(file);
    if (!header) header = JpegHeader(file);
    if (!header || !header->width || !header->height || longestSide < 1) return {};
    if (std::max(header->width, header->height) > uint32_t(longestSide)) return {};
    return header;
}

/// Decodes straight into the final buffer, so that large pictures aren't in memory twice.
std::shared_ptr<Image32> DecodePng(Bytes file, const Header& header) {
    png_image reader{};
    reader.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&reader, file.data(), file.size())) return nullptr;
    reader.format = PNG_FORMAT_RGBA;
    auto image = std::make_shared<Image32>(int(header.width), int(header.height));
    const auto upwards = -png_int_32(header.width * sizeof(Color32));
    return png_image_finish_read(&reader, nullptr, image->pixels.data(), upwards, nullptr) ? image : nullptr;
}

std::shared_ptr<Image32> DecodeJpeg(Bytes file, const Header& header) {
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), tjDestroy);
    auto image = std::make_shared<Image32>(int(header.width), int(header.height));
    const int status = tjDecompress2(reader.get(), file.data(), file.size(), &image->pixels.data()->r, image->width, 0,
                                     image->height, TJPF_RGBA, TJFLAG_BOTTOMUP);
    const bool usable = status == 0 || tjGetErrorCode(reader.get()) == TJERR_WARNING;
    return usable ? image : nullptr;
}

}  // namespace

std::optional<std::pair<int, int>> MeasureImage(Bytes file, int longestSide) {
    const auto header = ReadHeader(file, longestSide);
    if (!header) return {};
    constexpr size_t lastChunk = 12;  // of a PNG: length, name, check
    if (header->png && std::memcmp(file.data() + file.size() - lastChunk + 4, "IEND", 4) != 0) return {};
    return std::pair(int(header->width), int(header->height));
}

std::shared_ptr<Image32> DecodeImage(Bytes file, int longestSide) {
    const auto header = ReadHeader(file, longestSide);
    if (!header) return nullptr;
    return header->png ? DecodePng(file, *header) : DecodeJpeg(file, *header);
}

}  // namespace Vorlane
