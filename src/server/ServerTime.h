#pragma once
#include <cstdint>
#include <string>

#include "protocol/GameDay.h"

namespace Vorlane {

/// "2026-03-14T18:05:09Z"
std::string Iso8601(int64_t unixSeconds);

}  // namespace Vorlane
