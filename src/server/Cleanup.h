#pragma once
#include "server/Work.h"

namespace Vorlane {

/// Deletes expired data once per game day, in steps small enough not to delay calls.
class Cleanup {
public:
    /// `isPublic`: see ServerOptions.
    explicit Cleanup(bool isPublic) : isPublic(isPublic) {}

    /// Call it often; `clock` is a steady one, in seconds.
    void Step(Work& work, double clock);

private:
    bool ContinueTask(Work& work);
    bool DeleteAccountsUsedOnce(Work& work);
    bool DeleteOldAccount(Work& work);

    bool isPublic;
    int64_t day = 0;
    size_t task = 0;  // number of tasks done today
    double nextStepAt = 0;
    std::string lastAccount;  // the last unused account that was checked
    int64_t lastSeen = 0;     // when it was last used
};

}  // namespace Vorlane
