/*
 * Chooses the language and keeps its copies equal: the phone's preference, the save, the profile
 * and the texts in use. Init and SetLanguage both end in Apply, which switches the texts.
 */
#include "player/LocalizationManager.h"

#include <iterator>

#include "backend/GameSave.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

const Texts::LanguageInfo* Find(LangueGames language) {
    // Languages are numbered from 1 and the table from 0: value 1 is place 0, and value 0 finds
    // nothing.
    const int place = int(language) - 1;
    return place >= 0 && place < std::ssize(Texts::Languages) ? &Texts::Languages[place] : nullptr;
}

}  // namespace

LangueGames LocalizationManager::LanguageNamed(std::string_view name) {
    for (int i = 0; i < std::ssize(Texts::Languages); ++i)
        if (const auto& [code, english, own] = Texts::Languages[i];
            EqualsIgnoreCase(name, english) || EqualsIgnoreCase(name.substr(0, 2), code))
            return LangueGames(i + 1);
    return LangueGames::English;
}

void LocalizationManager::Init() {
    const LangueGames saved = The<GameSave>().Data().CurrentLanguage;
    Apply(Find(saved) ? saved : LanguageNamed(Preferences::Text("lang", Device::Language())));
}

void LocalizationManager::SetLanguage(LangueGames language) {
    const auto* chosen = Find(language);
    if (!chosen) return;
    // Stored as the English name, a form that LanguageNamed can read back in Init.
    Preferences::Set("lang", chosen->english);
    Preferences::Flush();
    auto& save = The<GameSave>();
    if (save.Data().savedProfiles) save.Data().savedProfiles->LangueGames = language;
    Apply(language);
    // Comes last, so that one write holds both the profile's language and the one set by Apply.
    save.Write();
}

void LocalizationManager::Apply(LangueGames language) {
    current = language;
    The<GameSave>().Data().CurrentLanguage = language;
    // The language must be in the table, because the result of Find is used without a test.
    const std::string_view code = Find(language)->code;
    if (code != Texts::Language()) Texts::SetLanguage(code);
}

}  // namespace Vorlane
