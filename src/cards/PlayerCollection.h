#pragma once
// What one player owns, in the server's format: quantities of items, the cards' progress, the saved squad and the skins
// in use. Rules that depend on the owner take this record, so game and server share them.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "cards/Catalogue.h"
#include "protocol/Collection.h"

namespace Vorlane {

struct PlayerCollection {
    std::vector<ItemCount> items;
    std::vector<std::string> squad;
    std::string formation;
    std::vector<CardXp> xp;
    std::vector<CardTalents> talents;
    std::vector<CardTraining> training;
    EquippedSet equipped;

    /// What every new player has.
    static PlayerCollection Starters();

    int QuantityOf(std::string_view id) const;  // at least 1 for items that everybody owns
    bool Has(std::string_view id) const { return QuantityOf(id) > 0; }
    void SetQuantity(std::string_view id, int quantity);
    int XpOf(std::string_view card) const;
    void SetXp(std::string_view card, int value);
    std::optional<Match::PionTalent> TalentOf(std::string_view card) const;  // none for a card that was never owned
    Match::PionTraining TrainingOf(std::string_view card) const;

    /// The items of a space to show; unreleased ones only when they are owned.
    std::vector<const CollectionItem*> Shelf(CollectionSpace space) const;

    VORLANE_RECORD(items, squad, formation, xp, talents, training, equipped)
};

}  // namespace Vorlane
