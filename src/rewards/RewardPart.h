#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "protocol/Rewards.h"
#include "ui/Amount.h"

namespace Vorlane {

/// One part of a reward, an amount of a currency or of an item, with its texts and picture.
struct RewardPart {
    std::shared_ptr<Sprite> icon;          // null until it is downloaded
    const CollectionItem* item = nullptr;  // null for money and for items that this version of the game doesn't know
    int amount = 0;
    int xp = 0;        // experience per card, for experience cards
    std::string name;  // empty for money
    Color ink;
    std::optional<Currency> currency;  // set for money

    CollectionRarity Rarity() const { return item ? item->rarity : CollectionRarity::Common; }
    /// Money first, then players from goalkeeper to attackers, then other items by name.
    static std::vector<RewardPart> Of(const Reward& reward);

    /// "200", "1 × 400", "2 × Zibi"
    std::string Text() const;
    /// Shows the kingdom's emblem if there is no picture; a player's picture replaces it once it has loaded.
    void AddPicture(Component& parent, Place place, Color tint = Color::White) const;
    /// Picture and text side by side.
    void AddLine(Component& parent, Place place, float size, Align align) const;
};

}  // namespace Vorlane
