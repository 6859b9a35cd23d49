/*
 * Finds the line of a JSON entry by scanning the raw text. LineOf hands the path step by step to
 * one Reader, whose offset moves inward with each step it finds; the line breaks before that
 * offset then give the line number. Values on the way are skipped without being checked.
 */
#include "base/JsonPath.h"

#include <algorithm>

namespace Vorlane {
namespace {

/// Walks over a text that is known to be JSON.
class Reader {
public:
    explicit Reader(std::string_view text) : text(text) {}

    size_t Position() const { return at; }

    /// Moves to the value of that key or index; stays where it is when there is none.
    bool Enter(const std::string& step) {
        const size_t start = at;
        const bool object = Peek() == '{';
        if (!object && Peek() != '[') return false;
        ++at;
        for (int index = 0; Peek() != '}' && Peek() != ']'; ++index) {
            const std::string name = object ? Key() : std::to_string(index);
            // Moves past the white space before the value, so that the position, and thus the
            // line, is that of the value itself.
            Peek();
            if (name == step) return true;
            SkipValue();
            if (Peek() == ',') ++at;
        }
        at = start;
        return false;
    }

private:
    // Gives '}' at the end of the text, which also ends the loop in Enter.
    char Peek() {
        at = std::min(text.find_first_not_of(" \t\r\n", at), text.size());
        return at < text.size() ? text[at] : '}';
    }
    std::string Key() {
        const size_t start = at + 1;
        SkipText();
        // SkipText stops after the closing quote, hence the - 1: for "ab" at offset 0, start is 1,
        // `at` becomes 4 and the length 2.
        const std::string key(text.substr(start, at - start - 1));
        Peek();
        ++at;  // the colon
        return key;
    }
    void SkipText() {
        // A backslash takes the next character with it, so an escaped quote doesn't end the text.
        for (++at; at < text.size() && text[at] != '"'; ++at)
            if (text[at] == '\\') ++at;
        ++at;
    }
    void SkipValue() {
        // A plain value takes one round. For {"a":[1]} the depth goes 1, 1, 1, 2, 2, 1, 0.
        int depth = 0;
        do {  // one token per round
            const char c = Peek();
            if (c == '"') {
                SkipText();
            } else if (std::string_view("{}[],:").find(c) != std::string_view::npos) {
                depth += c == '{' || c == '[';
                depth -= c == '}' || c == ']';
                ++at;
            } else {
                at = std::min(text.find_first_of(",]} \t\r\n", at), text.size());
            }
        } while (depth > 0 && at < text.size());
    }

    std::string_view text;
    size_t at = 0;
};

}  // namespace

int LineOf(std::string_view json, const JsonPath& path) {
    Reader reader(json);
    for (const std::string& step : path)
        if (!reader.Enter(step)) break;
    return int(std::ranges::count(json.substr(0, reader.Position()), '\n')) + 1;
}

}  // namespace Vorlane
