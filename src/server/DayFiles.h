#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "base/Files.h"

namespace Vorlane {

/// One file of JSON lines a game day, "2026-03-14.jsonl", for any tool to read. Each is kept for 90 days, or for less
/// when there is more than eight full days of them.
class DayFolder {
public:
    /// With an empty folder, every line is refused.
    DayFolder(Files::Path folder, size_t fullDay) : folder(std::move(folder)), fullDay(fullDay) {}

    /// A day belongs to a thousand accounts at least: none of them may have more of it than this.
    bool HasRoomFor(const std::string& account, const std::string& lines) const;
    /// All of these whole lines, or none of them when the disk or the day is full.
    bool Append(const std::string& account, const std::string& lines, int64_t now);
    void DropOld(int64_t now);

private:
    bool Write(const std::string& lines, int64_t now) const;

    Files::Path folder;
    size_t fullDay;
    std::map<std::string, size_t> shares;  // bytes of today
};

/// What phones tell about themselves. Crash notes stand apart, so that they come through when the day's statistics are
/// full.
class DayFiles {
public:
    explicit DayFiles(const Files::Path& data)
        : statistics(data.empty() ? data : data / "statistics", 512 << 20),
          crashes(data.empty() ? data : data / "crashes", 64 << 20) {}

    DayFolder statistics, crashes;
    void DropOld(int64_t now);

    /// What one account has sent today. It is forgotten with the process: at worst some lines stand there twice.
    struct Sender {
        std::string flow;
        int64_t sequence = 0;  // the last one of that flow
        std::set<std::string> crashes;
    };
    Sender& SenderOf(const std::string& account) { return senders[account]; }

private:
    std::map<std::string, Sender> senders;
};

}  // namespace Vorlane
