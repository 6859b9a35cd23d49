#include "cards/EmoteItems.h"

#include <utility>

namespace Vorlane {

static constexpr std::pair<std::string_view, std::string_view> Prefixes[] = {{"emotepack_grenouille", "grenouille_"},
                                                                             {"emotepack_masques", "masque_"}};

std::string EmoteItems::PrefixOf(std::string_view pack) {
    for (auto& [id, prefix] : Prefixes)
        if (id == pack) return std::string(prefix);
    return {};
}

std::string EmoteItems::PackOf(std::string_view emote) {
    for (auto& [id, prefix] : Prefixes)
        if (emote.starts_with(prefix)) return std::string(id);
    return FreePack;
}

}  // namespace Vorlane
