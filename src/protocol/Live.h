#pragma once
// Messages of the live channel, one JSON object each. A phone's request has its name in "do" and a number in "id",
// which the answer repeats in "re". What the server sends by itself has its name in "on".

#include <cstdint>
#include <optional>
#include <string>

#include "protocol/Social.h"

namespace Vorlane {

struct LiveRequest {
    std::string action;  // "do"
    int64_t id = 0;      // 0: no answer wanted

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

/// Answers the request whose "id" is `re`. A search gets its ticket, a join its match.
struct LiveAnswer {
    int64_t re = 0;
    bool ok = false;
    std::string error;
    std::optional<std::string> ticket, match;

    VORLANE_RECORD(re, ok, error, ticket, match)
};

/// The answer of "live_state": whether another phone of this account has the live channel, and whether a search or
/// match needs it. The caller's own channel doesn't count: the server may not have noticed yet that it is dead.
struct LiveState {
    bool open = false, busy = false;

    VORLANE_RECORD(open, busy)
};

struct LiveNotice {
    std::string on = "notice";
    Notice notice;

    VORLANE_RECORD(on, notice)
};

}  // namespace Vorlane
