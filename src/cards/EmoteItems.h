#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// Emotes are named after their pack: "grenouille_joie". Those of the free pack have no other word before.
struct EmoteItems {
    static constexpr const char* FreePack = "emotepackfree";

    static std::string PrefixOf(std::string_view pack);
    /// The pack that an emote belongs to.
    static std::string PackOf(std::string_view emote);
};

}  // namespace Vorlane
