/*
 * Converts between calendar days and Unix seconds, in UTC. ToUnixSeconds is also the check for
 * validity: IsWithin compares through it, so an impossible date throws there instead of being put
 * in some order.
 */
#include "base/LocalDate.h"

#include <fmt/format.h>

#include <chrono>
#include <stdexcept>

namespace Vorlane {

namespace chrono = std::chrono;

LocalDate LocalDate::From(int64_t unixSeconds) {
    const chrono::sys_seconds moment{chrono::seconds(unixSeconds)};
    // Rounds down, also before 1970: -1 gives 1969-12-31.
    const chrono::year_month_day date(chrono::floor<chrono::days>(moment));
    return {int(date.year()), int(unsigned(date.month())), int(unsigned(date.day()))};
}

int64_t LocalDate::ToUnixSeconds() const {
    const chrono::year_month_day date{chrono::year(year), chrono::month(unsigned(month)), chrono::day(unsigned(day))};
    // The year is checked as the int it was, since chrono::year can't hold every int. A default
    // LocalDate, with month 0, throws too.
    if (!date.ok() || year < 1 || year > 9999) throw std::out_of_range("no such day: " + ToString());
    return chrono::seconds(chrono::sys_days(date).time_since_epoch()).count();
}

std::string LocalDate::ToString() const {
    return fmt::format("{:04}-{:02}-{:02}", year, month, day);
}

bool LocalDate::IsWithin(const LocalDate& date, const LocalDate& first, const LocalDate& last) {
    const int64_t day = date.ToUnixSeconds();
    return first.ToUnixSeconds() <= day && day <= last.ToUnixSeconds();
}

}  // namespace Vorlane
