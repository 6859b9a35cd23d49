#pragma once
// Reads and writes records as JSON. One line in the record declares its fields:
//
//     struct ShotCommand {
//         int turnIndex = 0, pionId = -1;
//         float power = 0;
//         VORLANE_RECORD(turnIndex, pionId, power)
//     };
//     std::string text = ToJson(shot);                        // keys in declared order, shortest exact numbers
//     std::optional<ShotCommand> shot = FromJson<ShotCommand>(text);
//
// Reading starts from the constructor's defaults, ignores unknown keys and treats null as missing. A list or record
// that may be missing is a std::optional. The whole record is unreadable (no value is returned) if the text isn't JSON,
// a value has the wrong type, a number doesn't fit its field or isn't finite, or the nesting is deeper than 100 levels.
// If a key occurs twice, the last value counts.
//
// Writing never fails: a number that is not finite is written as null, and so reads back as its field's default; bytes
// that are not UTF-8 become U+FFFD.

#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Vorlane {

/// A value inside a parsed document, which must outlive it. A missing value behaves like null.
class JsonView {
public:
    JsonView() = default;
    explicit JsonView(const void* node) : node(node) {}

    bool IsNull() const;
    bool IsObject() const;
    bool IsArray() const;
    JsonView operator[](std::string_view key) const;
    size_t Size() const;
    JsonView At(size_t index) const;
    void Each(void (*visit)(void* context, const std::string& key, JsonView value), void* context) const;

    std::optional<bool> Bool() const;
    std::optional<int64_t> Integer() const;    // a number with no fraction that fits
    std::optional<uint64_t> Unsigned() const;  // the same for unsigned numbers
    std::optional<double> Number() const;      // finite
    const std::string* Text() const;

private:
    const void* node = nullptr;
};

class JsonDocument {
public:
    static std::optional<JsonDocument> Parse(std::string_view text);
    JsonView Root() const;

private:
    std::shared_ptr<const void> root;
};

namespace JsonDetail {

template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};
template <class T>
struct IsVector : std::false_type {};
template <class T>
struct IsVector<std::vector<T>> : std::true_type {};
template <class T>
struct IsArray : std::false_type {};
template <class T, size_t N>
struct IsArray<std::array<T, N>> : std::true_type {};
template <class T>
struct IsMap : std::false_type {};
template <class T>
struct IsMap<std::map<std::string, T>> : std::true_type {};

void WriteText(std::string& out, std::string_view text);
void WriteNumber(std::string& out, float value);
void WriteNumber(std::string& out, double value);

template <class T>
void Write(std::string& out, const T& value);
template <class T>
bool Read(JsonView json, T& value);

template <class T>
void WriteList(std::string& out, const T& list) {
    out += '[';
    for (size_t i = 0; i < list.size(); ++i) {
        if (i) out += ',';
        Write<typename T::value_type>(out, list[i]);
    }
    out += ']';
}

template <class T>
void WriteMap(std::string& out, const T& map) {
    out += '{';
    for (auto& [key, item] : map) {
        if (out.back() != '{') out += ',';
        WriteText(out, key);
        out += ':';
        Write(out, item);
    }
    out += '}';
}

template <class T>
void WriteRecord(std::string& out, const T& record) {
    out += '{';
    bool first = true;
    record.VisitFields([&](const char* name, const auto& field) {
        if constexpr (IsOptional<std::decay_t<decltype(field)>>::value)
            if (!field) return;  // an empty optional isn't written
        if (!first) out += ',';
        first = false;
        out += '"';
        out += name;
        out += "\":";
        Write(out, field);
    });
    out += '}';
}

template <class T>
void Write(std::string& out, const T& value) {
    if constexpr (std::is_same_v<T, bool>)
        out += value ? "true" : "false";
    else if constexpr (std::is_enum_v<T>)
        out += std::to_string(int64_t(value));
    else if constexpr (std::is_integral_v<T>)
        out += std::to_string(value);
    else if constexpr (std::is_floating_point_v<T>)
        WriteNumber(out, value);
    else if constexpr (std::is_same_v<T, std::string>)
        WriteText(out, value);
    else if constexpr (IsOptional<T>::value)
        value ? Write(out, *value) : void(out += "null");
    else if constexpr (IsVector<T>::value || IsArray<T>::value)
        WriteList(out, value);
    else if constexpr (IsMap<T>::value)
        WriteMap(out, value);
    else
        WriteRecord(out, value);
}

/// If nothing was found, returns false and leaves `value` unchanged.
template <class Found, class T>
bool Take(const Found& found, T& value) {
    if (found) value = *found;
    return bool(found);
}

template <class T>
bool ReadWhole(JsonView json, T& value) {
    const auto number = [&] {
        if constexpr (std::is_unsigned_v<T>)
            return json.Unsigned();
        else
            return json.Integer();
    }();
    if (!number || *number < std::numeric_limits<T>::min() || *number > std::numeric_limits<T>::max()) return false;
    value = T(*number);
    return true;
}

template <class T>
bool ReadFraction(JsonView json, T& value) {
    constexpr double most = std::numeric_limits<T>::max();
    // The largest float is written as a slightly larger number: accept what rounds down to it.
    constexpr double tooMuch = std::is_same_v<T, float> ? 0x1.ffffffp127 : std::numeric_limits<double>::infinity();
    const auto number = json.Number();
    if (!number || *number >= tooMuch || *number <= -tooMuch) return false;
    value = T(*number > most ? most : *number < -most ? -most : *number);
    return true;
}

template <class T>
bool ReadEnum(JsonView json, T& value) {
    std::underlying_type_t<T> number{};
    if (!Read(json, number)) return false;
    value = T(number);
    return true;
}

template <class T>
bool ReadVector(JsonView json, T& list) {
    if (!json.IsArray()) return false;
    list.clear();
    list.reserve(json.Size());
    for (size_t i = 0; i < json.Size(); ++i) {
        typename T::value_type item{};
        if (!Read(json.At(i), item)) return false;
        list.push_back(std::move(item));
    }
    return true;
}

template <class T>
bool ReadArray(JsonView json, T& list) {
    if (!json.IsArray() || json.Size() != list.size()) return false;
    for (size_t i = 0; i < list.size(); ++i)
        if (!Read(json.At(i), list[i])) return false;
    return true;
}

template <class T>
bool ReadMap(JsonView json, T& map) {
    if (!json.IsObject()) return false;
    struct Context {
        T& map;
        bool good = true;
    } context{map};
    map.clear();
    json.Each(
        [](void* c, const std::string& key, JsonView item) {
            auto& context = *static_cast<Context*>(c);
            context.good = Read(item, context.map[key]) && context.good;
        },
        &context);
    return context.good;
}

template <class T>
bool ReadRecord(JsonView json, T& record) {
    if (!json.IsObject()) return false;
    bool good = true;
    record.VisitFields([&](const char* name, auto& field) { good = good && Read(json[name], field); });
    return good;
}

template <class T>
bool Read(JsonView json, T& value) {
    if (json.IsNull()) return true;
    if constexpr (std::is_same_v<T, bool>)
        return Take(json.Bool(), value);
    else if constexpr (std::is_enum_v<T>)
        return ReadEnum(json, value);
    else if constexpr (std::is_integral_v<T>)
        return ReadWhole(json, value);
    else if constexpr (std::is_floating_point_v<T>)
        return ReadFraction(json, value);
    else if constexpr (std::is_same_v<T, std::string>)
        return Take(json.Text(), value);
    else if constexpr (IsOptional<T>::value)
        return Read(json, value.emplace());
    else if constexpr (IsVector<T>::value)
        return ReadVector(json, value);
    else if constexpr (IsArray<T>::value)
        return ReadArray(json, value);
    else if constexpr (IsMap<T>::value)
        return ReadMap(json, value);
    else
        return ReadRecord(json, value);
}

}  // namespace JsonDetail

template <class T>
std::string ToJson(const T& record) {
    std::string out;
    JsonDetail::Write(out, record);
    return out;
}

template <class T>
std::optional<T> FromJson(std::string_view text) {
    auto document = JsonDocument::Parse(text);
    T record{};
    if (!document || document->Root().IsNull() || !JsonDetail::Read(document->Root(), record)) return {};
    return record;
}

}  // namespace Vorlane

#define VORLANE_EXPAND(...) VORLANE_EXPAND4(VORLANE_EXPAND4(VORLANE_EXPAND4(VORLANE_EXPAND4(__VA_ARGS__))))
#define VORLANE_EXPAND4(...) VORLANE_EXPAND3(VORLANE_EXPAND3(VORLANE_EXPAND3(VORLANE_EXPAND3(__VA_ARGS__))))
#define VORLANE_EXPAND3(...) VORLANE_EXPAND2(VORLANE_EXPAND2(VORLANE_EXPAND2(VORLANE_EXPAND2(__VA_ARGS__))))
#define VORLANE_EXPAND2(...) __VA_ARGS__
#define VORLANE_PARENS ()
#define VORLANE_FIELD(field, ...) \
    visit(#field, field);         \
    __VA_OPT__(VORLANE_FIELD_AGAIN VORLANE_PARENS(__VA_ARGS__))
#define VORLANE_FIELD_AGAIN() VORLANE_FIELD

/// Declares a struct's fields, in the order in which they are written. Doesn't compile when one is missing.
#define VORLANE_RECORD(...)                           \
    void NameAllFields() {                            \
        [[maybe_unused]] auto& [__VA_ARGS__] = *this; \
    }                                                 \
    VORLANE_PARTIAL_RECORD(__VA_ARGS__)

/// The same for a struct with fields that are neither written nor read.
#define VORLANE_PARTIAL_RECORD(...)                \
    template <class V>                             \
    void VisitFields(V&& visit) {                  \
        VORLANE_EXPAND(VORLANE_FIELD(__VA_ARGS__)) \
    }                                              \
    template <class V>                             \
    void VisitFields(V&& visit) const {            \
        VORLANE_EXPAND(VORLANE_FIELD(__VA_ARGS__)) \
    }

/// For a struct that extends another record, whose fields come first. A missing field isn't noticed.
#define VORLANE_RECORD_OF(Base, ...)               \
    template <class V>                             \
    void VisitFields(V&& visit) {                  \
        Base::VisitFields(visit);                  \
        VORLANE_EXPAND(VORLANE_FIELD(__VA_ARGS__)) \
    }                                              \
    template <class V>                             \
    void VisitFields(V&& visit) const {            \
        Base::VisitFields(visit);                  \
        VORLANE_EXPAND(VORLANE_FIELD(__VA_ARGS__)) \
    }
