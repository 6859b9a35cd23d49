#pragma once
#include <string>

#include "cards/PlayerCollection.h"
#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// What players own. The first look at a collection puts the five starters into it.
struct Collections {
    static PlayerCollection Of(Work& work, const std::string& account);

    struct Gain {
        bool isNew = false;
        int xp = 0;      // what a card that was owned already learned from its double
        int tokens = 0;  // or brought, when it can't learn any more
    };
    /// `why` and `ref` are for the ledger, in case it becomes tokens.
    static Gain Give(Work& work, const std::string& account, const ItemCount& item, const std::string& why,
                     const std::string& ref);
};

}  // namespace Vorlane
