#include "engine/Loudspeaker.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"

namespace Vorlane {
namespace {

constexpr int Rate = 44100, BlockSize = 512;  // frames per second; frames mixed at once
constexpr size_t MostVoices = 32;
constexpr float Centre = 0.7f;  // volume of a centred sound in each channel

}  // namespace

AudioDevice::Loudspeaker::Loudspeaker() : mixed(BlockSize * 2) {
    const SDL_AudioSpec wanted{.freq = Rate, .format = AUDIO_F32SYS, .channels = 2, .samples = BlockSize};
    // Not SDL_Init: another thread may be inside it to open the window.
    if (SDL_AudioInit(nullptr) == 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device)
        SDL_PauseAudioDevice(device, 0);
    else
        LogInfo("[AudioDevice] No sound on this device");
}

AudioDevice::Loudspeaker::~Loudspeaker() {
    if (device) SDL_CloseAudioDevice(device);
    SDL_AudioQuit();
    SDL_TLSCleanup();  // SDL does this by itself only for threads that it created
}

// --- sounds ---

void AudioDevice::Loudspeaker::Load(uint64_t sound, AudioSamples samples) {
    if (!device) return;
    if (!samples.streamed && !samples.file.empty()) {
        SF_INFO info{};
        const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(samples.file.c_str(), SFM_READ, &info),
                                                               sf_close);
        if (!file) return;  // deleted since its length was read
        samples.channels = info.channels, samples.rate = info.samplerate;
        // Read in parts, since a damaged file may claim any length: never allocate that much at once.
        std::vector<int16_t> piece(size_t(info.samplerate) * info.channels);
        while (const sf_count_t frames = sf_readf_short(file.get(), piece.data(), info.samplerate))
            samples.values.insert(samples.values.end(), piece.begin(), piece.begin() + frames * info.channels);
    }
    sounds[sound] = std::move(samples);
}

void AudioDevice::Loudspeaker::Unload(uint64_t sound) {
    std::erase_if(voices, [sound](const Voice& voice) { return voice.sound == sound; });
    sounds.erase(sound);
}

/// Reads the next half second of a streamed file. False at its end.
bool AudioDevice::Loudspeaker::ReadNext(Voice& voice) {
    const sf_count_t most = voice.read.rate / 2;
    voice.read.values.resize(size_t(most * voice.read.channels));
    sf_count_t frames = sf_readf_short(voice.file.get(), voice.read.values.data(), most);
    if (frames <= 0 && voice.settings.loop && sf_seek(voice.file.get(), 0, SEEK_SET) == 0)
        frames = sf_readf_short(voice.file.get(), voice.read.values.data(), most);
    voice.read.values.resize(size_t(std::max<sf_count_t>(frames, 0) * voice.read.channels));
    return frames > 0;
}

// --- voices ---

void AudioDevice::Loudspeaker::Play(PlaybackId playback, uint64_t number, const PlaybackSettings& settings) {
    const auto sound = sounds.find(number);
    if (sound == sounds.end()) return;
    Voice voice{.playback = playback, .sound = number, .settings = settings, .currentVolume = settings.volume};
    if (sound->second.streamed) {
        SF_INFO info{};
        voice.file.reset(sf_open(sound->second.file.c_str(), SFM_READ, &info));
        voice.read.channels = info.channels, voice.read.rate = info.samplerate;
        if (!voice.file || !ReadNext(voice)) return;
    }
    MakeRoom();
    voices.push_back(std::move(voice));
}

/// If all voices are in use, removes the oldest that doesn't loop.
void AudioDevice::Loudspeaker::MakeRoom() {
    if (voices.size() < MostVoices) return;
    const auto oldest = std::ranges::find_if(voices, [](const Voice& voice) { return !voice.settings.loop; });
    voices.erase(oldest == voices.end() ? voices.begin() : oldest);
}

AudioDevice::Loudspeaker::Voice* AudioDevice::Loudspeaker::Find(PlaybackId playback) {
    const auto found = std::ranges::find(voices, playback, &Voice::playback);
    return playback && found != voices.end() ? &*found : nullptr;
}

void AudioDevice::Loudspeaker::Change(PlaybackId playback, const PlaybackSettings& settings) {
    if (Voice* voice = Find(playback)) voice->settings = settings;
}

void AudioDevice::Loudspeaker::Stop(PlaybackId playback) {
    Voice* voice = Find(playback);
    if (!voice) return;
    voice->playback = 0;
    voice->settings.volume = 0;
}

int AudioDevice::Loudspeaker::PlayingVoices() const {
    return int(std::ranges::count_if(voices, [](const Voice& voice) { return voice.playback != 0; }));
}

// --- mixing ---

bool AudioDevice::Loudspeaker::QueueNext() {
    constexpr Uint32 ahead = 4 * BlockSize * 2 * sizeof(float);  // 46 ms, in case the thread wakes up late
    while (!voices.empty() && SDL_GetQueuedAudioSize(device) < ahead) {
        std::ranges::fill(mixed, 0.0f);
        std::erase_if(voices, [this](Voice& voice) { return !Mix(voice); });
        LimitVolume();
        SDL_QueueAudio(device, mixed.data(), Uint32(mixed.size() * sizeof(float)));
    }
    return !voices.empty();
}

/// Adds the next block of the voice to the mix. False when the voice has ended.
bool AudioDevice::Loudspeaker::Mix(Voice& voice) {
    const AudioSamples& samples = voice.file ? voice.read : sounds[voice.sound];
    const int channels = samples.channels;
    const double step = double(voice.settings.pitch) * samples.rate / Rate;
    const float louder = (voice.settings.volume - voice.currentVolume) / BlockSize;
    for (int i = 0; i < BlockSize; ++i) {
        size_t frames = samples.values.size() / size_t(channels);
        while (voice.at >= double(frames)) {
            if (voice.file ? !ReadNext(voice) : !voice.settings.loop || !frames) return false;
            voice.at -= double(frames);
            frames = samples.values.size() / size_t(channels);
        }
        const size_t here = size_t(voice.at), next = std::min(here + 1, frames - 1);
        const float between = float(voice.at - double(here));
        voice.currentVolume += louder;
        for (int side = 0; side < 2; ++side) {
            const int channel = side % channels;
            const float a = samples.values[here * channels + channel], b = samples.values[next * channels + channel];
            mixed[size_t(i * 2 + side)] += (a + (b - a) * between) / 32768 * voice.currentVolume * Centre;
        }
        voice.at += step;
    }
    voice.currentVolume = voice.settings.volume;
    return voice.playback != 0;
}

/// Lowers the volume at once when the mix is too loud, and raises it slowly again: clipping would distort the sound.
void AudioDevice::Loudspeaker::LimitVolume() {
    const float peak = std::ranges::max(mixed, {}, [](float v) { return std::abs(v); });
    const float before = level;
    level = std::min(1 / std::max(std::abs(peak), 1.0f), level + 0.01f);
    for (size_t i = 0; i < mixed.size(); ++i) {
        const float now = before + (level - before) * float(i) / float(mixed.size());
        mixed[i] = std::clamp(mixed[i] * now, -1.0f, 1.0f);
    }
}

}  // namespace Vorlane
