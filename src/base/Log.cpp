#include "base/Log.h"

#include <fmt/chrono.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

namespace Vorlane {
namespace {

struct Output {
    // Held while the listener runs: once ListenToLog returns, the old one is no longer in use on any thread.
    // Recursive, since a listener may log or replace itself.
    std::recursive_mutex mutex;
    std::shared_ptr<LogListener> listener = std::make_shared<LogListener>();
};

/// Never destroyed: destructors at the end of the program may still log.
Output& TheOutput() {
    static Output& output = *new Output;
    return output;
}

std::atomic<bool> stamped = false;

std::string Stamp() {
    if (!stamped) return {};
    const auto now = std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now());
    return fmt::format("{:%FT%T}Z ", now);
}

/// Escapes control characters, which a terminal would obey. Those above 0x7F take two bytes.
void AppendAsOneLine(std::string& text, std::string_view line) {
    for (size_t i = 0; i < line.size(); ++i) {
        const auto byte = [&](size_t at) { return at < line.size() ? uint8_t(line[at]) : uint8_t(0); };
        const bool wide = byte(i) == 0xC2 && byte(i + 1) >= 0x80 && byte(i + 1) < 0xA0;
        if (wide || byte(i) < 0x20 || byte(i) == 0x7F)
            text += fmt::format("\\x{:02x}", byte(i += wide));
        else
            text += line[i];
    }
}

void Write(LogLevel level, std::string_view prefix, std::string_view line) {
    std::string text = Stamp();
    text += prefix;
    AppendAsOneLine(text, line);
    text += '\n';
    Output& output = TheOutput();
    const std::lock_guard lock(output.mutex);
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

void StampLog() {
    stamped = true;
}

LogListener ListenToLog(LogListener listener) {
    auto next = std::make_shared<LogListener>(std::move(listener));
    Output& output = TheOutput();
    const std::lock_guard lock(output.mutex);
    std::swap(output.listener, next);
    return *next;
}

}  // namespace Vorlane
