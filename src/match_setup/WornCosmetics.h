#pragma once
#include <array>
#include <optional>

#include "protocol/Collection.h"

namespace Vorlane {

/// Tells the match scene what each side wears: the player's own choice at home, and whatever the server says of both
/// sides when it runs the match: The<WornCosmetics>().
class WornCosmetics {
public:
    static void Install();

    /// For a match that the server runs; none again afterwards.
    std::optional<std::array<EquippedSet, 2>> announced;

    EquippedSet Of(int slot) const;
};

}  // namespace Vorlane
