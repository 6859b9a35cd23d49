#include "server/DayFiles.h"

#include <fstream>
#include <vector>

#include "base/Log.h"
#include "protocol/GameDay.h"

namespace Vorlane {
namespace {

constexpr uintmax_t LargestDay = 512u << 20;
constexpr int64_t DaysKept = 90;
constexpr std::string_view Ending = ".jsonl";

}  // namespace

bool DayFiles::Append(const std::string& lines, int64_t now) {
    if (folder.empty()) return false;
    std::error_code trouble;
    std::filesystem::create_directories(folder, trouble);
    const Files::Path file = folder / (GameDay::Name(GameDay::Of(now)) + std::string(Ending));
    const bool begun = std::filesystem::exists(file, trouble);
    const uintmax_t before = begun ? std::filesystem::file_size(file, trouble) : 0;
    if (trouble || before + lines.size() > LargestDay) return false;
    std::ofstream out(file, std::ios::app | std::ios::binary);
    out << lines;
    out.close();
    if (out) return true;
    LogWarning("[Server] the day's statistics can't be written");
    std::filesystem::resize_file(file, before, trouble);  // half a line would spoil the next
    return false;
}

void DayFiles::DropOld(int64_t now) {
    senders.clear();
    if (folder.empty()) return;
    const std::string oldest = GameDay::Name(GameDay::Of(now) - DaysKept);
    std::error_code trouble;
    std::vector<Files::Path> old;
    for (const auto& entry : std::filesystem::directory_iterator(folder, trouble)) {
        const Files::Path& file = entry.path();
        if (file.extension() == Ending && file.stem().string() < oldest) old.push_back(file);
    }
    for (const Files::Path& file : old) std::filesystem::remove(file, trouble);
}

}  // namespace Vorlane
