/*
 * Keeps settings in a map in memory and mirrors them to one JSON file. The first access creates
 * the store and loads the file; after that, reads and changes touch only the map, and Flush writes
 * it if something changed. Calls share this one store without a lock, so they have to come from
 * one thread at a time.
 */
#include "engine/Preferences.h"

#include <map>
#include <variant>

#include "base/Files.h"
#include "base/Json.h"
#include "base/Log.h"
#include "engine/Resources.h"

namespace Vorlane {

namespace {

using Value = std::variant<int, float, std::string>;

struct Store {
    // std::less<> lets a string_view be looked up without building a std::string.
    std::map<std::string, Value, std::less<>> values;
    std::filesystem::path file;
    bool changed = false;

    Store() : file(Resources::DataFolder() / "preferences.json") { Load(); }
    void Load();
    bool Read(std::string_view text);
    bool Save();
};

// Whole numbers are tried before floats to keep them exact. 3000000000 doesn't survive the
// conversion to int, so it goes on to the float case. A value that fits no case gives nothing, and
// Read skips it.
std::optional<Value> ReadValue(JsonView json) {
    if (auto* text = json.Text()) return *text;
    if (auto whole = json.Integer(); whole && int(*whole) == *whole) return int(*whole);
    if (auto number = json.Number()) return float(*number);
    return {};
}

bool Store::Read(std::string_view text) {
    const auto document = JsonDocument::Parse(text);
    // Fails before a value is added, so Load never starts from half a file.
    if (!document || !document->Root().IsObject()) return false;
    document->Root().Each(
        [](void* values, const std::string& key, JsonView json) {
            // The callback captures nothing; the map arrives through the void pointer. If a key
            // comes twice, emplace keeps the first value.
            if (auto value = ReadValue(json)) static_cast<decltype(Store::values)*>(values)->emplace(key, *value);
        },
        &values);
    return true;
}

void Store::Load() {
    std::error_code ignored;
    // Looks at the link itself, so a link to a missing target still counts as a file. No file at
    // all is normal and gives no warning.
    if (!std::filesystem::exists(std::filesystem::symlink_status(file, ignored))) return;
    const auto text = Files::ReadText(file);
    if (text && Read(*text)) return;
    auto aside = file;
    aside += ".broken";
    std::filesystem::rename(file, aside, ignored);
    LogWarning("[Preferences] Unreadable, set aside as " + aside.filename().string() + "; starting with defaults");
}

bool Store::Save() {
    if (!changed) return true;
    std::string text = "{";
    for (auto& [key, value] : values) {
        // Longer than the opening brace means that an entry precedes this one.
        if (text.size() > 1) text += ',';
        JsonDetail::WriteText(text, key);
        text += ':';
        std::visit([&](auto& v) { JsonDetail::Write(text, v); }, value);
    }
    // After a failed write `changed` stays true, so the next Flush tries again.
    changed = !Files::WriteAtomically(file, text + "}\n");
    return !changed;
}

std::optional<Store> store;  // loaded at first use, from the data folder of that moment

Store& Current() {
    return store ? *store : store.emplace();
}

// The pointer holds until the entry is erased or the store is reset; adding other keys doesn't
// move map entries.
const Value* Find(std::string_view key) {
    auto found = Current().values.find(key);
    return found == Current().values.end() ? nullptr : &found->second;
}

// Setting an equal value doesn't cause a write. The type counts as well: a float 1.0 that was
// loaded as the int 1 is a change.
void Put(std::string_view key, Value value) {
    Store& s = Current();
    auto [place, isNew] = s.values.try_emplace(std::string(key), value);
    if (!isNew && place->second == value) return;
    place->second = std::move(value);
    s.changed = true;
}

}  // namespace

// A stored float isn't rounded: 2.5 gives the fallback, not 2.
int Preferences::Int(std::string_view key, int fallback) {
    auto* value = Find(key);
    auto* number = value ? std::get_if<int>(value) : nullptr;
    return number ? *number : fallback;
}

float Preferences::Float(std::string_view key, float fallback) {
    auto* value = Find(key);
    if (!value) return fallback;
    if (auto* whole = std::get_if<int>(value)) return float(*whole);  // 1.0 is written as 1
    auto* number = std::get_if<float>(value);
    return number ? *number : fallback;
}

std::string Preferences::Text(std::string_view key, std::string_view fallback) {
    auto* value = Find(key);
    auto* text = value ? std::get_if<std::string>(value) : nullptr;
    return text ? *text : std::string(fallback);
}

void Preferences::Set(std::string_view key, int value) {
    Put(key, value);
}
void Preferences::Set(std::string_view key, float value) {
    Put(key, value);
}
void Preferences::Set(std::string_view key, std::string_view value) {
    Put(key, std::string(value));
}

void Preferences::Remove(std::string_view key) {
    Store& s = Current();
    auto found = s.values.find(key);
    if (found == s.values.end()) return;
    s.values.erase(found);
    s.changed = true;
}

void Preferences::RemoveAccount(std::string_view userId) {
    // An empty id would be found in every key and erase everything.
    if (userId.empty()) return;
    Store& s = Current();
    const size_t removed = std::erase_if(s.values, [userId](const auto& entry) {
        const auto* text = std::get_if<std::string>(&entry.second);
        return entry.first.find(userId) != userId.npos || (text && text->find(userId) != userId.npos);
    });
    s.changed |= removed > 0;
}

// Without a store nothing can have changed, so none is loaded just for this.
bool Preferences::Flush() {
    return !store || store->Save();
}

void Preferences::Reopen() {
    // Has to come before the reset, while the store still knows its values and the path in the old
    // folder.
    Flush();
    store.reset();
}

}  // namespace Vorlane
