// Pictures may come from other players: their size is checked in the header before a decoder allocates memory, and only
// PNG and JPEG files reach a decoder.

#include "engine/Image32.h"

#include <png.h>
#include <turbojpeg.h>

#include "base/PictureHeader.h"

namespace Vorlane {
namespace {

using Bytes = std::span<const uint8_t>;

/// Decodes straight into the final buffer, so that large pictures aren't in memory twice.
std::shared_ptr<Image32> DecodePng(Bytes file, const PictureHeader& header) {
    png_image reader{};
    reader.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&reader, file.data(), file.size())) return nullptr;
    reader.format = PNG_FORMAT_RGBA;
    auto image = std::make_shared<Image32>(int(header.width), int(header.height));
    const auto upwards = -png_int_32(header.width * sizeof(Color32));
    return png_image_finish_read(&reader, nullptr, image->pixels.data(), upwards, nullptr) ? image : nullptr;
}

std::shared_ptr<Image32> DecodeJpeg(Bytes file, const PictureHeader& header) {
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), tjDestroy);
    auto image = std::make_shared<Image32>(int(header.width), int(header.height));
    const int status = tjDecompress2(reader.get(), file.data(), file.size(), &image->pixels.data()->r, image->width, 0,
                                     image->height, TJPF_RGBA, TJFLAG_BOTTOMUP);
    const bool usable = status == 0 || tjGetErrorCode(reader.get()) == TJERR_WARNING;
    return usable ? image : nullptr;
}

}  // namespace

std::shared_ptr<Image32> DecodeImage(Bytes file, int longestSide) {
    const auto header = PictureHeader::Read(file, longestSide);
    if (!header) return nullptr;
    return header->png ? DecodePng(file, *header) : DecodeJpeg(file, *header);
}

}  // namespace Vorlane
