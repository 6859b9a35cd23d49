#pragma once
#include <string>

namespace Vorlane {

/// The emote pack chosen on this phone, stored for each account. Falls back to the free pack when the chosen one can't
/// be used.
class EmoteChoice {
public:
    /// Connects a match's emotes to the collection. Call it before a match; calling it again is harmless.
    static void Install();

    static std::string Selected();
    /// False when the pack isn't owned or its pictures aren't downloaded. An empty id is the free pack.
    static bool Select(std::string packId);
};

}  // namespace Vorlane
