#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// Each pack has one emote per mood. "emotepack_grenouille" has "grenouille_joie"; the free pack has just "joie".
struct EmoteItems {
    static constexpr const char* FreePack = "emotepackfree";

    static constexpr const char* Moods[] = {"joie",    "tristesse", "colere",   "moquerie",  "victoire",
                                            "defaite", "salut",     "surprise", "reflexion", "impatience"};

    static std::string PrefixOf(std::string_view pack);
    /// The pack that an emote belongs to.
    static std::string PackOf(std::string_view emote);
};

}  // namespace Vorlane
