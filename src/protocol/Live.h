#pragma once
// Texts of the live channel, one JSON object each. What the phone asks says what in "do", and under which number it
// wants its answer; what the server tells by itself says what in "on".

#include <cstdint>
#include <optional>
#include <string>

#include "protocol/Social.h"

namespace Vorlane {

struct LiveRequest {
    std::string action;  // "do"
    int64_t id = 0;      // 0: nobody waits for an answer

    template <class V>
    void VisitFields(V&& visit) {
        visit("do", action);
        visit("id", id);
    }
    template <class V>
    void VisitFields(V&& visit) const {
        visit("do", action);
        visit("id", id);
    }
};

/// Answers the message of that number. A search is told its ticket, a join its match.
struct LiveAnswer {
    int64_t re = 0;
    bool ok = false;
    std::string error;
    std::optional<std::string> ticket, match;

    VORLANE_RECORD(re, ok, error, ticket, match)
};

struct LiveNotice {
    std::string on = "notice";
    Notice notice;

    VORLANE_RECORD(on, notice)
};

}  // namespace Vorlane
