#pragma once
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Component.h"

namespace Vorlane {

class AudioBuffer;
struct AudioSamples;
struct PlaybackSettings;

class AudioClip {
public:
    /// From one channel of samples in −1..1. Files come through Resources::Load<AudioClip>.
    static std::shared_ptr<AudioClip> FromSamples(std::string name, std::span<const float> samples, int rate);
    /// Null when there is no such file or it can't be read.
    static std::shared_ptr<AudioClip> FromFile(const std::string& name, const std::filesystem::path& path);
    const std::string& Name() const { return name; }
    float Seconds() const { return seconds; }

private:
    friend class AudioSource;
    static std::shared_ptr<AudioClip> Make(std::string name, float seconds, AudioSamples samples);

    std::string name;
    float seconds = 0;
    std::shared_ptr<AudioBuffer> buffer;
};

/// Plays sounds, or keeps silent where there is no device.
class AudioSource : public Component {
public:
    AudioSource();
    ~AudioSource() override;

    std::shared_ptr<AudioClip> clip;
    bool loop = false, playOnStart = false, mute = false;

    float Volume() const { return volume; }
    void SetVolume(float v);
    void SetPitch(float p);
    void Play();  // `clip`
    void Stop();
    bool Playing() const;  // any of its sounds
    /// Plays another sound on top of the current ones, with its own volume and pitch.
    void PlayOnce(std::shared_ptr<AudioClip> clip, float volume = 1, float pitch = 1);

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

    struct Voice;
    void Start(Voice voice);
    PlaybackSettings SettingsOf(const Voice& voice) const;
    void Apply();

    float volume = 1, pitch = 1;
    bool appliedMute = false, appliedLoop = false;
    std::vector<Voice> voices;
};

}  // namespace Vorlane
