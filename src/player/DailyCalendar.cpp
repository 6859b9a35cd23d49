/*
 * Works out the state of each day in the week of gifts by looking for its gift among the pending
 * rewards. `FillDays` does this for a status that lacks the lists, and `OfOlderServer` builds the
 * whole status from the stored streaks and the usual week.
 */
#include "player/DailyCalendar.h"

#include <algorithm>

#include "protocol/GameDay.h"

namespace Vorlane {
namespace {

void SortDays(DailyStatus& status, const std::vector<Reward>& pending, int64_t today) {
    status.received_days.emplace();
    status.available_days.emplace();
    for (int day = 1; day <= status.day; ++day) {
        // Counts back from today, which is day `status.day`: on day 3, day 1 was two game days
        // ago. A gift that is still pending can be claimed; otherwise it counts as received.
        const std::string id = std::string(DailyGiftId) + GameDay::Name(today - status.day + day);
        const bool waits = std::ranges::find(pending, id, &Reward::id) != pending.end();
        (waits ? status.available_days : status.received_days)->push_back(day);
    }
}

std::vector<Reward> UsualWeek() {
    // Must keep seven entries, as `IsComplete` requires.
    return {{.pieces = 50},
            {.pieces = 80},
            {.pieces = 120},
            {.billets = 10},
            {.pieces = 200},
            {.billets = 20},
            {.pieces = 300, .jetons = 1}};
}

}  // namespace

bool DailyCalendar::IsComplete(const DailyStatus& status) {
    return status.day >= 1 && status.day <= 7 && status.next_at > 0 && status.schedule && status.schedule->size() == 7;
}

void DailyCalendar::FillDays(DailyStatus& status, const std::vector<Reward>& pending) {
    if (status.day < 1 || status.day > 7 || status.next_at < 1) return;
    // `next_at` lies in the game day after the current one, hence the 1 subtracted.
    if (!status.received_days || !status.available_days) SortDays(status, pending, GameDay::Of(status.next_at) - 1);
}

DailyStatus DailyCalendar::OfOlderServer(const std::vector<StoredDaily>& stored, const std::vector<Reward>& pending,
                                         int64_t now) {
    const int64_t today = GameDay::Of(now);
    DailyStatus status{.next_at = GameDay::Start(today + 1), .now = now, .schedule = UsualWeek()};
    const auto current = std::ranges::find_if(
        stored, [&](const StoredDaily& daily) { return daily.last == GameDay::Name(today) && daily.streak >= 1; });
    if (current != stored.end()) {
        // The streak runs on past a week, but the calendar starts again: a streak of 7 is day 7, 8
        // is day 1 and 9 is day 2.
        status.day = (current->streak - 1) % 7 + 1;
        status.streak = current->streak;
    }
    SortDays(status, pending, today);
    return status;
}

}  // namespace Vorlane
