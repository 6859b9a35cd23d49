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
    void Unload(uint64_t sound);
    void Play(PlaybackId playback, uint64_t sound, const PlaybackSettings& settings);
    void Change(PlaybackId playback, const PlaybackSettings& settings);
    void Stop(PlaybackId playback);
    int PlayingVoices() const;
    /// Mixes and queues the next few milliseconds. Call it every 10 ms until it returns false.
    bool QueueNext();

private:
    struct Voice {
        PlaybackId playback = 0;  // 0 while it fades out
        uint64_t sound = 0;
        PlaybackSettings settings;
        float currentVolume = 0;  // moves gradually to `settings.volume`, since a jump clicks
        double at = 0;            // position in the samples, in frames
        AudioSamples read;        // streamed files only: the part that was read last
        std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, sf_close};
    };
    Voice* Find(PlaybackId playback);
    void MakeRoom();
    bool ReadNext(Voice& voice);
    bool Mix(Voice& voice);
    void LimitVolume();

    SDL_AudioDeviceID device = 0;
    std::map<uint64_t, AudioSamples> sounds;
    std::vector<Voice> voices;
    std::vector<float> mixed;  // left and right interleaved
    float level = 1;           // master volume, lowered while the mix is too loud
};

}  // namespace Vorlane
