#pragma once
#include "player/CollectionService.h"

namespace Vorlane {

/// The squad while the player edits it: The<SquadDraft>(). It is saved as soon as it is complete; an incomplete one is
/// dropped when the player leaves the screen. A new card takes the place of a removed one, if possible of the same
/// role, so that the others keep their places.
class SquadDraft : public Tracked {
public:
    SquadDraft();

    const std::vector<std::string>& Cards() const { return cards; }
    bool Contains(const std::string& id) const;
    bool Complete() const { return SquadRules::IsComplete(cards); }
    bool Unsaved() const { return cards != The<CollectionService>().Squad(); }
    bool Saving() const { return saving; }

    /// Ignored while the squad is being saved, or when the rules forbid it.
    void Add(const PlayerCard& card);
    void Remove(const PlayerCard& card);
    /// Back to the saved squad.
    void Reset();

    Event<> Changed;

private:
    void FollowCollection();
    Task<> Save();
    void Edited();
    std::string ReplacedBy(const PlayerCard& card) const;

    std::vector<std::string> saved;  // the squad that is being changed
    std::vector<std::string> cards;
    std::vector<std::string> places;   // the same, with removed cards still in their old places
    std::vector<std::string> removed;  // the latest last
    bool saving = false;
};

}  // namespace Vorlane
