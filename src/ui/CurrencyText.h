#pragma once
#include <string>

#include "ui/Amount.h"

namespace Vorlane {

/// Amounts of money within texts: the digits in threes, then the currency's picture in place of its word. For labels
/// that have tags on.
class CurrencyText {
public:
    static std::string Write(Currency currency, int64_t amount);
    /// What follows an amount: the picture, but for draw tokens the word.
    static std::string Sign(Currency currency, int64_t amount);

    /// "Gagne 120 pièces" and "Billets : 3", in every language of the game, with pictures for the words.
    static std::string Format(const std::string& text);
    /// The same without pictures: "Gagne 120".
    static std::string WithoutUnits(const std::string& text);
    /// From here on, all labels with tags show their texts through Format.
    static void Install();
};

}  // namespace Vorlane
