#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Vorlane::Files {

using Path = std::filesystem::path;

std::optional<std::string> ReadText(const Path& file);
/// A file of more than `most` bytes isn't read at all.
std::optional<std::vector<uint8_t>> ReadBytes(const Path& file, size_t most = SIZE_MAX);

/// Writes to a neighbour file, flushes it through to the device and puts it in place in one step: a reader, or the next
/// start after a crash, finds the old content or the new, whole. The neighbour is called like the file, with ".tmp"
/// behind; missing folders are made. False (and a log line) when it can't.
bool WriteAtomically(const Path& file, std::string_view content);
bool WriteAtomically(const Path& file, const std::vector<uint8_t>& content);

}  // namespace Vorlane::Files
