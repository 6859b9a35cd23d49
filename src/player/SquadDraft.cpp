#include "player/SquadDraft.h"

#include <algorithm>

namespace Vorlane {

SquadDraft::SquadDraft() {
    Reset();
    The<CollectionService>().Changed.Add(this, &SquadDraft::Follow);
    The<BackendSession>().AccountForgotten.Add(this, &SquadDraft::Reset);
}

bool SquadDraft::Contains(const std::string& id) const {
    return std::ranges::find(cards, id) != cards.end();
}

void SquadDraft::Add(const PlayerCard& card) {
    const auto verdict = SquadRules::CanAdd(The<CollectionService>().Current(), cards, &card);
    if (saving || verdict != SquadRules::Verdict::Ok) return;
    const bool fits = gap >= 0 && gap <= int(cards.size());
    cards.insert(fits ? cards.begin() + gap : cards.end(), card.id);
    gap = -1;
    Changed();
    if (Complete()) Save();
}

void SquadDraft::Remove(const PlayerCard& card) {
    const auto place = std::ranges::find(cards, card.id);
    if (saving || place == cards.end()) return;
    gap = int(place - cards.begin());
    cards.erase(place);
    Changed();
}

void SquadDraft::Reset() {
    cards = The<CollectionService>().Squad();
    gap = -1;
    Changed();
}

/// The collection was read anew: half a squad under way stays.
void SquadDraft::Follow() {
    if (!saving && (cards.empty() || Complete())) Reset();
}

Task<> SquadDraft::Save() {
    saving = true;
    co_await The<CollectionService>().SetSquad(SquadRules::Arrange(cards)).Ended();
    saving = false;
    Reset();
}

}  // namespace Vorlane
