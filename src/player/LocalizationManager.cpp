#include "player/LocalizationManager.h"

#include <array>

#include "backend/GameSave.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

struct KnownLanguage {
    LangueGames language;
    std::string_view name, code;
};
constexpr std::array<KnownLanguage, 4> Known{{{LangueGames::French, "French", "FR"},
                                              {LangueGames::English, "English", "EN"},
                                              {LangueGames::Spanish, "Spanish", "ES"},
                                              {LangueGames::German, "German", "DE"}}};

const KnownLanguage* Find(LangueGames language) {
    for (const auto& known : Known)
        if (known.language == language) return &known;
    return nullptr;
}

}  // namespace

LangueGames LocalizationManager::LanguageNamed(std::string_view name) {
    for (const auto& known : Known)
        if (EqualsIgnoreCase(name, known.name) || EqualsIgnoreCase(name.substr(0, 2), known.code))
            return known.language;
    return LangueGames::English;
}

void LocalizationManager::Init() {
    const LangueGames saved = The<GameSave>().Data().CurrentLanguage;
    Speak(Find(saved) ? saved : LanguageNamed(Preferences::Text("lang", Device::Language())));
}

void LocalizationManager::SetLanguage(LangueGames language) {
    const auto* chosen = Find(language);
    if (!chosen) return;
    Preferences::Set("lang", chosen->name);
    Preferences::Flush();
    auto& save = The<GameSave>();
    if (save.Data().savedProfiles) save.Data().savedProfiles->LangueGames = language;
    Speak(language);
    save.Write();
}

void LocalizationManager::Speak(LangueGames language) {
    current = language;
    The<GameSave>().Data().CurrentLanguage = language;
    const std::string_view code = Find(language)->code;
    if (code != Texts::Language()) Texts::SetLanguage(code);
}

}  // namespace Vorlane
