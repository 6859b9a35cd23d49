/*
 * Splits Unix seconds into whole days, which GameDay::Name writes as the date, and the time of
 * day.
 */
#include "server/ServerTime.h"

#include <fmt/format.h>

namespace Vorlane {

std::string Iso8601(int64_t unixSeconds) {
    const int64_t day = unixSeconds / GameDay::Seconds, second = unixSeconds % GameDay::Seconds;
    return fmt::format("{}T{:02}:{:02}:{:02}Z", GameDay::Name(day), second / 3600, second / 60 % 60, second % 60);
}

}  // namespace Vorlane
