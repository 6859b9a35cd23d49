/*
 * Keeps lines sent by phones in one file per game day, with limits for each account, each day and
 * each folder. HasRoomFor only checks an account's share and Append doesn't ask it, so callers
 * have to. DropOld removes old files and resets the counts held in memory, which are meant to
 * cover one day.
 */
#include "server/DayFiles.h"

#include <algorithm>
#include <fstream>
#include <vector>

#include "base/Log.h"
#include "protocol/GameDay.h"
#include "protocol/KeptData.h"

namespace Vorlane {
namespace {

constexpr size_t AccountsADay = 1000, FullDays = 8;
constexpr std::string_view Ending = ".jsonl";

}  // namespace

bool DayFolder::HasRoomFor(const std::string& account, const std::string& lines) const {
    const auto share = shares.find(account);
    return (share == shares.end() ? 0 : share->second) + lines.size() <= fullDay / AccountsADay;
}

bool DayFolder::Append(const std::string& account, const std::string& lines, int64_t now) {
    if (folder.empty() || !Write(lines, now)) return false;
    // Counted only after a successful write, so a failed one uses up none of the share.
    shares[account] += lines.size();
    return true;
}

bool DayFolder::Write(const std::string& lines, int64_t now) const {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const Files::Path file = folder / (GameDay::Name(GameDay::Of(now)) + std::string(Ending));
    const bool begun = std::filesystem::exists(file, error);
    // A missing file counts as empty. Asking for its size would set `error`, and the day's first
    // lines would be refused.
    const uintmax_t before = begun ? std::filesystem::file_size(file, error) : 0;
    if (error || before + lines.size() > fullDay) return false;
    std::ofstream out(file, std::ios::app | std::ios::binary);
    out << lines;
    // Closing flushes the buffer, so the test below also sees a disk that filled up.
    out.close();
    if (out) return true;
    LogWarning("[Server] " + file.string() + " can't be written");
    std::filesystem::resize_file(file, before, error);  // remove a half-written line
    return false;
}

void DayFolder::DropOld(int64_t now) {
    shares.clear();
    if (folder.empty()) return;
    const std::string oldest = GameDay::Name(GameDay::Of(now) - KeptData::StatisticsDays);
    std::error_code error;
    std::vector<Files::Path> days;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.path().extension() == Ending) days.push_back(entry.path());
    // Dates written this way sort as text, so the newest files come first and get the room.
    std::ranges::sort(days, std::greater());
    uintmax_t room = fullDay * (FullDays - 1);  // leaves room for today's file
    for (const Files::Path& day : days) {
        const uintmax_t size = std::filesystem::file_size(day, error);
        if (size > room || day.stem().string() < oldest)
            std::filesystem::remove(day, error);
        else
            room -= size;
    }
}

void DayFiles::DropOld(int64_t now) {
    // References from SenderOf are invalid after this.
    senders.clear();
    statistics.DropOld(now);
    crashes.DropOld(now);
}

}  // namespace Vorlane
