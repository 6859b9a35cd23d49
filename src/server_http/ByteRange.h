#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Vorlane {

/// The part of a file that a Range header asks for.
struct ByteRange {
    uint64_t from = 0, size = 0;  // size 0: the file has no such part

    /// Parses "bytes=100-199", "bytes=100-" or "bytes=-100" (the last 100). None for anything else: send the whole
    /// file.
    static std::optional<ByteRange> Read(std::string_view header, uint64_t fileSize);
    /// The value of the Content-Range header.
    std::string Describe(uint64_t fileSize) const;
};

}  // namespace Vorlane
