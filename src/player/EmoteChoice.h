#pragma once
#include <string>

namespace Vorlane {

/// Which emote packs the player may show, and the one chosen on this phone: it is remembered for each account, and
/// falls back to the free pack whenever it can't be used.
class EmoteChoice {
public:
    /// Connects a match's emotes to the collection. Call it before a match; calling it again is harmless.
    static void Install();

    static std::string Selected();
    /// False when the pack isn't owned or its pictures aren't downloaded. An empty id is the free pack.
    static bool Select(std::string packId);
};

}  // namespace Vorlane
