/*
 * Looks up texts by key in the JSON table of the device's language and returns the caller's
 * fallback for unknown keys.
 */
#include "match_scene/ContentTexts.h"

#include <unordered_map>
#include <vector>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/Input.h"
#include "engine/Resources.h"

namespace Vorlane::Match::Runtime {

namespace {

struct TextItem {
    std::string key, value;
    VORLANE_RECORD(key, value)
};
struct TextTable {
    std::vector<TextItem> items;
    VORLANE_RECORD(items)
};

using Texts = std::unordered_map<std::string, std::string>;

/// Empty when the language has no table: the French texts in the code stand then.
Texts Read(const std::string& language) {
    Texts texts;
    const auto file = Resources::Text("Localization/Localization_" + ToUpper(language) + ".json");
    const auto table = file ? FromJson<TextTable>(*file) : std::nullopt;
    if (file && !table) LogWarning("[ContentTexts] Localization_" + ToUpper(language) + ".json is broken");
    if (table)
        for (const TextItem& item : table->items) texts[item.key] = item.value;
    // Only a loaded English table gets the decimal point. Without entries the French fallbacks are
    // shown, so the comma goes with them.
    SetDecimalComma(texts.empty() || language != "en");
    return texts;
}

}  // namespace

std::string ContentTexts::Find(std::string_view key, std::string_view fallback) {
    // Read once, on the first call; a later change of language has no effect.
    static const Texts texts = Read(Device::Language());
    const auto found = texts.find(std::string(key));
    return found == texts.end() ? std::string(fallback) : found->second;
}

}  // namespace Vorlane::Match::Runtime
