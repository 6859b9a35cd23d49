#pragma once
#include <string_view>

#include "engine/Ref.h"
#include "save/Profile.h"

namespace Vorlane {

/// Which language the player chose: `The<LocalizationManager>()`. It is remembered on the phone and with the profile;
/// the texts themselves are `Texts`.
class LocalizationManager : public Tracked {
public:
    /// At the start: the save's language, else the one chosen before there was a save, else the phone's.
    void Init();
    LangueGames CurrentLanguage() const { return current; }
    /// Values that are no language change nothing.
    void SetLanguage(LangueGames language);

    /// "French", "fr-CA" or "FR". English for languages that the game doesn't speak.
    static LangueGames LanguageNamed(std::string_view name);

private:
    void Speak(LangueGames language);

    LangueGames current = LangueGames::French;
};

}  // namespace Vorlane
