#pragma once
#include <memory>
#include <span>
#include <string_view>

#include "base/Random.h"
#include "engine/Audio.h"

namespace Vorlane {

/// The game's one place for sounds and volumes, across changes of scene: effects from Audio/SFX, music from
/// Audio/Music, each by name. Volumes and mutes are stored preferences; a name without a sound is silence.
///
///     SoundManager::Here().PlaySFX("ui_confirm");
class SoundManager : public Component {
public:
    /// The running game's own, made at the first call.
    static SoundManager& Here();

    void PlaySFX(std::string_view key, float pitch = 1, float volume = 1);
    void PlaySFX(std::shared_ptr<AudioClip> clip, float pitch = 1, float volume = 1);  // null is silence
    void PlayRandomSFX(std::span<const std::string_view> keys);
    /// A spoken line from Audio/Voice, as loud as effects are. It cuts off the one before.
    void PlayVoice(std::string_view key);
    /// Fades from what plays to this, in real seconds each. Nothing changes when it plays already.
    void PlayMusic(std::string_view key, float fade, bool loop = true);
    void StopMusic(float fade);
    /// The music holds its breath for a moment, and comes back by itself.
    void HushMusic(float seconds);
    /// 1 as written, more for a hurry; the next piece of music begins at its own.
    void SetMusicPace(float pace) { music->SetPitch(pace); }
    Event<std::string_view> Played;  // every effect asked for, also on a device without sound
    /// Reads an effect from the disk now, so that its first use doesn't.
    static std::shared_ptr<AudioClip> Prepare(std::string_view key);

    float MusicVolume() const { return musicLevel; }
    float SFXVolume() const { return sfxLevel; }
    void SetMasterVolume(float volume);
    void SetMusicVolume(float volume);
    void SetSFXVolume(float volume);
    bool MusicMuted() const { return music->mute; }
    bool SFXMuted() const { return effects->mute; }
    void MuteMusic(bool mute);
    void MuteSFX(bool mute);

private:
    void OnCreated() override;
    void OnFrame() override;
    void SetLevel(float& level, std::string_view preference, float volume);
    void ApplyVolumes();
    void BeginNext();

    Random picks{1};  // of its own: what is heard must not change how the computer plays
    Ref<AudioSource> effects, voice, music;
    float master = 1, musicLevel = 1, sfxLevel = 1;

    std::shared_ptr<AudioClip> next;  // begins once the music before it has faded out
    bool nextLoops = true;
    float fade = 0, wantedFade = 0, fadeSpeed = 1;  // 0 silent, 1 whole; a real second
    float hush = 0, hushedFor = 0;                  // 1 silent; real seconds
};

}  // namespace Vorlane
