#pragma once
// Texts of the live channel that belong to no match.

#include <cstdint>
#include <string>

#include "protocol/Social.h"

namespace Vorlane {

/// Answers the message of that number.
struct LiveAnswer {
    int64_t re = 0;
    bool ok = false;
    std::string error;

    VORLANE_RECORD(re, ok, error)
};

struct LiveNotice {
    std::string on = "notice";
    Notice notice;

    VORLANE_RECORD(on, notice)
};

}  // namespace Vorlane
