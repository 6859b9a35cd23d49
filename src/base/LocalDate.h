#pragma once
#include <compare>
#include <cstdint>
#include <string>

#include "base/Json.h"

namespace Vorlane {

/// A calendar day without a time zone, such as a birthday or the end of a season.
struct LocalDate {
    int year = 0, month = 0, day = 0;

    static LocalDate From(int64_t unixSeconds);
    /// Its first second in UTC. Throws std::out_of_range for an invalid date.
    int64_t ToUnixSeconds() const;
    std::string ToString() const;  // "1987-06-04"
    /// Both ends are included. Throws for invalid dates.
    static bool IsWithin(const LocalDate& date, const LocalDate& first, const LocalDate& last);

    auto operator<=>(const LocalDate&) const = default;
    VORLANE_RECORD(year, month, day)
};

}  // namespace Vorlane
