#pragma once
#include <span>
#include <string>
#include <vector>

#include "cards/PlayerCollection.h"

namespace Vorlane {

/// What a squad may hold: five different cards of its owner, one keeper among them. A squad is a list of card ids;
/// those that the catalogue doesn't know count for nobody.
struct SquadRules {
    static constexpr int Size = 5, Keepers = 1, FieldPlayers = 4;

    enum class Verdict { Ok, NotPlayer, NotOwned, AlreadyIn, Full, KeeperTaken, OnlyKeeperLeft };
    using Squad = std::span<const std::string>;

    /// `card` may be null: an item that is no player card.
    static Verdict CanAdd(const PlayerCollection& owner, Squad squad, const PlayerCard* card);
    static bool IsComplete(Squad squad);
    /// Keepers first, nobody dropped.
    static std::vector<std::string> Arrange(Squad squad);

    static std::string Missing(Squad squad);  // in words; empty when nobody is
    static std::string Explain(Verdict verdict);
};

}  // namespace Vorlane
