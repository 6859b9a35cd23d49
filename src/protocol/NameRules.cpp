#include "protocol/NameRules.h"

#include <algorithm>
#include <vector>

#include "base/Text.h"

namespace Vorlane {
namespace {

constexpr const char* Game = "vorlane";
constexpr const char* Roles[] = {"admin",     "administrador", "administrateur", "administrator", "moderacion",
                                 "moderador", "moderateur",    "moderation",     "moderator",     "modo",
                                 "official",  "officiel",      "oficial",        "offiziell",     "staff"};
constexpr const char* RoleAlone = "support";  // "SupportPSG" is a supporter
constexpr const char* Plurals[] = {"", "s", "es"};

/// Letters that look like Latin ones, each above its likeness. Words wholly in Cyrillic or Greek never become a role:
/// they have no common letters like d and f, nor like all of "support".
constexpr std::pair<std::u32string_view, std::string_view> Lookalikes[] = {
    {U"АВЕЅІЈКМНОРСТХӀѴ", "ABESIJKMHOPCTXIV"},  // Cyrillic
    {U"аеѕіјкмопгрстхԁӏѵ", "aesijkmonrpctxdlv"},
    {U"ΑΒΕΖΗΙΚΜΝΟΡΤΥΧ", "ABEZHIKMNOPTYX"},  // Greek
    {U"αειηκνορςτυ", "aeinkvopstu"},
    {U"ᴀᴄᴅᴇꜰɪʟᴍɴᴏᴘʀꜱᴛᴜᴠ", "acdefilmnoprstuv"},  // small capitals
    {U"ıłøđ", "ilod"}};
static_assert(std::ranges::all_of(Lookalikes, [](const auto& row) { return row.first.size() == row.second.size(); }));

char32_t ToLatin(char32_t c) {
    if (c >= U'\uFF01' && c <= U'\uFF5E') return c - 0xFEE0;  // full-width forms
    for (const auto& [letters, latin] : Lookalikes)
        if (const size_t place = letters.find(c); place != letters.npos) return char32_t(latin[place]);
    return c;
}

/// The words of a name in small letters without accents, and with "l" for "i", since a capital i looks like an l:
/// "Modérateur.42" and "LeModerateur" both contain "moderateur". Digits separate words, or stand for the letters that
/// they resemble.
std::vector<std::string> WordsOf(const std::string& name, bool digitsAreLetters) {
    constexpr std::string_view LikeDigits = "ol?eas?t??";  // of 0 to 9
    std::vector<std::string> words(1);
    bool afterSmallLetter = false;
    for (const char32_t letter : CodePoints(Decompose(name))) {
        if (IsNonSpacingMark(letter)) continue;
        char32_t c = ToLatin(letter);
        if (digitsAreLetters && c >= '0' && c <= '9') c = char32_t(LikeDigits[c - '0']);
        const bool capital = c >= 'A' && c <= 'Z', small = c >= 'a' && c <= 'z';
        if ((capital && afterSmallLetter) || (!capital && !small)) words.emplace_back();
        if (capital || small) words.back() += (c | 0x20) == 'i' ? 'l' : char(c | 0x20);
        afterSmallLetter = small;
    }
    return words;
}

/// In one word, or from the beginning of a word: "TrevorLane" merely contains these letters.
bool HasGamesName(const std::vector<std::string>& words) {
    const std::string all = Join(words, "");
    size_t start = 0;
    for (const std::string& word : words) {
        if (word.find(Game) != word.npos || all.substr(start).starts_with(Game)) return true;
        start += word.size();
    }
    return false;
}

bool IsRole(const std::string& word, const std::string& role) {
    const std::string normal = Replace(role, "i", "l");
    return std::ranges::any_of(Plurals, [&](const char* plural) { return word == normal + plural; });
}

}  // namespace

bool PosesAsStaff(const std::string& name) {
    for (bool digitsAreLetters : {false, true}) {
        std::vector<std::string> words = WordsOf(name, digitsAreLetters);
        const std::string all = Join(words, "");
        if (HasGamesName(words) || IsRole(all, RoleAlone)) return true;
        words.push_back(all);
        for (const std::string& word : words)
            if (std::ranges::any_of(Roles, [&](const char* role) { return IsRole(word, role); })) return true;
    }
    return false;
}

bool HasPhoneNumber(std::string_view name) {
    constexpr size_t FewestDigits = 8;
    size_t digits = 0, most = 0;  // in a row, whatever signs separate them
    for (const char32_t c : CodePoints(name)) {
        if (IsLetter(c)) digits = 0;
        if (IsDigit(c)) most = std::max(most, ++digits);
    }
    const bool isGenerated =
        ToLower(name).starts_with(GeneratedName) && name.size() == GeneratedName.size() + FewestDigits;
    return most >= FewestDigits && !isGenerated;
}

}  // namespace Vorlane
