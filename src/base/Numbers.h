#pragma once
#include <cstdint>
#include <string>

namespace Vorlane {

/// Groups digits in threes: "12 450".
std::string GroupDigits(int64_t value);

}  // namespace Vorlane
