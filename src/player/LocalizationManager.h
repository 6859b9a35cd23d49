#pragma once
#include <string_view>

#include "engine/Ref.h"
#include "save/Profile.h"

namespace Vorlane {

/// The player's language: `The<LocalizationManager>()`. It is stored on the phone and in the profile; the texts
/// themselves are in `Texts`.
class LocalizationManager : public Tracked {
public:
    /// At startup: uses the save's language, else the last one chosen on this phone, else the phone's own.
    void Init();
    LangueGames CurrentLanguage() const { return current; }
    /// Invalid values are ignored.
    void SetLanguage(LangueGames language);

    /// Accepts "French", "fr-CA" or "FR". English if the game doesn't have the language.
    static LangueGames LanguageNamed(std::string_view name);

private:
    void Apply(LangueGames language);

    LangueGames current = LangueGames::French;
};

}  // namespace Vorlane
