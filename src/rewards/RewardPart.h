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

/// One thing out of a reward, in words and pictures: so much of a currency, or of an item.
struct RewardPart {
    std::shared_ptr<Sprite> icon;          // null until it is downloaded
    const CollectionItem* item = nullptr;  // null for money, and for what this version of the game doesn't know
    int amount = 0;
    int xp = 0;        // what each gives, of experience cards
    std::string name;  // of items, and of what its picture doesn't explain
    Color ink;
    std::optional<Currency> currency;  // of money

    CollectionRarity Rarity() const { return item ? item->rarity : CollectionRarity::Common; }
    /// Money first, then players from the goal to the front, then the rest by name.
    static std::vector<RewardPart> Of(const Reward& reward);

    /// "200", "1 × 400", "2 × Zibi"
    std::string Text() const;
    /// What has no picture yet shows its kingdom's sign, and a player's face once it has come.
    void AddPicture(Component& parent, Place place, Color tint = Color::White) const;
    /// Picture and text side by side, as large as the place is high.
    void AddLine(Component& parent, Place place, float size, Align align) const;
};

}  // namespace Vorlane
