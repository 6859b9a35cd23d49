#pragma once
#include <compare>
#include <cstdint>
#include <string>

#include "base/Json.h"

namespace Vorlane {

/// A day of the calendar, wherever one is: a birthday, the end of a season.
struct LocalDate {
    int year = 0, month = 0, day = 0;

    static LocalDate From(int64_t unixSeconds);
    /// Its first second by UTC. Throws std::out_of_range for a day that no calendar has.
    int64_t ToUnixSeconds() const;
    std::string ToString() const;  // "1987-06-04"
    /// Both ends count. Throws for days that no calendar has.
    static bool IsWithin(const LocalDate& date, const LocalDate& first, const LocalDate& last);

    auto operator<=>(const LocalDate&) const = default;
    VORLANE_RECORD(year, month, day)
};

}  // namespace Vorlane
