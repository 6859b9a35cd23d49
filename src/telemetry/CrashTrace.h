#pragma once
// Writes a crash note when a signal kills the game, using only what is safe in a signal handler. The next start reads
// it.

#include <optional>
#include <string>
#include <vector>

#include "base/Files.h"

namespace Vorlane::CrashTrace {

struct Crash {
    int signal = 0;
    int64_t at = 0;  // Unix seconds
    std::string build, context;
    std::vector<std::string> trace;  // "libgame.so+0x1a2b3c"
};

/// From now on a fatal signal writes a note to `file`; then the previous handler runs.
void Watch(const Files::Path& file);
void Unwatch();
/// One line about the game's state, copied into the note.
void SetContext(std::string_view context);
/// Reads and deletes the last run's note.
std::optional<Crash> TakeNote(const Files::Path& file);

/// The current call stack, innermost first.
std::vector<std::string> CurrentTrace();
/// Identifies the build; empty when the library has no build id.
std::string BuildId();

}  // namespace Vorlane::CrashTrace
