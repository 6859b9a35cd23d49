#pragma once
// The part of AudioDevice that runs on its thread: loads sounds, mixes the playing ones and queues the result in SDL.
// Only for AudioDevice.cpp.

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
    /// Mixes and queues the next few milliseconds. Call it every 10 ms for as long as it returns true.
    bool PlayOn();

private:
    struct Voice {
        Ticket ticket = 0;  // 0 while it fades out
        uint64_t sound = 0;
        Voicing how;
        float loudness = 0;  // current volume: moves gradually to `how.volume`, since a jump clicks
        double at = 0;       // position in the samples, in frames
        AudioSamples read;   // streamed files only: the part that was read last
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
    std::vector<float> mixed;  // left and right interleaved
    float level = 1;           // master volume, lowered while the mix is too loud
};

}  // namespace Vorlane
