#pragma once
#include <algorithm>
#include <functional>
#include <string_view>

namespace Vorlane {

/// The sounds and volumes of a match. Whoever owns the game's sounds fills the slots; an empty one is silence, and
/// leaves the menu's sliders where they are.
class MatchAudio {
public:
    static inline std::function<float()> GetMusic, GetEffects;
    static inline std::function<void(float volume)> SetMusic, SetEffects;
    static inline std::function<void(std::string_view key)> PlayEffect;

    /// For the sounds that the match plays from clips of its own, 0..1.
    static float EffectsVolume() { return effectsVolume; }
    static void SetEffectsVolume(float volume) { effectsVolume = std::clamp(volume, 0.0f, 1.0f); }

    /// Plays an effect of the game's sound bank; a sound that fails is skipped.
    static void Effect(std::string_view key);

private:
    static inline float effectsVolume = 1;
};

}  // namespace Vorlane
