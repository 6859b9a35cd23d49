#pragma once
// What remains of a game that dies by a signal: a raw note, written with nothing but what a signal handler may use. The
// next start makes sense of it.

#include <optional>
#include <string>
#include <vector>

#include "base/Files.h"

namespace Vorlane::CrashTrace {

struct Remains {
    int signal = 0;
    int64_t at = 0;  // Unix seconds
    std::string build, context;
    std::vector<std::string> trace;  // "libgame.so+0x1a2b3c"
};

/// From now on a fatal signal leaves a note in this file, and then does what it always did.
void Watch(const Files::Path& file);
void Unwatch();
/// What the note says about the game's state; one line.
void Describe(std::string_view context);
/// Reads the last game's note, and removes it.
std::optional<Remains> Take(const Files::Path& file);

/// From here, outwards.
std::vector<std::string> Here();
/// Tells builds of the game apart; without one in the library, empty.
std::string BuildId();

}  // namespace Vorlane::CrashTrace
