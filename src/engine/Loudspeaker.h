#pragma once
// What AudioDevice does on its thread: reads sounds, mixes those that play and hands them to SDL. For AudioDevice.cpp
// alone.

#include <SDL_audio.h>
#include <sndfile.h>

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
    /// Mixes the next moments. To be called every 10 ms as long as it says so.
    bool PlayOn();

private:
    struct Voice {
        Ticket ticket = 0;  // 0 while it fades out
        uint64_t sound = 0;
        Voicing how;
        float loudness = 0;  // follows the volume: a jump would be heard as a click
        double at = 0;       // in frames of the samples
        AudioSamples read;   // of a file that is read while it plays, the piece that it has come to
        std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, sf_close};
    };
    Voice* Find(Ticket ticket);
    void MakeRoom();
    bool ReadOn(Voice& voice);
    bool Mix(Voice& voice);
    void KeepWithinBounds();

    SDL_AudioDeviceID device = 0;
    std::map<uint64_t, AudioSamples> sounds;
    std::vector<Voice> voices;
    std::vector<float> mixed;  // left and right in turn
    float level = 1;           // of all that sounds
};

}  // namespace Vorlane
