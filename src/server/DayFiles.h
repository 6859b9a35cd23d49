#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "base/Files.h"

namespace Vorlane {

/// One file of JSON lines a game day, "2026-03-14.jsonl", for any tool to read. Each is kept for 90 days.
class DayFiles {
public:
    /// With an empty folder, every line is refused.
    explicit DayFiles(Files::Path folder) : folder(std::move(folder)) {}

    /// All of these whole lines, or none of them when the disk or the day is full.
    bool Append(const std::string& lines, int64_t now);
    void DropOld(int64_t now);

    /// What one account has sent today. It is forgotten with the process: at worst some lines stand there twice.
    struct Sender {
        int lines = 0;
        std::string flow;
        int64_t sequence = 0;  // the last one of that flow
        std::set<std::string> crashes;
    };
    Sender& SenderOf(const std::string& account) { return senders[account]; }

private:
    Files::Path folder;
    std::map<std::string, Sender> senders;
};

}  // namespace Vorlane
