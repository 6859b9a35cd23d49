#pragma once
#include <vector>

#include "protocol/Rewards.h"

namespace Vorlane {

/// What an older server stores for the daily gifts.
struct StoredDaily {
    std::string last;  // the game day of the last gift
    int streak = 0;

    VORLANE_RECORD(last, streak)
};

/// Completes the week of gifts: older servers leave out parts of it, which follow from the pending rewards.
struct DailyCalendar {
    /// Whether gifts can be claimed. If not, the calendar is only shown.
    static bool IsComplete(const DailyStatus& status);
    /// Works out which days were received and which can be claimed, unless the server has sent both.
    static void FillDays(DailyStatus& status, const std::vector<Reward>& pending);
    static DailyStatus OfOlderServer(const std::vector<StoredDaily>& stored, const std::vector<Reward>& pending,
                                     int64_t now);
};

}  // namespace Vorlane
