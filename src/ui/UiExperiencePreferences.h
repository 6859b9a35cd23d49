#pragma once
// Player settings for motion, flashes, camera shake, vibration, emotes and energy. They are read at every use, so a
// change takes effect at once.

#include "engine/Preferences.h"

namespace Vorlane {

class UiExperiencePreferences {
public:
    static constexpr const char *ReducedMotionKey = "Vorlane.ReducedMotion",
                                *ScreenFlashesKey = "Vorlane.ScreenFlashes", *CameraShakeKey = "Vorlane.CameraShake",
                                *HapticsKey = "Vorlane.Haptics", *OpponentEmotesKey = "Vorlane.OpponentEmotes",
                                *EnergySavingKey = "Vorlane.EnergySaving";

    static bool ReducedMotion() { return Preferences::Int(ReducedMotionKey, 0) != 0; }
    static bool ScreenFlashes() { return !ReducedMotion() && Preferences::Int(ScreenFlashesKey, 0) != 0; }
    /// Also covers hit-stops, the short freezes on impact.
    static bool CameraShake() { return !ReducedMotion() && Preferences::Int(CameraShakeKey, 1) != 0; }
    static bool Haptics() { return Preferences::Int(HapticsKey, 1) != 0; }
    static bool OpponentEmotes() { return Preferences::Int(OpponentEmotesKey, 1) != 0; }
    /// Matches run at 30 frames a second instead of 60.
    static bool EnergySaving() { return Preferences::Int(EnergySavingKey, 0) != 0; }

    static void Store(const char* key, bool on) {
        Preferences::Set(key, int(on));
        Preferences::Flush();
    }
};

}  // namespace Vorlane
