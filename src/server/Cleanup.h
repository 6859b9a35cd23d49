#pragma once
#include "server/DateSteps.h"
#include "server/Work.h"

namespace Vorlane {

/// Deletes expired data once per game day, in steps small enough not to delay calls. On a public server, it waits after
/// a step of the date.
class Cleanup {
public:
    /// `isPublic`: see ServerOptions.
    explicit Cleanup(bool isPublic) : isPublic(isPublic) {}

    /// Call it often; `clock` is a steady one, in seconds.
    void Step(Work& work, double clock);

private:
    bool MayContinue(const Work& work) const;
    bool ContinueTask(Work& work);
    bool DeleteAccountsUsedOnce(Work& work);
    bool DeleteOldAccount(Work& work);
    void LogDeletedAccounts();

    bool isPublic;
    DateSteps date;
    int deletedAccounts = 0;  // since the last line in the log
    int64_t day = 0;
    size_t task = 0;  // number of tasks done today
    double nextStepAt = 0;
    std::string lastAccount;  // the last unused account that was checked
    int64_t lastSeen = 0;     // when it was last used
};

}  // namespace Vorlane
