/*
 * Turns samples and sound files into clips, and lets components play them as voices on the shared
 * AudioDevice. A clip holds its device buffer. Play() and PlayOnce() both go through Start(),
 * which hands that buffer to the device and keeps a Voice with the playback id. Later changes of
 * volume, pitch, mute or loop reach the running voices through Apply(). OnFrame() counts each
 * voice down and drops it at its end, so Playing() never has to ask the device.
 */
#include "engine/Audio.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/AudioDevice.h"
#include "engine/ResourceCache.h"
#include "engine/Resources.h"
#include "engine/Time.h"

namespace Vorlane {

// --- clips ---

std::shared_ptr<AudioClip> AudioClip::Make(std::string name, float seconds, AudioSamples samples) {
    auto clip = std::make_shared<AudioClip>();
    clip->name = std::move(name);
    clip->seconds = seconds;
    clip->buffer = AudioDevice::Get()->Load(std::move(samples));
    return clip;
}

std::shared_ptr<AudioClip> AudioClip::FromSamples(std::string name, std::span<const float> samples, int rate) {
    AudioSamples made{.values = std::vector<int16_t>(samples.size()), .rate = rate};
    std::transform(samples.begin(), samples.end(), made.values.begin(), [](float v) {
        // Samples outside −1..1 are cut off instead of wrapping around in 16 bits, and NaN or
        // infinity becomes silence. For example, 0.5 gives 16383.5, which is rounded to 16384.
        return int16_t(std::isfinite(v) ? std::lround(std::clamp(v, -1.0f, 1.0f) * 32767) : 0);
    });
    return Make(std::move(name), rate > 0 ? float(samples.size()) / float(rate) : 0, std::move(made));
}

std::shared_ptr<AudioClip> AudioClip::FromFile(const std::string& name, const std::filesystem::path& path) {
    constexpr float longestKept = 5;  // seconds: effects are kept, music is read while it plays
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &info), sf_close);
    if (!file || info.channels < 1 || info.channels > 2 || info.samplerate <= 0 || info.frames <= 0) return nullptr;
    const float seconds = float(info.frames) / float(info.samplerate);
    // The device gets the path and no samples: the file was opened here just for its format and
    // length.
    return Make(name, seconds, {.file = path, .streamed = seconds > longestKept});
}

template <>
std::shared_ptr<AudioClip> Resources::Load<AudioClip>(std::string_view path) {
    static ResourceCache<AudioClip> cache("sound");
    return cache.Get(path, [](const std::string& key) -> std::shared_ptr<AudioClip> {
        for (const char* extension : {".ogg", ".wav"}) {
            const auto file = Folder() / (key + extension);
            // The first file that exists decides: a broken .ogg is reported and gives null, even
            // if there is a .wav beside it.
            if (std::error_code unreadable; !std::filesystem::exists(file, unreadable)) continue;
            auto clip = AudioClip::FromFile(key.substr(key.rfind('/') + 1), file);
            if (!clip) ResourceCacheBase::ReportBroken(key, "a sound that can't be read");
            return clip;
        }
        return nullptr;
    });
}

// --- sources ---

/// One playing sound. Its end is computed with the game's own clock, so that a game without a sound device behaves the
/// same.
struct AudioSource::Voice {
    // Keeps the buffer, and through it the device, alive while the voice plays.
    std::shared_ptr<AudioClip> clip;
    float volume = 1, pitch = 1;
    bool main = false;  // started by Play(): loops if the source does
    float secondsLeft = 0;
    AudioDevice::PlaybackId playback = 0;
};

static float ValidVolume(float volume) {
    return volume > 0 ? std::min(volume, 1.0f) : 0;  // 0 also for NaN
}
static float ValidPitch(float pitch) {
    return std::isfinite(pitch) ? std::clamp(pitch, 0.01f, 10.0f) : 1;
}

// Defined here because the vector of voices needs the complete Voice.
AudioSource::AudioSource() = default;
AudioSource::~AudioSource() {
    Stop();
}

void AudioSource::SetVolume(float v) {
    volume = ValidVolume(v);
    Apply();
}

void AudioSource::SetPitch(float p) {
    pitch = ValidPitch(p);
    Apply();
}

void AudioSource::Play() {
    // Restarts the main sound; sounds from PlayOnce() play on.
    std::erase_if(voices, [](const Voice& voice) {
        if (voice.main) AudioDevice::Get()->Stop(voice.playback);
        return voice.main;
    });
    Start({.clip = clip, .main = true});
}

void AudioSource::PlayOnce(std::shared_ptr<AudioClip> sound, float itsVolume, float itsPitch) {
    Start({.clip = std::move(sound), .volume = itsVolume, .pitch = itsPitch});
}

void AudioSource::Start(Voice voice) {
    if (!voice.clip || !ActiveAndEnabled()) return;
    voice.secondsLeft = voice.clip->seconds;
    voice.playback = AudioDevice::Get()->Play(*voice.clip->buffer, SettingsOf(voice));
    voices.push_back(std::move(voice));
}

PlaybackSettings AudioSource::SettingsOf(const Voice& voice) const {
    // PlayOnce() passes its values on unchecked, so the products are limited here: 0.5 times 3
    // gives volume 1. A muted voice goes on at volume 0 and is heard again from wherever it has
    // got to.
    return {.volume = mute ? 0 : ValidVolume(volume * voice.volume),
            .pitch = ValidPitch(pitch * voice.pitch),
            .loop = loop && voice.main};
}

void AudioSource::Apply() {
    for (const Voice& voice : voices) AudioDevice::Get()->Change(voice.playback, SettingsOf(voice));
    appliedMute = mute, appliedLoop = loop;
}

void AudioSource::Stop() {
    for (const Voice& voice : voices) AudioDevice::Get()->Stop(voice.playback);
    voices.clear();
}

bool AudioSource::Playing() const {
    return !voices.empty();
}

void AudioSource::OnStarted() {
    if (playOnStart && !Playing()) Play();
}

void AudioSource::OnFrame() {
    // `mute` and `loop` are public fields without setters, so changes to them are noticed here.
    if (mute != appliedMute || loop != appliedLoop) Apply();
    std::erase_if(voices, [this](Voice& voice) {
        const PlaybackSettings now = SettingsOf(voice);
        // Pitch changes the speed too: a clip of 2 s at pitch 2 ends after 1 s.
        voice.secondsLeft -= Time::RealDelta() * now.pitch;
        if (now.loop && voice.secondsLeft <= 0) voice.secondsLeft = voice.clip->seconds;
        return voice.secondsLeft <= 0;
    });
}

void AudioSource::OnDisabled() {
    Stop();
}

}  // namespace Vorlane
