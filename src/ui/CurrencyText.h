#pragma once
#include <string>

#include "ui/Amount.h"

namespace Vorlane {

/// Formats currency amounts in texts: digits in groups of three, then the currency's icon instead of its name. The
/// label must have tags enabled.
class CurrencyText {
public:
    static std::string Write(Currency currency, int64_t amount);
    /// The unit after an amount: an icon, except for draw tokens, which are written as a word.
    static std::string Sign(Currency currency, int64_t amount);

    /// Replaces currency names by icons, in every language of the game: "Gagne 120 pièces", "Billets : 3".
    static std::string Format(const std::string& text);
    /// Makes every label with tags pass its text through Format.
    static void Install();
};

}  // namespace Vorlane
