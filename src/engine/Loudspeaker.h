#pragma once
// What AudioDevice does on its thread. For AudioDevice.cpp alone.

#include <AL/al.h>
#include <AL/alc.h>
#include <sndfile.h>

#include <array>
#include <map>
#include <memory>

#include "engine/AudioDevice.h"

namespace Vorlane {

class AudioDevice::Loudspeaker {
public:
    Loudspeaker();
    ~Loudspeaker();
    Loudspeaker(const Loudspeaker&) = delete;

    void Load(uint64_t sound, AudioSamples samples);
    void Forget(uint64_t sound);
    void Play(Ticket ticket, uint64_t sound, const Voicing& how);
    void Change(Ticket ticket, const Voicing& how);
    void Stop(Ticket ticket);
    int Sounding() const;
    /// Reads on in the files that play. To be called several times a second as long as it says so.
    bool ReadOn();

private:
    /// A file that is read while it plays, a piece after the other.
    struct Stream {
        std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, sf_close};
        SF_INFO info{};
        std::array<ALuint, 3> pieces{};
    };
    struct Sound {
        ALuint buffer = 0;  // 0: streamed, or silent
        std::filesystem::path file;
    };
    struct Voice {
        ALuint source = 0;
        Ticket ticket = 0;
        uint64_t sound = 0;
        bool loop = false;
        std::unique_ptr<Stream> stream;
    };
    void BeginStream(Voice& voice, const std::filesystem::path& file);
    void Queue(Voice& voice, ALuint piece);
    bool Sounds(const Voice& voice) const;
    Voice* FreeVoice();
    Voice* Find(Ticket ticket);
    void Apply(Voice& voice, const Voicing& how);
    void Silence(Voice& voice);

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::map<uint64_t, Sound> sounds;
    std::array<Voice, 32> voices;
};

}  // namespace Vorlane
