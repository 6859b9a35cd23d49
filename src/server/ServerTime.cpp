#include "server/ServerTime.h"

#include <fmt/format.h>

#include <chrono>

namespace Vorlane {

std::string GameDay::Name(int64_t day) {
    const std::chrono::year_month_day date{std::chrono::sys_days{std::chrono::days(day)}};
    return fmt::format("{:04}-{:02}-{:02}", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

std::string Iso8601(int64_t unixSeconds) {
    const int64_t day = unixSeconds / GameDay::Seconds, second = unixSeconds % GameDay::Seconds;
    return fmt::format("{}T{:02}:{:02}:{:02}Z", GameDay::Name(day), second / 3600, second / 60 % 60, second % 60);
}

}  // namespace Vorlane
