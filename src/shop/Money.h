#pragma once
#include "player/Wallet.h"
#include "ui/Amount.h"

namespace Vorlane {

/// How a means of payment is pictured.
inline Currency CurrencyOf(Pay pay) {
    return pay == Pay::Billets ? Currency::Tickets : pay == Pay::Jetons ? Currency::Tokens : Currency::Coins;
}

}  // namespace Vorlane
