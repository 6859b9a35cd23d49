#pragma once
// A message is one line and begins with its class in brackets: "[SoundManager] Musique introuvable : x". Line breaks
// and terminal control codes in quoted text are escaped.

#include <functional>
#include <string_view>

namespace Vorlane {

enum class LogLevel { Info, Warning, Error };

void LogInfo(std::string_view line);
void LogWarning(std::string_view line);
void LogError(std::string_view line);

/// From now on each line begins with the time in UTC: for programs that run for weeks.
void StampLog();

/// Gets every log line, in addition to the standard error output. Used by tests and the script driver; may be called
/// from any thread. Returns the previous listener.
using LogListener = std::function<void(LogLevel, std::string_view)>;
LogListener ListenToLog(LogListener listener);

}  // namespace Vorlane
