#pragma once
#include <string>
#include <string_view>

namespace Vorlane::Match::Runtime {

/// The game's own text tables in the device's language. A match speaks with them as long as nobody else translates.
struct ContentTexts {
    static std::string Find(std::string_view key, std::string_view fallback);
};

}  // namespace Vorlane::Match::Runtime
