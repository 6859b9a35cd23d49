#pragma once
// What all windows that open treasures say: whether they may move, and what they sound like.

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
