#pragma once
#include "backend/Service.h"
#include "cards/SquadRules.h"
#include "engine/TaskTools.h"
#include "protocol/Collection.h"

namespace Vorlane {

/// What the player owns, and everything that changes it: The<CollectionService>(). What was last known stays on the
/// phone: without a server, the player still sees the cards and plays with them.
class CollectionService : public Service<PlayerCollection> {
public:
    CollectionService();

    Task<Outcome> EnsureLoaded();
    /// For a new player, who may lose the network before the server has told what it gives everybody.
    void BeginWithStarters();

    /// The squad as the player last wanted it, also while the server is still saving it: what screens show and matches
    /// play with.
    const std::vector<std::string>& Squad() const { return wanted ? wanted->squad : Current().squad; }
    /// The same for the formation: always the label of a standard one.
    const std::string& Formation() const { return wanted ? wanted->formation : Current().formation; }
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
    Event<Outcome> SquadSaved;  // well or not: afterwards it is the squad that the server has
    /// Spends some of a stacked item on a card. Asked again after a lost answer, it is spent once.
    Task<Outcome> Use(std::string id, int quantity, std::string card);
    bool Using() const { return use.Valid() && !use.Done(); }
    /// What another call has just brought: shown at once, then read anew.
    void Received(const std::vector<std::string>& ids);

private:
    Task<Reply<PlayerCollection>> Read() override;
    void Forgotten() override;
    Task<Outcome> SaveSquad(std::vector<std::string> cards, std::string formation);
    template <class Question>
    Task<Reply<CollectionReply>> Write(std::string procedure, Question question);
    Task<Outcome> Spend(UseRequest request);
    void Recall();
    void Remember();
    void Store() const;

    struct Lineup {
        std::vector<std::string> squad;
        std::string formation;
    };
    std::optional<Lineup> wanted;  // on its way to the server
    int wishes = 0;
    TaskGate writing;
    Task<Outcome> use;
};

}  // namespace Vorlane
