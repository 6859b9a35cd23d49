/*
 * Links emotes to their packs by a shared prefix: PackOf derives one from each pack in the
 * catalogue through PrefixOf, and the free pack takes what matches none.
 */
#include "cards/EmoteItems.h"

#include "cards/Catalogue.h"

namespace Vorlane {

std::string EmoteItems::PrefixOf(std::string_view pack) {
    constexpr std::string_view Start = "emotepack_";
    if (pack == "emotepack_masques") return "masque_";  // as phones and servers know these emotes
    // "emotepack_grenouille" gives "grenouille_"; other ids give "".
    return pack.starts_with(Start) ? std::string(pack.substr(Start.size())) + '_' : "";
}

std::string EmoteItems::PackOf(std::string_view emote) {
    for (const CollectionItem* item : CollectionCatalog::Of(CollectionSpace::Emotes))
        if (const std::string prefix = PrefixOf(item->id); !prefix.empty() && emote.starts_with(prefix))
            return item->id;
    return FreePack;
}

}  // namespace Vorlane
