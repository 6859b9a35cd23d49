#pragma once
#include "ui/SoundManager.h"

namespace Vorlane {

/// The old way to SoundManager.
struct MatchAudio {
    static void Effect(std::string_view key) { SoundManager::Here().PlaySFX(key); }
};

}  // namespace Vorlane
