#pragma once
// Shorthands for the windows that reveal rewards.

#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

inline bool Still() {
    return UiExperiencePreferences::ReducedMotion();
}

inline void Effect(std::string_view key, float pitch = 1, float volume = 1) {
    SoundManager::Here().PlaySFX(key, pitch, volume);
}

}  // namespace Vorlane
