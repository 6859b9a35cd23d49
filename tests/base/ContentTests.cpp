/*
 * Compares the text tables, the source code and the art folder with each other, so that nothing is
 * missing, doubled or left over. French is the reference: the tables of the listed languages must
 * have its keys and placeholders, literal texts in the code must equal it, and its keys must be
 * used somewhere. For the last check the string literals of the code are gathered, and a key
 * passes if it stands there whole or can be composed from a known prefix and name. Paths are
 * relative, so the tests must run in the folder that holds `content` and `src`.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "base/Files.h"
#include "base/Json.h"
#include "base/Texts.h"

using namespace Vorlane;

namespace {

// Records are read by field name, so `key` and `value`, and `items` below, must be spelled as in
// the JSON files.
struct Line {
    std::string key, value;
    VORLANE_RECORD(key, value)
};

struct Table {
    std::vector<Line> items;
    VORLANE_RECORD(items)
};

// A missing or invalid table fails the test but returns an empty list, so the caller goes on;
// `language` is the ending of the file name, such as "FR".
std::vector<Line> ReadTexts(const std::string& language) {
    const auto file = Files::ReadText("content/Localization/Localization_" + language + ".json");
    const auto table = file ? FromJson<Table>(*file) : std::nullopt;
    EXPECT_TRUE(table) << language;
    return table ? table->items : std::vector<Line>();
}

// A multiset, because a translation may change the order of placeholders but not their number:
// "{1} {0} {0}" equals "{0} {1} {0}", but not "{0} {1}". The format counts too, so "{0:00}"
// differs from "{0}".
std::multiset<std::string> Placeholders(const std::string& text) {
    static const std::regex placeholder(R"(\{[^}]*\})");
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder), std::sregex_token_iterator()};
}

/// The text of one or more adjacent string literals, without quotes and escapes.
std::string Spoken(const std::string& literals) {
    const size_t first = literals.find('"') + 1;
    const std::string inside = literals.substr(first, literals.rfind('"') - first);
    // Joins adjacent literals: `ab" "cd` becomes `abcd`. A quote after a backslash belongs to the
    // text and stays, and `^` covers an empty first literal. This must come before the escapes are
    // undone, or quotes in the text could pass for the border of a literal.
    const std::string text = std::regex_replace(inside, std::regex(R"re(([^\\]|^)"\s*")re"), "$1");
    const std::string lines = std::regex_replace(text, std::regex(R"(\\n)"), "\n");
    // Besides line breaks, only escaped quotes and no-break spaces are undone; other escapes stay
    // as written in the code.
    return std::regex_replace(std::regex_replace(lines, std::regex(R"(\\")"), "\""), std::regex(R"(\\u00a0)"),
                              "\u00a0");
}

/// Adds all string literals of a file, except those in comment lines.
void AddLiterals(const std::string& file, std::set<std::string>& literals) {
    std::istringstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        // A blank line has to be caught first, because `compare` throws for a position of npos.
        if (const size_t first = line.find_first_not_of(' '); first == line.npos || line.compare(first, 2, "//") == 0)
            continue;
        for (size_t from = line.find('"'), to; from != line.npos; from = line.find('"', to + 1)) {
            // A backslash also skips the character after it, so `"a\"b"` is one literal, stored
            // with its escape as `a\"b`. A quote that does not close on its line ends the search
            // there.
            for (to = from + 1; to < line.size() && line[to] != '"'; ++to) to += line[to] == '\\';
            if (to >= line.size()) break;
            literals.insert(line.substr(from + 1, to - from - 1));
        }
    }
}

/// Names that may be part of a text key: string literals of the code, catalogue items, emotes and digits.
std::set<std::string> Names(const std::set<std::string>& code) {
    std::set<std::string> names = code;
    // Takes all quoted strings of the catalogue, field names included, which is harmless for a
    // lookup.
    AddLiterals(Files::ReadText("content/Collection/Catalogue.json").value_or(""), names);
    for (const auto& drawing : std::filesystem::directory_iterator("content/art/Emotes"))
        names.insert(drawing.path().stem().string());
    // Keys may number their texts either way, so 7 is added as "7" and as "07".
    for (int number = 0; number < 15; ++number) {
        names.insert(std::to_string(number));
        names.insert(FormatNumber(number, "00"));
    }
    return names;
}

/// Whether the code builds this key from a prefix, a name and a suffix, and still contains the prefix.
bool IsComposed(const std::string& key, const std::set<std::string>& code, const std::set<std::string>& names) {
    // Pairs of prefix and suffix; the name stands between them. "Emote_Wave_Name" would need the
    // literal "Emote_" in the code and the name "Wave". A new kind of composed key needs a rule
    // here, or its texts are reported as unused.
    constexpr std::pair<std::string_view, std::string_view> rules[] = {
        {"Item_", "_Name"},          {"Item_", "_Description"}, {"Emote_", "_Name"},        {"Tutorial_", "_Title"},
        {"Tutorial_", "_Body"},      {"Training_Title_", ""},   {"Training_Overview_", ""}, {"Training_Hint_", ""},
        {"Adventure_Opponent_", ""}, {"LOADING_TIP_", ""},      {"Home_Card_", ""},         {"Home_Card_", "Hint"},
        {"Cup_Team_", ""},
    };
    // Covers keys made with a format pattern: "Tip_07" counts as used if the code has the literal
    // "Tip_{0:00}".
    if (code.contains(std::regex_replace(key, std::regex("[0-9]{2}$"), "{0:00}"))) return true;
    return std::ranges::any_of(rules, [&](const auto& rule) {
        const auto& [start, end] = rule;
        if (!code.contains(std::string(start)) || !key.starts_with(start) || !key.ends_with(end)) return false;
        // The name must not be empty. The check also has to come before `substr`, since the
        // unsigned subtraction would wrap if prefix and suffix overlapped.
        return key.size() > start.size() + end.size() &&
               names.contains(key.substr(start.size(), key.size() - start.size() - end.size()));
    });
}

}  // namespace

TEST(Content, HasTheSameTextsInAllLanguages) {
    std::map<std::string, std::string> french;
    // `emplace` refuses a key that is already there, which reveals duplicates within the French
    // table.
    for (const Line& line : ReadTexts("FR")) EXPECT_TRUE(french.emplace(line.key, line.value).second) << line.key;
    ASSERT_FALSE(french.empty());

    for (const auto& spoken : Texts::Languages) {
        const std::string language(spoken.code);
        std::set<std::string> translated;
        for (const Line& line : ReadTexts(language)) {
            EXPECT_TRUE(translated.insert(line.key).second) << language << " has twice " << line.key;
            // Has to stop the test: `french[line.key]` below would add the unknown key, which
            // would then count as French.
            ASSERT_TRUE(french.contains(line.key)) << language << " alone has " << line.key;
            EXPECT_FALSE(line.value.empty()) << language << ' ' << line.key;
            EXPECT_EQ(Placeholders(line.value), Placeholders(french[line.key])) << language << ' ' << line.key;
        }
        // The other direction. Together with the checks above, both tables have exactly the same
        // keys.
        for (const auto& [key, text] : french) EXPECT_TRUE(translated.contains(key)) << language << " lacks " << key;
    }
}

TEST(Content, HasEachTextOfTheCode) {
    std::map<std::string, std::string> french;
    for (const Line& line : ReadTexts("FR")) french[line.key] = line.value;
    // Finds calls such as `Get("Home_Title", "Hello " "you")`, with the key in group 1 and the
    // adjacent literals in group 2. Keys that are computed are not seen. The raw string needs its
    // own delimiter because the pattern itself contains `)"`.
    const std::regex asked(R"re(\bGet\(\s*"([A-Z]\w*_\w+)",\s*((?:"(?:[^"\\]|\\.)*"\s*)+)[,)])re");
    int found = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        if (file.path().extension() != ".cpp") continue;
        // Must be a named variable, because the regex iterator and its matches point into it.
        const std::string code = Files::ReadText(file.path()).value_or("");
        for (std::sregex_iterator text(code.begin(), code.end(), asked), end; text != end; ++text, ++found) {
            const std::string said = Spoken((*text)[2]);  // empty if only the table has the text
            EXPECT_TRUE(french.contains((*text)[1])) << (*text)[1] << " in " << file.path();
            if (!said.empty()) EXPECT_EQ(french[(*text)[1]], said) << (*text)[1] << " in " << file.path();
        }
    }
    // Guards against a pattern that no longer matches anything and so passes without checking.
    EXPECT_GT(found, 0);
}

TEST(Content, HasNoUnusedTexts) {
    std::set<std::string> code;
    // Reads headers as well as sources, since a key may stand in either.
    for (const auto& file : std::filesystem::recursive_directory_iterator("src"))
        if (file.is_regular_file()) AddLiterals(Files::ReadText(file.path()).value_or(""), code);
    const std::set<std::string> names = Names(code);
    for (const Line& line : ReadTexts("FR"))
        EXPECT_TRUE(code.contains(line.key) || IsComposed(line.key, code, names)) << line.key;
}

TEST(Content, ListsOnlyExistingPicturesAsStretchable) {
    const auto table = Files::ReadText("content/art/sprites.txt");
    ASSERT_TRUE(table);
    std::istringstream lines(*table);
    std::set<std::string> seen;
    for (std::string line; std::getline(lines, line);) {
        if (line.empty() || line[0] == '#') continue;
        std::istringstream words(line);
        std::string path, equals;
        // Four numbers are expected after `path =`. A missing one makes the stream fail, and a
        // negative one fails the minimum check.
        float left = -1, bottom = -1, right = -1, top = -1;
        words >> path >> equals >> left >> bottom >> right >> top;
        EXPECT_TRUE(words && equals == "=" && std::min({left, bottom, right, top}) >= 0) << line;
        EXPECT_TRUE(seen.insert(path).second) << path << " stands twice";
        EXPECT_TRUE(Files::ReadText("content/art/" + path + ".svg")) << path;
    }
    EXPECT_FALSE(seen.empty());
}
