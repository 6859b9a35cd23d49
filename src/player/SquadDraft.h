#pragma once
#include "player/CollectionService.h"

namespace Vorlane {

/// The squad while the player is changing it: The<SquadDraft>(). Once it is complete it is saved at once; until then it
/// is nobody's business but this one's, and a screen that is left drops it. A card takes the place of the last one that
/// was taken out, so that everybody else keeps theirs.
class SquadDraft : public Tracked {
public:
    SquadDraft();

    const std::vector<std::string>& Cards() const { return cards; }
    bool Contains(const std::string& id) const;
    bool Complete() const { return SquadRules::IsComplete(cards); }
    bool Unsaved() const { return cards != The<CollectionService>().Squad(); }
    bool Saving() const { return saving; }

    /// Nothing happens while it is being saved, or when the rules are against it.
    void Add(const PlayerCard& card);
    void Remove(const PlayerCard& card);
    /// Back to the saved squad.
    void Reset();

    Event<> Changed;

private:
    void Follow();
    Task<> Save();

    std::vector<std::string> cards;
    int gap = -1;  // where the last card was taken out
    bool saving = false;
};

}  // namespace Vorlane
