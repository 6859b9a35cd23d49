#pragma once
#include <string>

namespace Vorlane {

/// Which emote packs the player may show, and the one chosen on this phone: it is remembered for each account, and
/// falls back to the free pack whenever it can't be used.
class EmoteChoice {
public:
    /// Lets a match ask the collection. Before a match; again does no harm.
    static void Install();

    static std::string Selected();
    /// False when it isn't owned, or its pictures aren't there. An empty id is the free pack.
    static bool Select(std::string packId);
};

}  // namespace Vorlane
