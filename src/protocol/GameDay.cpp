#include "protocol/GameDay.h"

#include <fmt/format.h>

#include <chrono>

namespace Vorlane {

std::string GameDay::Name(int64_t day) {
    const std::chrono::year_month_day date{std::chrono::sys_days{std::chrono::days(day)}};
    return fmt::format("{:04}-{:02}-{:02}", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

}  // namespace Vorlane
