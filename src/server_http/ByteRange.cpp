/*
 * Turns the text of a Range header into an offset and a length within a file of known size, and
 * such a part back into text for the answer.
 */
#include "server_http/ByteRange.h"

#include <algorithm>

#include "base/Text.h"

namespace Vorlane {
namespace {

std::optional<uint64_t> Number(std::string_view text) {
    uint64_t number = 0;
    return ReadNumber(text, number) ? std::optional(number) : std::nullopt;
}

}  // namespace

std::optional<ByteRange> ByteRange::Read(std::string_view header, uint64_t fileSize) {
    constexpr std::string_view unit = "bytes=";
    const size_t dash = header.find('-');
    if (!header.starts_with(unit) || dash == header.npos) return {};
    const std::string_view before = header.substr(unit.size(), dash - unit.size()), after = header.substr(dash + 1);
    const auto first = Number(before), last = Number(after);
    // A suffix: "bytes=-100" of 250 bytes gives from 150, size 100. For a file of 40 bytes the
    // minimum keeps the subtraction from wrapping.
    if (before.empty() && last) {
        const uint64_t size = std::min(*last, fileSize);
        return ByteRange{fileSize - size, size};
    }
    if (!first || (!last && !after.empty()) || (last && *last < *first)) return {};
    // Also catches an empty file, for which `fileSize - 1` below would wrap.
    if (*first >= fileSize) return ByteRange{};
    return ByteRange{*first, std::min(last.value_or(fileSize), fileSize - 1) - *first + 1};
}

std::string ByteRange::Describe(uint64_t fileSize) const {
    const std::string part = size ? std::to_string(from) + "-" + std::to_string(from + size - 1) : "*";
    return "bytes " + part + "/" + std::to_string(fileSize);
}

}  // namespace Vorlane
