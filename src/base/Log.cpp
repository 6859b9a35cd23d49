#include "base/Log.h"

#include <cstdio>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

namespace Vorlane {
namespace {

struct Output {
    // Held while the listener runs: once ListenToLog returns, the old one is no longer in use on any thread.
    // Recursive, since a listener may log or step down itself.
    std::recursive_mutex gate;
    std::shared_ptr<LogListener> listener = std::make_shared<LogListener>();
};

/// Never destroyed: destructors at the end of the program may still log.
Output& TheOutput() {
    static Output& output = *new Output;
    return output;
}

void Write(LogLevel level, std::string_view prefix, std::string_view line) {
    std::string text(prefix);
    text += line;
    text += '\n';
    Output& output = TheOutput();
    const std::lock_guard lock(output.gate);
    std::fwrite(text.data(), 1, text.size(), stderr);
    const auto listener = output.listener;
    if (*listener) (*listener)(level, line);
}

}  // namespace

void LogInfo(std::string_view line) {
    Write(LogLevel::Info, "", line);
}
void LogWarning(std::string_view line) {
    Write(LogLevel::Warning, "warning: ", line);
}
void LogError(std::string_view line) {
    Write(LogLevel::Error, "error: ", line);
}

LogListener ListenToLog(LogListener listener) {
    auto next = std::make_shared<LogListener>(std::move(listener));
    Output& output = TheOutput();
    const std::lock_guard lock(output.gate);
    std::swap(output.listener, next);
    return *next;
}

}  // namespace Vorlane
