/*
 * Parses JSON text into a tree of nodes, gives typed read access to it and writes the basic
 * values. JsonDocument::Parse runs the nlohmann parser, whose events make Builder fill the tree;
 * the document then owns the tree, and each JsonView is a bare pointer to one node in it. The
 * views' typed getters return nothing for a wrong type, which lets the templates in the header
 * reject a record. The functions in JsonDetail append text and numbers to the output string.
 */
#include "base/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>
#include <numeric>
#include <variant>

#include "base/Text.h"

namespace Vorlane {
namespace {

// Declared ahead because lists and objects contain nodes themselves. An object is a plain vector,
// so members keep their order in the text and a lookup goes through them one by one.
struct Node;
using Member = std::pair<std::string, Node>;
using List = std::vector<Node>;
using Object = std::vector<Member>;

struct Node {
    std::variant<std::nullptr_t, bool, int64_t, uint64_t, double, std::string, List, Object> value = nullptr;
};

// Null for a missing node as well as for another type, so callers need only one check. The pointer
// must come from a Node, as the cast can't verify it.
template <class T>
const T* Find(const void* node) {
    return node ? std::get_if<T>(&static_cast<const Node*>(node)->value) : nullptr;
}

/// Of a key that occurs twice, only the last value stays.
void DropOverwritten(Object& members) {
    std::vector<size_t> byKey(members.size());
    std::iota(byKey.begin(), byKey.end(), size_t(0));
    // Sorts positions, not members. Being stable, it keeps equal keys in text order, so each
    // position followed by the same key is overwritten: for a, b, a the order is 0, 2, 1, member 0
    // goes, and b, a remain.
    std::stable_sort(byKey.begin(), byKey.end(),
                     [&](size_t a, size_t b) { return members[a].first < members[b].first; });
    std::vector<bool> overwritten(members.size());
    bool any = false;
    for (size_t i = 1; i < byKey.size(); ++i) {
        if (members[byKey[i - 1]].first != members[byKey[i]].first) continue;
        overwritten[byKey[i - 1]] = any = true;
    }
    if (!any) return;
    Object kept;
    for (size_t i = 0; i < members.size(); ++i)
        if (!overwritten[i]) kept.push_back(std::move(members[i]));
    members = std::move(kept);
}

/// Builds the tree from the parser's events; returning false stops the parse.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    explicit Builder(Node& root) : root(root) {}

    bool null() override { return Put(nullptr); }
    bool boolean(bool value) override { return Put(value); }
    // The parser reports -5 here, 5 as unsigned, and whole numbers too large for 64 bits as
    // floating point. The getters therefore look at all three types.
    bool number_integer(int64_t value) override { return Put(value); }
    bool number_unsigned(uint64_t value) override { return Put(value); }
    bool number_float(double value, const std::string&) override { return Put(value); }
    bool string(std::string& value) override { return Put(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return Open(Object()); }
    bool start_array(size_t) override { return Open(List()); }
    bool end_array() override { return Close(); }
    bool end_object() override {
        // Must wait for the closing brace: now all members are known, and no pointer in `open`
        // leads into this object, so its members may move.
        DropOverwritten(std::get<Object>(open.back()->value));
        return Close();
    }
    bool key(std::string& name) override {
        // The node stays null until the value's event arrives and Place finds it as the last
        // member.
        std::get<Object>(open.back()->value).emplace_back(std::move(name), Node());
        return true;
    }
    bool parse_error(size_t, const std::string&, const nlohmann::json::exception&) override { return false; }

private:
    // Records only have a few levels. Reading and freeing a tree is recursive, so deep nesting could overflow the
    // stack.
    static constexpr size_t DeepestNesting = 100;

    // Where the next value belongs: the root if nothing is open, the value of the latest key in an
    // object, or a new item at the end of a list.
    Node& Place() {
        if (open.empty()) return root;
        if (auto* object = std::get_if<Object>(&open.back()->value)) return object->back().second;
        return std::get<List>(open.back()->value).emplace_back();
    }
    template <class T>
    bool Put(T&& value) {
        Place().value = std::forward<T>(value);
        return true;
    }
    template <class T>
    bool Open(T empty) {
        // With 100 containers open, the next one ends the parse, and Parse returns nothing.
        if (open.size() == DeepestNesting) return false;
        Node& node = Place();
        node.value = std::move(empty);
        open.push_back(&node);
        return true;
    }
    bool Close() {
        open.pop_back();
        return true;
    }

    Node& root;
    std::vector<Node*> open;  // a container never grows while one inside it is open, so these stay valid
};

template <class T>
void WriteShortest(std::string& out, T value) {
    // JSON has no notation for infinity or NaN.
    if (!std::isfinite(value)) {
        out += "null";
    } else if (value == 0 && std::signbit(value)) {
        out += "-0.0";  // without the fraction it would be read as an integer and lose its sign
    } else {
        char text[64];
        out.append(text, std::to_chars(text, std::end(text), value).ptr);
    }
}

}  // namespace

bool JsonView::IsNull() const {
    return !node || Find<std::nullptr_t>(node);
}
bool JsonView::IsObject() const {
    return Find<Object>(node);
}
bool JsonView::IsArray() const {
    return Find<List>(node);
}

// A missing key, or a node that is no object, gives an empty view, so lookups can be chained
// without checks in between.
JsonView JsonView::operator[](std::string_view key) const {
    if (auto* object = Find<Object>(node))
        for (auto& [name, value] : *object)
            if (name == key) return JsonView(&value);
    return {};
}

size_t JsonView::Size() const {
    if (auto* list = Find<List>(node)) return list->size();
    if (auto* object = Find<Object>(node)) return object->size();
    return 0;
}

JsonView JsonView::At(size_t index) const {
    auto* list = Find<List>(node);
    return list && index < list->size() ? JsonView(&(*list)[index]) : JsonView();
}

void JsonView::Each(void (*visit)(void* context, const std::string& key, JsonView value), void* context) const {
    if (auto* object = Find<Object>(node))
        for (auto& [name, value] : *object) visit(context, name, JsonView(&value));
}

std::optional<bool> JsonView::Bool() const {
    auto* value = Find<bool>(node);
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<int64_t> JsonView::Integer() const {
    if (auto* value = Find<int64_t>(node)) return *value;
    if (auto* value = Find<uint64_t>(node))
        return *value <= uint64_t(std::numeric_limits<int64_t>::max()) ? std::optional(int64_t(*value)) : std::nullopt;
    auto* value = Find<double>(node);
    // The upper limit is exclusive because 2^63 itself doesn't fit, while -2^63 does. 3.0 passes
    // as 3; 3.5 fails, and so does NaN, as its comparisons are false.
    const bool fits = value && *value >= -0x1p63 && *value < 0x1p63 && std::trunc(*value) == *value;
    return fits ? std::optional(int64_t(*value)) : std::nullopt;
}

std::optional<uint64_t> JsonView::Unsigned() const {
    if (auto* value = Find<uint64_t>(node)) return *value;
    const auto value = Integer();
    // Covers signed and floating-point nodes: 4.0 gives 4, -1 gives nothing.
    return value && *value >= 0 ? std::optional(uint64_t(*value)) : std::nullopt;
}

std::optional<double> JsonView::Number() const {
    if (auto* value = Find<double>(node)) return std::isfinite(*value) ? std::optional(*value) : std::nullopt;
    // Above 2^53 this may round to the nearest double.
    if (auto* value = Find<uint64_t>(node)) return double(*value);
    if (auto* value = Find<int64_t>(node)) return double(*value);
    return {};
}

// Points into the tree, so it is valid only as long as the document's tree.
const std::string* JsonView::Text() const {
    return Find<std::string>(node);
}

std::optional<JsonDocument> JsonDocument::Parse(std::string_view text) {
    if (text.find('\0') != std::string_view::npos) return {};  // the parser would stop there
    auto root = std::make_shared<Node>();
    Builder builder(*root);
    if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return {};
    JsonDocument document;
    // The shared pointer remembers how to delete a Node even as a pointer to void. Copies of the
    // document share one tree.
    document.root = std::move(root);
    return document;
}

JsonView JsonDocument::Root() const {
    return JsonView(root.get());
}

namespace JsonDetail {

void WriteText(std::string& out, std::string_view text) {
    constexpr char digits[] = "0123456789abcdef";
    out += '"';
    for (char c : Utf8(CodePoints(text))) {  // a single invalid byte would make the whole document unreadable
        if (c == '"' || c == '\\') {
            out += '\\';
            out += c;
        } else if (c == '\n') {
            out += "\\n";
        } else if (uint8_t(c) < 0x20) {
            out += "\\u00";
            out += digits[uint8_t(c) >> 4];
            out += digits[uint8_t(c) & 15];
        } else {
            out += c;
        }
    }
    out += '"';
}

// Kept apart from the double version so that 0.1f is written as 0.1, not with the digits of the
// nearest double.
void WriteNumber(std::string& out, float value) {
    WriteShortest(out, value);
}
void WriteNumber(std::string& out, double value) {
    WriteShortest(out, value);
}

}  // namespace JsonDetail
}  // namespace Vorlane
