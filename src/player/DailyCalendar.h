#pragma once
#include <vector>

#include "protocol/Rewards.h"

namespace Vorlane {

/// What an older server keeps of the daily gifts in the player's storage.
struct StoredDaily {
    std::string last;  // the game day of the last gift
    int streak = 0;

    VORLANE_RECORD(last, streak)
};

/// The week of gifts, read with care: older servers leave out parts of it, and the inbox then says the rest.
struct DailyCalendar {
    /// Whether gifts can be claimed by it. Otherwise the calendar can only be looked at.
    static bool IsComplete(const DailyStatus& status);
    /// Works out which days were received and which wait, unless the server has told both.
    static void FillDays(DailyStatus& status, const std::vector<Reward>& pending);
    static DailyStatus OfOlderServer(const std::vector<StoredDaily>& stored, const std::vector<Reward>& pending,
                                     int64_t now);
};

}  // namespace Vorlane
