#pragma once
#include "server/Work.h"

namespace Vorlane {

/// Deletes expired data once per game day, in steps small enough not to delay calls.
class Tidying {
public:
    /// `forStrangers`: see ServerOptions.
    explicit Tidying(bool forStrangers) : forStrangers(forStrangers) {}

    void Step(Work& work, double clock);

private:
    bool GoOn(Work& work);
    bool DeleteUnusedAccounts(Work& work);

    bool forStrangers;
    int64_t day = 0;
    size_t task = 0;  // number of tasks done today
    double next = 0;
    std::string lastAccount;
    int64_t lastSeen = 0;
};

}  // namespace Vorlane
