/*
 * Answers questions about one player's belongings by joining the saved record with the catalogue,
 * which must be loaded first. The getters find entries through FindEntry, so they agree on which
 * duplicate counts. A card without an entry has no experience, talent or training.
 */
#include "cards/PlayerCollection.h"

#include <algorithm>

namespace Vorlane {

/// If an id has several entries, the last one counts.
template <class Entries>
static auto FindEntry(Entries& entries, std::string_view id) -> decltype(entries.data()) {
    // An empty id matches nothing, even an entry whose own id is empty.
    if (id.empty()) return nullptr;
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
        if (entry->id == id) return &*entry;
    return nullptr;
}

PlayerCollection PlayerCollection::Starters() {
    PlayerCollection owned{.formation = "2-2"};
    for (const PlayerCard* card : CollectionCatalog::StarterSquad()) {
        owned.items.push_back({card->id, 1});
        owned.squad.push_back(card->id);
    }
    return owned;
}

int PlayerCollection::QuantityOf(std::string_view id) const {
    const ItemCount* entry = FindEntry(items, id);
    const int quantity = entry ? entry->qty : 0;
    const CollectionItem* item = CollectionCatalog::Find(id);
    // An item that everybody owns counts as 1 without an entry, while a saved quantity of 3 stays
    // 3.
    return item && item->availableByDefault ? std::max(quantity, 1) : quantity;
}

void PlayerCollection::SetQuantity(std::string_view id, int quantity) {
    // Removes all duplicates, since an older one would otherwise count again. Zero or less leaves
    // no entry.
    std::erase_if(items, [&](const ItemCount& entry) { return entry.id == id; });
    if (quantity > 0) items.push_back({std::string(id), quantity});
}

int PlayerCollection::XpOf(std::string_view card) const {
    const CardXp* entry = FindEntry(xp, card);
    return entry ? entry->xp : 0;
}

void PlayerCollection::SetXp(std::string_view card, int value) {
    // Changes the same entry that XpOf reads.
    if (CardXp* entry = FindEntry(xp, card))
        entry->xp = value;
    else
        xp.push_back({std::string(card), value});
}

std::optional<Match::PionTalent> PlayerCollection::TalentOf(std::string_view card) const {
    const CardTalents* entry = FindEntry(talents, card);
    // Five values are read below, so a shorter list counts as no talent.
    if (!entry || entry->iv.size() < 5) return {};
    const auto& iv = entry->iv;
    return Match::PionTalent{iv[0], iv[1], iv[2], iv[3], iv[4], Match::PionTemperament(entry->t)};
}

Match::PionTraining PlayerCollection::TrainingOf(std::string_view card) const {
    const CardTraining* entry = FindEntry(training, card);
    if (!entry || entry->ev.size() < 5) return {};
    const auto& ev = entry->ev;
    return {ev[0], ev[1], ev[2], ev[3], ev[4]};
}

std::vector<const CollectionItem*> PlayerCollection::Shelf(CollectionSpace space) const {
    auto shelf = CollectionCatalog::Of(space);
    std::erase_if(shelf, [this](const CollectionItem* item) { return item->draft && !Has(item->id); });
    return shelf;
}

}  // namespace Vorlane
