#pragma once

namespace Vorlane {

/// How long the server keeps data of players. The legal pages name these times.
struct KeptData {
    static constexpr int AccountYears = 2;   // without a visit
    static constexpr int UsedOnceDays = 60;  // accounts used on one day only
    static constexpr int StatisticsDays = 90;
    static constexpr int ResultDays = 7;  // of online matches
};

}  // namespace Vorlane
