#pragma once
#include "backend/Service.h"
#include "cards/SquadRules.h"

namespace Vorlane {

/// What the player owns, and everything that changes it: The<CollectionService>(). What was last known stays on the
/// phone: without a server, the player still sees the cards and plays with them.
class CollectionService : public Service<PlayerCollection> {
public:
    CollectionService();

    Task<Outcome> EnsureLoaded();

    const std::vector<std::string>& Squad() const { return Current().squad; }
    /// Always the label of a standard formation.
    const std::string& Formation() const { return Current().formation; }
    /// What is worn of a space, its default included; empty when there is nothing to wear.
    std::string EquippedOf(CollectionSpace space) const;

    struct Count {
        int owned = 0, all = 0;
    };
    Count Progress(CollectionSpace space) const;

    /// An empty id takes off what is worn.
    Task<Outcome> Equip(CollectionSpace space, std::string id);
    /// `formation` empty: as it is.
    Task<Outcome> SetSquad(std::vector<std::string> cards, std::string formation = "");
    /// Spends some of a stacked item on a card.
    Task<Outcome> Use(std::string id, int quantity, std::string card);
    /// What another call has just brought: shown at once, then read anew.
    void Received(const std::vector<std::string>& ids);

private:
    Task<Reply<PlayerCollection>> Read() override;
    void Forgotten() override;
    void Recall();
    void Remember();
};

}  // namespace Vorlane
