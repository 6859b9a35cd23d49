#pragma once
#include <memory>
#include <span>
#include <string_view>

#include "base/Random.h"
#include "engine/Audio.h"

namespace Vorlane {

/// Plays all sounds and keeps the volumes, across scene changes. Effects are loaded by name from Audio/SFX, music from
/// Audio/Music; an unknown name plays nothing. Volumes and mutes are stored preferences.
///
///     SoundManager::Here().PlaySFX("ui_confirm");
class SoundManager : public Component {
public:
    /// The current world's instance, created on the first call.
    static SoundManager& Here();

    void PlaySFX(std::string_view key, float pitch = 1, float volume = 1);
    void PlaySFX(std::shared_ptr<AudioClip> clip, float pitch = 1, float volume = 1);  // null plays nothing
    void PlayRandomSFX(std::span<const std::string_view> keys);
    /// Plays a spoken line from Audio/Voice at the volume of effects. It cuts off the previous one.
    void PlayVoice(std::string_view key);
    /// Fades the current music out, then the new one in, `fade` real seconds each. Music that is playing already goes
    /// on.
    void PlayMusic(std::string_view key, float fade);
    void StopMusic(float fade);
    /// Silences the music for that long, then fades it back in.
    void HushMusic(float seconds);
    /// Playback speed, 1 is normal. The next piece of music starts at 1 again.
    void SetMusicPace(float pace) { music->SetPitch(pace); }
    Event<std::string_view> Played;  // raised for every effect, even on a device without sound
    /// Loads an effect now, so that its first use doesn't read from disk.
    static std::shared_ptr<AudioClip> Prepare(std::string_view key);

    float MusicVolume() const { return musicLevel; }
    float SFXVolume() const { return sfxLevel; }
    void SetMasterVolume(float volume);
    void SetMusicVolume(float volume);
    void SetSFXVolume(float volume);
    /// For loops that other components play themselves: the master volume times the effects' volume, 0 when muted.
    float EffectsVolume() const { return effects->mute ? 0 : effects->Volume(); }
    void MuteMusic(bool mute);
    void MuteSFX(bool mute);

private:
    void OnCreated() override;
    void OnFrame() override;
    void SetLevel(float& level, std::string_view preference, float volume);
    void ApplyVolumes();
    void BeginNext();

    Random picks{1};  // separate, so that sounds don't change the computer's play
    Ref<AudioSource> effects, voice, music;
    float master = 1, musicLevel = 1, sfxLevel = 1;

    std::shared_ptr<AudioClip> next;                // starts when the current music has faded out
    float fade = 0, wantedFade = 0, fadeSpeed = 1;  // 0 silent, 1 full; speed per real second
    float hush = 0, hushedFor = 0;                  // 1 silent; real seconds left
};

}  // namespace Vorlane
