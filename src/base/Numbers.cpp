/*
 * Inserts spaces from the right, so positions further left stay valid; `sign` keeps "-123" whole.
 */
#include "base/Numbers.h"

namespace Vorlane {

std::string GroupDigits(int64_t value) {
    std::string digits = std::to_string(value);
    const int sign = value < 0;
    for (int at = int(digits.size()) - 3; at > sign; at -= 3) digits.insert(size_t(at), 1, ' ');
    return digits;
}

}  // namespace Vorlane
