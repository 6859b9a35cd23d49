#pragma once
#include "backend/Service.h"
#include "cards/SquadRules.h"
#include "engine/TaskTools.h"
#include "protocol/Collection.h"

namespace Vorlane {

/// The player's cards and items, and every change to them: The<CollectionService>(). The last known state is stored on
/// the phone, so that they can be seen and played offline.
class CollectionService : public Service<PlayerCollection> {
public:
    CollectionService();

    Task<Outcome> EnsureLoaded();
    /// For a new player who may go offline before the first read: begins with the starter cards that everybody gets.
    void BeginWithStarters();

    /// The squad that the player chose last, even while it is still being saved. Screens and matches use this one.
    const std::vector<std::string>& Squad() const { return unsaved ? unsaved->squad : Current().squad; }
    /// The same for the formation: always the label of a standard one.
    const std::string& Formation() const { return unsaved ? unsaved->formation : Current().formation; }
    /// The item in use, or the space's default; empty when there is neither.
    std::string EquippedOf(CollectionSpace space) const;

    struct Count {
        int owned = 0, all = 0;
    };
    Count Progress(CollectionSpace space) const;

    /// An empty id goes back to the default.
    Task<Outcome> Equip(CollectionSpace space, std::string id);
    /// An empty `formation` keeps the present one.
    Task<Outcome> SetSquad(std::vector<std::string> cards, std::string formation = "");
    Event<Outcome> SquadSaved;  // also raised after a failure
    /// Spends some of a stacked item on a card. Repeating it after a lost answer spends only once.
    Task<Outcome> Use(std::string id, int quantity, std::string card);
    bool Using() const { return use.Valid() && !use.Done(); }
    /// Items that another call has just brought: shown at once, then the collection is read again.
    void AddReceived(const std::vector<std::string>& ids);

private:
    Task<Reply<PlayerCollection>> Read() override;
    void OnAccountChanged() override;
    Task<Outcome> SaveSquad(std::vector<std::string> cards, std::string formation);
    template <class Request>
    Task<Reply<CollectionReply>> Write(std::string procedure, Request request);
    Task<Outcome> Spend(UseRequest request);
    void LoadStored();
    void Store() const;

    struct Lineup {
        std::vector<std::string> squad;
        std::string formation;
    };
    std::optional<Lineup> unsaved;  // sent, but not answered yet
    int squadRequests = 0;
    TaskSemaphore writing;
    Task<Outcome> use;
};

}  // namespace Vorlane
