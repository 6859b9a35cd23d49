#pragma once
// Shorthands for windows with animations and sounds.

#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

inline bool ReducedMotion() {
    return UiExperiencePreferences::ReducedMotion();
}

inline void PlaySound(std::string_view key, float pitch = 1, float volume = 1) {
    SoundManager::Here().PlaySFX(key, pitch, volume);
}

}  // namespace Vorlane
