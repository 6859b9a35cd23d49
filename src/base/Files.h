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

/// Writes to a temporary file (the name with ".tmp" added), flushes it to the device and renames it: even after a
/// crash, the file has either its old or its new content, complete. Creates missing folders. Logs and returns false on
/// failure.
bool WriteAtomically(const Path& file, std::string_view content);
bool WriteAtomically(const Path& file, const std::vector<uint8_t>& content);

/// Empties the file before deleting it: its content is gone even if the folder can't be changed, and all hard links to
/// it are empty too. Needs no free space. False when the content is still there.
bool Erase(const Path& file);

}  // namespace Vorlane::Files
