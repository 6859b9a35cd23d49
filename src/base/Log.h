#pragma once
// One line a message, begun with the writer's class in brackets: "[SoundManager] Musique introuvable : x". Whatever a
// message quotes, it stays one line: line breaks and a terminal's codes are written out.

#include <functional>
#include <string_view>

namespace Vorlane {

enum class LogLevel { Info, Warning, Error };

void LogInfo(std::string_view line);
void LogWarning(std::string_view line);
void LogError(std::string_view line);

/// From now on each line begins with the time, in UTC: for programs that run for weeks.
void StampLog();

/// Where lines go besides the standard error output. Tests and the script driver listen here; it may be called from
/// any thread. Returns the listener that was there before.
using LogListener = std::function<void(LogLevel, std::string_view)>;
LogListener ListenToLog(LogListener listener);

}  // namespace Vorlane
