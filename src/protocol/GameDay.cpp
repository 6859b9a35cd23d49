/*
 * Names a game day after the UTC midnight one hour past its Start().
 */
#include "protocol/GameDay.h"

#include "base/LocalDate.h"

namespace Vorlane {

std::string GameDay::Name(int64_t day) {
    return LocalDate::From(day * Seconds).ToString();
}

}  // namespace Vorlane
