#include "base/Texts.h"

#include <algorithm>
#include <array>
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

struct State {
    std::string language = "FR";
    bool read = false;  // at the first text, so that the start doesn't wait for a table
    std::map<std::string, std::string, std::less<>> table;
    Event<> changed;
};
State& Shared() {
    static State state;
    return state;
}

void ReadTableOnce(State& state) {
    if (std::exchange(state.read, true) || !Texts::ReadTable) return;
    const auto text = Texts::ReadTable(state.language);
    auto file = text ? FromJson<TextFile>(*text) : std::nullopt;
    if (!file) return LogWarning("[Texts] Localization_" + state.language + ".json can't be read");
    for (TextItem& item : file->items) state.table[std::move(item.key)] = std::move(item.value);
}

std::string_view Translate(std::string_view key, std::string_view fallback) {
    State& state = Shared();
    ReadTableOnce(state);
    const auto found = state.table.find(key);
    return found == state.table.end() || found->second.empty() ? fallback : std::string_view(found->second);
}

}  // namespace

std::string Texts::Get(std::string_view key, std::string_view fallback, std::initializer_list<FormatArg> args) {
    const std::string_view text = Translate(key, fallback);
    if (args.size() == 0) return std::string(text);
    if (auto filled = TryFormat(text, args)) return *filled;
    return Format(fallback, args);
}

std::string Texts::Agreed(std::string text) {
    static const std::regex both("\\b(\\d+)(\\D*?)\\((\\w{1,3})\\)");
    std::smatch found;
    while (std::regex_search(text, found, both)) {
        const bool one = found[1] == "1" || (found[1] == "0" && Language() == "FR");
        text =
            found.prefix().str() + found[1].str() + found[2].str() + (one ? "" : found[3].str()) + found.suffix().str();
    }
    return text;
}

const std::string& Texts::Language() {
    return Shared().language;
}

void Texts::SetLanguage(std::string_view code) {
    constexpr std::array<std::string_view, 4> Known{"FR", "EN", "ES", "DE"};
    State& state = Shared();
    state.language = std::ranges::find(Known, code) == Known.end() ? "FR" : code;
    state.read = false;
    state.table.clear();
    SetDecimalComma(state.language != "EN");
    state.changed();
}

Event<>& Texts::LanguageChanged() {
    return Shared().changed;
}

}  // namespace Vorlane
