#include "server/StaffNames.h"

#include <algorithm>
#include <vector>

#include "base/Text.h"

namespace Vorlane {
namespace {

constexpr const char* Game = "vorlane";
constexpr const char* Roles[] = {"admin",      "administrador", "administrateur", "administrator", "moderador",
                                 "moderateur", "moderator",     "modo",           "official",      "officiel",
                                 "oficial",    "offiziell",     "staff",          "support"};

/// The words of a name in small letters without accents, and with "l" for "i", since a capital i looks like an l:
/// "Modérateur.42" and "LeModerateur" both contain "moderateur". Digits separate words, or stand for the letters that
/// they resemble.
std::vector<std::string> WordsOf(const std::string& name, bool digitsAreLetters) {
    constexpr std::string_view Lookalikes = "ol?eas?t??";  // of 0 to 9
    std::vector<std::string> words(1);
    bool afterSmallLetter = false;
    for (char32_t c : CodePoints(Decompose(name))) {
        if (IsNonSpacingMark(c)) continue;
        if (digitsAreLetters && c >= '0' && c <= '9') c = char32_t(Lookalikes[c - '0']);
        const bool capital = c >= 'A' && c <= 'Z', small = c >= 'a' && c <= 'z';
        if ((capital && afterSmallLetter) || (!capital && !small)) words.emplace_back();
        if (capital || small) words.back() += (c | 0x20) == 'i' ? 'l' : char(c | 0x20);
        afterSmallLetter = small;
    }
    return words;
}

}  // namespace

bool PosesAsStaff(const std::string& name) {
    for (bool digitsAreLetters : {false, true}) {
        std::vector<std::string> words = WordsOf(name, digitsAreLetters);
        const std::string all = Join(words, "");
        if (all.find(Game) != all.npos) return true;
        words.push_back(all);
        for (const char* role : Roles)
            if (std::ranges::find(words, Replace(role, "i", "l")) != words.end()) return true;
    }
    return false;
}

}  // namespace Vorlane
