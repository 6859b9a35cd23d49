#pragma once
#include <string>

#include "cards/PlayerCollection.h"
#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// What players own. The first read adds the five starter cards.
struct Collections {
    static PlayerCollection Of(Work& work, const std::string& account);

    struct Gain {
        bool isNew = false;
        int xp = 0;      // experience from a duplicate, for the card already owned
        int tokens = 0;  // instead of `xp` when that card has the maximum
    };
    /// `why` and `ref` go into the ledger when a duplicate becomes tokens.
    static Gain Give(Work& work, const std::string& account, const ItemCount& item, const std::string& why,
                     const std::string& ref);
};

}  // namespace Vorlane
