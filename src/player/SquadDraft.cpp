/*
 * Holds the squad during editing: places keeps removed cards in their slots, removed marks them,
 * and Edited derives cards from the two. Add fills a freed slot and starts Save once the squad is
 * complete; saving blocks edits until the collection has answered.
 */
#include "player/SquadDraft.h"

#include <algorithm>
#include <ranges>

namespace Vorlane {

SquadDraft::SquadDraft() {
    Reset();
    The<CollectionService>().Changed.Add(this, &SquadDraft::FollowCollection);
    The<BackendSession>().AccountChanged.Add(this, &SquadDraft::Reset);
}

bool SquadDraft::Contains(const std::string& id) const {
    return std::ranges::find(cards, id) != cards.end();
}

void SquadDraft::Add(const PlayerCard& card) {
    const auto verdict = SquadRules::CanAdd(The<CollectionService>().Current(), cards, &card);
    if (saving || verdict != SquadRules::Verdict::Ok) return;
    const std::string replaced = ReplacedBy(card);
    if (replaced.empty())
        places.push_back(card.id);
    else
        *std::ranges::find(places, replaced) = card.id;
    // The slot is taken again. With places {a, b, c} and removed {b}, adding d gives {a, d, c} and
    // an empty removed.
    std::erase(removed, replaced);
    Edited();
    if (Complete()) Save();
}

/// The removed card whose place the new one takes; empty when none was removed.
std::string SquadDraft::ReplacedBy(const PlayerCard& card) const {
    // A returning card must get its own slot back; in another one it would stand in places twice.
    if (std::ranges::find(removed, card.id) != removed.end()) return card.id;
    const auto lastFirst = removed | std::views::reverse;
    const auto sameRole = std::ranges::find_if(lastFirst, [&](const std::string& id) {
        const PlayerCard* before = CollectionCatalog::FindPlayer(id);
        return before && before->role == card.role;
    });
    return sameRole != lastFirst.end() ? *sameRole : removed.empty() ? "" : removed.back();
}

void SquadDraft::Remove(const PlayerCard& card) {
    if (saving || !Contains(card.id)) return;
    removed.push_back(card.id);
    Edited();
}

void SquadDraft::Edited() {
    cards = places;
    std::erase_if(cards, [this](const std::string& id) { return std::ranges::find(removed, id) != removed.end(); });
    Changed();
}

void SquadDraft::Reset() {
    places = saved = The<CollectionService>().Squad();
    removed.clear();
    Edited();
}

/// The collection was read again: an incomplete squad stays as it is, unless another phone has saved a new one.
void SquadDraft::FollowCollection() {
    if (!saving && (cards.empty() || Complete() || saved != The<CollectionService>().Squad())) Reset();
}

Task<> SquadDraft::Save() {
    saving = true;
    co_await The<CollectionService>().SetSquad(SquadRules::Arrange(cards)).Ended();
    saving = false;
    // Runs whatever the outcome was, and catches up on collection changes that FollowCollection
    // ignored during the save.
    Reset();
}

}  // namespace Vorlane
