#pragma once
#include <string>

#include "protocol/Wallet.h"
#include "server/Work.h"

namespace Vorlane {

struct Money {
    int pieces = 0, billets = 0, jetons = 0;

    /// For prices, which have a single currency.
    int Amount() const { return pieces + billets + jetons; }
};

/// What players have to spend. Every change is written into the ledger, which keeps it for a year.
struct Wallets {
    static Money Of(Work& work, const std::string& account);
    static void Earn(Work& work, const std::string& account, Money money, const std::string& why,
                     const std::string& ref);
    /// Refuses with "not_enough".
    static void Pay(Work& work, const std::string& account, Money price, const std::string& why,
                    const std::string& ref);
    /// What the player has earned with matches today.
    struct Income {
        int64_t day = 0;
        int pieces = 0, wins = 0;
    };
    static Income TodaysIncome(Work& work, const std::string& account);
    /// The whole wallet, which phones expect in every answer.
    static WalletState Describe(Work& work, const std::string& account);
    /// Refuses with "price_changed" and the right price, because the player saw another one.
    static WalletState PriceChanged(Work& work, const std::string& account, int price);
};

}  // namespace Vorlane
