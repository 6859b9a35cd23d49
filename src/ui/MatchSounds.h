#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/Audio.h"

namespace Vorlane {

/// Plays the game's sounds by name, across changes of scene: effects from Audio/SFX, music from Audio/Music. An unknown
/// name is silence.
class MatchSounds : public Component {
public:
    /// The running game's own, made at the first call.
    static MatchSounds& Here();

    void Play(std::string_view key, float pitch = 1, float volume = 1);
    /// In a loop; nothing changes when it plays already.
    void PlayMusic(std::string_view key, float fade);
    void StopMusic(float fade);
    Event<std::string_view> Played;  // every effect asked for, also on a device without sound
    /// Reads an effect from the disk now, so that its first use doesn't.
    static std::shared_ptr<AudioClip> Prepare(std::string_view key);

private:
    void OnCreated() override;
    void OnFrame() override;

    Ref<AudioSource> effects, music;
    float wantedMusic = 0, fadeSpeed = 1;  // volume, and volume a real second
};

}  // namespace Vorlane
