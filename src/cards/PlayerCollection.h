#pragma once
// What one player owns, as the server keeps it and sends it: how many of each item, how far each card has come, the
// saved squad and what is worn. Rules that depend on the owner take this record, so the server asks them the same way
// as the game does.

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

    /// What everybody begins with.
    static PlayerCollection Starters();

    int QuantityOf(std::string_view id) const;  // at least 1 of what everybody owns
    bool Has(std::string_view id) const { return QuantityOf(id) > 0; }
    void SetQuantity(std::string_view id, int quantity);
    int XpOf(std::string_view card) const;
    void SetXp(std::string_view card, int value);
    std::optional<Match::PionTalent> TalentOf(std::string_view card) const;  // none before it was owned
    Match::PionTraining TrainingOf(std::string_view card) const;

    /// What a shelf shows: unreleased items only when they are owned.
    std::vector<const CollectionItem*> Shelf(CollectionSpace space) const;

    VORLANE_RECORD(items, squad, formation, xp, talents, training, equipped)
};

}  // namespace Vorlane
