#pragma once
// Statistics and crash notes from phones: "statistics_send" and "crashes_send". Both are refused with "disabled" while
// `analytics_enabled` is off, with "too_many" or "too_long" above their limits, and with "retry" when the server can't
// write. The answer has no fields.

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

/// Whether the server may accept the same data later.
inline bool MayBeSentAgain(const std::string& refusal) {
    return refusal == "too_many" || refusal == "retry";
}

/// Exactly one of the three values is set.
struct EventParameter {
    std::string name;
    std::optional<std::string> text;
    std::optional<int64_t> whole;
    std::optional<double> number;

    EventParameter() = default;
    EventParameter(std::string name, std::string value) : name(std::move(name)), text(std::move(value)) {}
    EventParameter(std::string name, const char* value) : name(std::move(name)), text(value) {}
    EventParameter(std::string name, int64_t value) : name(std::move(name)), whole(value) {}
    EventParameter(std::string name, int value) : name(std::move(name)), whole(value) {}
    EventParameter(std::string name, double value) : name(std::move(name)), number(value) {}

    VORLANE_RECORD(name, text, whole, number)
};

struct GameEvent {
    std::string name;
    std::string flow;          // one run of the game
    int64_t sequence = 0;      // within the flow, from 1: identifies repeated events
    int64_t elapsedMs = 0;     // since the run began
    int64_t occurredAtMs = 0;  // by the phone's clock, Unix time
    std::vector<EventParameter> parameters;

    VORLANE_RECORD(name, flow, sequence, elapsedMs, occurredAtMs, parameters)
};

struct StatisticsBatch {
    static constexpr size_t Most = 128;

    std::string game_version;
    std::vector<GameEvent> events;

    VORLANE_RECORD(game_version, events)
};

/// Where the game failed. Contains no names and no text that players have written.
struct CrashNote {
    std::string id;
    std::string kind;                // "signal" or "handled"
    std::string reason;              // "SIGSEGV", or the exception's type
    std::string build;               // tells which library the addresses belong to
    int64_t at = 0;                  // Unix seconds, by the phone's clock
    std::vector<std::string> trace;  // "libgame.so+0x1a2b3c", the innermost first
    std::map<std::string, std::string> keys;

    VORLANE_RECORD(id, kind, reason, build, at, trace, keys)
};

struct CrashBatch {
    static constexpr size_t Most = 16;

    std::vector<CrashNote> notes;

    VORLANE_RECORD(notes)
};

}  // namespace Vorlane
