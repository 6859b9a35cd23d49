/*
 * Gives a player one gift per game day and describes the cycle of seven for phones. Visit moves
 * the stored progress on by one step and puts that day's gift into the inbox. Describe rebuilds
 * the same gifts from the progress and looks for them in the inbox by id, so both rely on GiftOf
 * making equal ids.
 */
#include "server/DailyGifts.h"

#include <array>

#include "server/Inbox.h"

namespace Vorlane {
namespace {

// All zeros for an account without a row. After a visit, `day` runs from 1 to 7, while `streak`
// goes on across cycles.
struct Progress {
    int cycle = 0, day = 0, streak = 0;
    int64_t lastDay = 0;
};

Progress ProgressOf(Work& work, const std::string& account) {
    const auto row = work.store.Row<int, int, int, int64_t>(
        "SELECT cycle, day, streak, last_day FROM daily WHERE account = ?", account);
    if (!row) return {};
    const auto& [cycle, day, streak, lastDay] = *row;
    return {cycle, day, streak, work.LastDay(lastDay, "UPDATE daily SET last_day = ? WHERE account = ?", account)};
}

std::string CycleName(int cycle) {
    constexpr std::array names{Sent("Content_CycleProgression"), Sent("Content_CycleRecruitment"),
                               Sent("Content_CycleDiscoveries")};
    // Cycle 0 is the welcome; then the three names take turns: cycles 1, 2 and 3 use places 0, 1
    // and 2, and cycle 4 is back at 0.
    return (cycle == 0 ? Sent("Content_CycleWelcome") : names[size_t(cycle - 1) % names.size()]).french;
}

Reward GiftOf(const Work& work, const Progress& progress, int day) {
    Reward gift = work.settings.daily.gifts[size_t(day - 1)];
    // Named by the date on which that day of the cycle falls: if day 3 was on game day 100, day 1
    // gets 98 and day 7 gets 104. The id thus stays the same as the progress moves on.
    gift.id = std::string(DailyGiftId) + GameDay::Name(progress.lastDay - progress.day + day);
    gift.title = CycleName(progress.cycle) + " · Jour " + std::to_string(day) + " sur 7";
    if (day == 7) gift.reason = Sent("Content_SevenDays").french;
    return gift;
}

Progress Next(const Progress& last, int64_t today) {
    const bool missed = last.lastDay != today - 1;
    // Tested before the end of the cycle, so a gap after day 7 repeats the same cycle. A first
    // visit ends up here as well.
    if (missed) return {last.cycle, 1, 1, today};
    if (last.day == 7) return {last.cycle + 1, 1, last.streak + 1, today};
    return {last.cycle, last.day + 1, last.streak + 1, today};
}

}  // namespace

void DailyGifts::Visit(Work& work, const std::string& account) {
    const Progress last = ProgressOf(work, account);
    if (work.Today() <= last.lastDay) return;  // setting a phone's clock back gives no second gift
    const Progress now = Next(last, work.Today());
    work.store.Run("INSERT OR REPLACE INTO daily VALUES (?, ?, ?, ?, ?)", account, now.cycle, now.day, now.streak,
                   now.lastDay);
    Inbox::Put(work, account, GiftOf(work, now, now.day));
}

DailyStatus DailyGifts::Describe(Work& work, const std::string& account) {
    const Progress now = ProgressOf(work, account);
    std::vector<Reward> schedule;
    std::vector<int> received, available;
    for (int day = 1; day <= 7; ++day) {
        schedule.push_back(GiftOf(work, now, day));
        if (day > now.day) continue;
        // A gift that was due and is no longer in the inbox counts as received.
        const auto waiting = Inbox::Find(work, account, schedule.back().id);
        (waiting ? available : received).push_back(day);
        if (waiting) schedule.back() = *waiting;  // the settings may have changed since
    }
    return {.cycle_id = std::to_string(now.cycle),
            .cycle_name = CycleName(now.cycle),
            .day = now.day,
            .streak = now.streak,
            .next_at = GameDay::Start(now.lastDay + 1),
            .now = work.now,
            .schedule = std::move(schedule),
            .received_days = std::move(received),
            .available_days = std::move(available)};
}

}  // namespace Vorlane
