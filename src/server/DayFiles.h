#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "base/Files.h"

namespace Vorlane {

/// Appends JSON lines to one file per game day, "2026-03-14.jsonl". Files are deleted after 90 days, or earlier when
/// together they exceed the size of eight full days.
class DayFolder {
public:
    /// `fullDay` is the largest size of a day's file, in bytes. With an empty `folder`, Append always fails.
    DayFolder(Files::Path folder, size_t fullDay) : folder(std::move(folder)), fullDay(fullDay) {}

    /// Whether the account stays within its share, a thousandth of a full day.
    bool HasRoomFor(const std::string& account, const std::string& lines) const;
    /// Writes all of these lines, or none when the disk or the day's file is full.
    bool Append(const std::string& account, const std::string& lines, int64_t now);
    void DropOld(int64_t now);

private:
    bool Write(const std::string& lines, int64_t now) const;

    Files::Path folder;
    size_t fullDay;
    std::map<std::string, size_t> shares;  // bytes written today, by account
};

/// Statistics and crash notes from phones. Crash notes have their own folder, so that they are kept when the day's
/// statistics are full.
class DayFiles {
public:
    explicit DayFiles(const Files::Path& data)
        : statistics(data.empty() ? data : data / "statistics", 512 << 20),
          crashes(data.empty() ? data : data / "crashes", 64 << 20) {}

    DayFolder statistics, crashes;
    void DropOld(int64_t now);

    /// What an account has sent today, to drop repeated events. Kept in memory: after a restart, a few lines may be
    /// written twice.
    struct Sender {
        std::string flow;
        int64_t sequence = 0;  // the last one received of that flow
        std::set<std::string> crashes;
    };
    Sender& SenderOf(const std::string& account) { return senders[account]; }

private:
    std::map<std::string, Sender> senders;
};

}  // namespace Vorlane
