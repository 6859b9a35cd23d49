#pragma once
#include <memory>
#include <span>
#include <string>

#include "engine/Component.h"

namespace Vorlane {

class AudioClip {
public:
    /// From one channel of samples in −1..1. Files come through Resources::Load<AudioClip>.
    static std::shared_ptr<AudioClip> FromSamples(std::string name, std::span<const float> samples, int rate);
    const std::string& Name() const { return name; }
    float Seconds() const { return seconds; }

private:
    friend class AudioDevice;
    std::string name;
    float seconds = 0;
    std::shared_ptr<void> buffer;
};

/// Plays sounds, or keeps silent where there is no device.
class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> clip;
    bool loop = false, playOnStart = false, mute = false;

    float Volume() const { return volume; }
    float Pitch() const { return pitch; }
    void SetVolume(float v);
    void SetPitch(float p);
    void Play();                                                        // `clip`
    void Stop();
    bool Playing() const;
    /// Another sound on top of what plays, with a pitch and a volume of its own.
    void PlayOnce(std::shared_ptr<AudioClip> clip, float volume = 1, float pitch = 1);

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    float volume = 1, pitch = 1;
    std::shared_ptr<void> voices;
};

}  // namespace Vorlane
