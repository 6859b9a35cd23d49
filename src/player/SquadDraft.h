#pragma once
#include "player/CollectionService.h"

namespace Vorlane {

/// The squad while the player is changing it: The<SquadDraft>(). Once it is complete it is saved at once; until then it
/// is nobody's business but this one's, and a screen that is left drops it. A new card takes the
/// place of one that was taken out, if possible of one with its own role, so that everybody else keeps theirs.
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
    void Edited();
    std::string HoleFor(const PlayerCard& card) const;

    std::vector<std::string> cards;
    std::vector<std::string> places;  // the same, and in their old places the cards that were taken out
    std::vector<std::string> out;     // the last one taken out is the last here
    bool saving = false;
};

}  // namespace Vorlane
