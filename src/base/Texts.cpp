/*
 * Finds texts by key in one table per language, fills in their arguments and settles plurals. Get
 * asks Translate, which goes through Find; Find reads a table on first use and keeps it in the
 * state that Shared holds. SetLanguage drops the tables before it tells the listeners, so the
 * texts they then ask for come from the new language.
 */
#include "base/Texts.h"

#include <algorithm>
#include <map>
#include <regex>

#include "base/Json.h"
#include "base/Log.h"

namespace Vorlane {
namespace {

struct TextItem {
    std::string key, value;
    VORLANE_RECORD(key, value)
};
struct TextFile {
    std::vector<TextItem> items;
    VORLANE_RECORD(items)
};

using Table = std::map<std::string, std::string, std::less<>>;

struct State {
    std::string language = "FR";
    std::map<std::string, Table, std::less<>> tables;  // read on first use, so that the start doesn't wait for them
    Event<> changed;
};
State& Shared() {
    static State state;
    return state;
}

Table Read(const std::string& language) {
    if (!Texts::ReadTable) return {};
    const auto text = Texts::ReadTable(language);
    auto file = text ? FromJson<TextFile>(*text) : std::nullopt;
    if (!file) LogWarning("[Texts] Localization_" + language + ".json can't be read");
    Table table;
    if (file)
        for (TextItem& item : file->items) table[std::move(item.key)] = std::move(item.value);
    return table;
}

// The result points into the kept table, so it is valid only until SetLanguage clears the tables.
// A table that couldn't be read is kept as an empty one and isn't read again before that.
std::string_view Find(const std::string& language, std::string_view key) {
    auto& tables = Shared().tables;
    auto table = tables.find(language);
    if (table == tables.end()) table = tables.emplace(language, Read(language)).first;
    const auto found = table->second.find(key);
    return found == table->second.end() ? std::string_view() : std::string_view(found->second);
}

std::string_view Translate(std::string_view key, std::string_view fallback) {
    const std::string_view translated = Find(Shared().language, key);
    // An empty entry counts as untranslated.
    if (!translated.empty()) return translated;
    return fallback.empty() ? Find("FR", key) : fallback;
}

// French uses the singular for 0 as well: "0 jour".
bool IsSingular(const std::string& number) {
    return number == "1" || (number == "0" && Texts::Language() == "FR");
}

}  // namespace

std::string Texts::Get(std::string_view key, std::string_view fallback, std::initializer_list<FormatArg> args) {
    const std::string_view text = Translate(key, fallback);
    if (args.size() == 0) return std::string(text);
    if (auto filled = TryFormat(text, args)) return *filled;
    return Format(fallback, args);
}

std::string Texts::ChoosePlural(std::string text) {
    static const std::regex both("\\b(\\d+)(\\D*?)\\((\\w{1,3})\\)");
    std::smatch found;
    // Each pass removes one pair of parentheses, so the loop ends. No digit may stand between
    // number and ending, so the nearest number decides: "1 but(s), 3 tir(s)" becomes "1 but, 3
    // tirs".
    while (std::regex_search(text, found, both)) {
        const std::string ending = IsSingular(found[1]) ? "" : found[3].str();
        text = found.prefix().str() + found[1].str() + found[2].str() + ending + found.suffix().str();
    }
    return text;
}

std::string Texts::ChoosePlural(const std::string& word, int count) {
    static const std::regex ending("\\((\\w{1,3})\\)");
    return std::regex_replace(word, ending, IsSingular(std::to_string(count)) ? "" : "$1");
}

const std::string& Texts::Language() {
    return Shared().language;
}

void Texts::SetLanguage(std::string_view code) {
    State& state = Shared();
    state.language = std::ranges::find(Languages, code, &LanguageInfo::code) == std::end(Languages) ? "FR" : code;
    state.tables.clear();
    // Set before the event, so that listeners already format numbers the new way.
    SetDecimalComma(state.language != "EN");
    state.changed();
}

Event<>& Texts::LanguageChanged() {
    return Shared().changed;
}

}  // namespace Vorlane
