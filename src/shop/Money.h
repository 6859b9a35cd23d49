#pragma once
#include "player/Wallet.h"
#include "ui/Amount.h"

namespace Vorlane {

/// The currency that belongs to a means of payment.
inline Currency CurrencyOf(Pay pay) {
    return pay == Pay::Billets ? Currency::Billets : pay == Pay::Jetons ? Currency::Jetons : Currency::Pieces;
}

}  // namespace Vorlane
