#pragma once

namespace Vorlane {

/// How long the server keeps data of players. The privacy page names these times.
struct KeptData {
    static constexpr int AccountYears = 2;   // without a visit
    static constexpr int UsedOnceDays = 60;  // accounts used on one day only
    static constexpr int StatisticsDays = 90;
};

}  // namespace Vorlane
