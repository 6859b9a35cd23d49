#pragma once
// The loudspeaker behind AudioSource. For Audio.cpp alone.

#include <AL/al.h>
#include <AL/alc.h>

#include <array>
#include <cstdint>
#include <memory>
#include <span>

namespace Vorlane {

class AudioBuffer;

/// How a sound is played.
struct Voicing {
    float volume = 1, pitch = 1;
    bool loop = false;
};

/// Opened by the first sound, closed with the last one that holds it. A game without a device runs on in silence.
class AudioDevice : public std::enable_shared_from_this<AudioDevice> {
public:
    using Ticket = uint64_t;  // one playing of one sound; 0 is none

    static std::shared_ptr<AudioDevice> Get();
    ~AudioDevice();

    std::shared_ptr<AudioBuffer> Load(std::span<const int16_t> samples, int channels, int rate);
    /// When all voices sound, the oldest that doesn't loop makes room.
    Ticket Play(const AudioBuffer& buffer, const Voicing& how);
    void Change(Ticket ticket, const Voicing& how);
    void Stop(Ticket ticket);
    int Sounding() const;  // how many voices do

private:
    friend class AudioBuffer;
    AudioDevice();

    struct Voice {
        ALuint source = 0;
        Ticket ticket = 0;
        ALuint buffer = 0;
        bool loop = false;
    };
    bool Sounds(const Voice& voice) const;
    Voice* FreeVoice();
    Voice* Find(Ticket ticket);
    void Apply(Voice& voice, const Voicing& how);
    void Silence(Voice& voice);
    void Unload(ALuint buffer);

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::array<Voice, 32> voices;
    Ticket last = 0;
};

/// A sound's samples in the device's memory; without a device just a name for nothing. What still plays it falls
/// silent when it goes.
class AudioBuffer {
public:
    AudioBuffer(std::shared_ptr<AudioDevice> device, ALuint name) : device(std::move(device)), name(name) {}
    ~AudioBuffer();
    AudioBuffer(const AudioBuffer&) = delete;
    ALuint Name() const { return name; }

private:
    std::shared_ptr<AudioDevice> device;
    ALuint name;
};

}  // namespace Vorlane
