#pragma once
#include <span>
#include <string>
#include <vector>

#include "cards/PlayerCollection.h"

namespace Vorlane {

/// Rules for a squad: five different cards of its owner, one keeper among them. A squad is a list of card ids; ids that
/// the catalogue doesn't know aren't counted.
struct SquadRules {
    static constexpr int Size = 5, Keepers = 1, FieldPlayers = 4;

    enum class Verdict { Ok, NotPlayer, NotOwned, AlreadyIn, Full, KeeperTaken, OnlyKeeperLeft };
    using Squad = std::span<const std::string>;

    static bool IsKeeper(const std::string& id);
    /// `card` is null for an item that isn't a player card.
    static Verdict CanAdd(const PlayerCollection& owner, Squad squad, const PlayerCard* card);
    static bool IsComplete(Squad squad);
    /// Keepers first; no card is removed.
    static std::vector<std::string> Arrange(Squad squad);

    static std::string Missing(Squad squad);  // text for the player; empty when nobody is missing
    static std::string Explain(Verdict verdict);
};

}  // namespace Vorlane
