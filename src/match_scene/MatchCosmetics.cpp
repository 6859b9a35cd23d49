/*
 * Fetches equipped cosmetics through callbacks; a missing set or a standard exception yields empty
 * skins, and the exception is logged.
 */
#include "match_scene/MatchCosmetics.h"

#include <exception>
#include <string>

#include "base/Log.h"

namespace Vorlane::Match::Runtime {

CosmeticSet MatchCosmetics::For(int slot) {
    if (!Source) return {};
    try {
        return Source(slot);
    } catch (const std::exception& e) {
        LogWarning("[MatchCosmetics] Skins du camp " + std::to_string(slot) + " illisibles : " + e.what());
        return {};
    }
}

CosmeticSkin MatchCosmetics::StadiumForMatch() {
    // Slot 0 stands in only when the callback is missing; if it throws, the result is an empty
    // skin.
    if (!StadiumSource) return For(0).stadium;
    try {
        return StadiumSource();
    } catch (const std::exception& e) {
        LogWarning(std::string("[MatchCosmetics] Stade équipé illisible : ") + e.what());
        return {};
    }
}

}  // namespace Vorlane::Match::Runtime
