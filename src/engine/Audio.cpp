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
    return Make(name, seconds, {.file = path, .streamed = seconds > longestKept});
}

template <>
std::shared_ptr<AudioClip> Resources::Load<AudioClip>(std::string_view path) {
    static ResourceCache<AudioClip> cache("sound");
    return cache.Get(path, [](const std::string& key) -> std::shared_ptr<AudioClip> {
        for (const char* ending : {".ogg", ".wav"}) {
            const auto file = Folder() / (key + ending);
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
    std::shared_ptr<AudioClip> clip;
    float volume = 1, pitch = 1;
    bool main = false;  // started by Play(): loops if the source does
    float left = 0;     // seconds of the clip
    AudioDevice::Ticket ticket = 0;
};

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() {
    Stop();
}

void AudioSource::SetVolume(float v) {
    volume = v > 0 ? std::min(v, 1.0f) : 0;
    Apply();
}

void AudioSource::SetPitch(float p) {
    pitch = std::isfinite(p) ? std::clamp(p, 0.01f, 10.0f) : 1;
    Apply();
}

void AudioSource::Play() {
    std::erase_if(voices, [](const Voice& voice) {
        if (voice.main) AudioDevice::Get()->Stop(voice.ticket);
        return voice.main;
    });
    Begin({.clip = clip, .main = true});
}

void AudioSource::PlayOnce(std::shared_ptr<AudioClip> sound, float itsVolume, float itsPitch) {
    Begin({.clip = std::move(sound), .volume = itsVolume, .pitch = itsPitch});
}

void AudioSource::Begin(Voice voice) {
    if (!voice.clip || !ActiveAndEnabled()) return;
    voice.left = voice.clip->seconds;
    voice.ticket = AudioDevice::Get()->Play(*voice.clip->buffer, Sounding(voice));
    voices.push_back(std::move(voice));
}

Voicing AudioSource::Sounding(const Voice& voice) const {
    const float loud = volume * voice.volume, high = pitch * voice.pitch;
    return {.volume = !mute && loud > 0 ? std::min(loud, 1.0f) : 0,
            .pitch = std::isfinite(high) ? std::clamp(high, 0.01f, 10.0f) : 1,
            .loop = loop && voice.main};
}

void AudioSource::Apply() {
    for (const Voice& voice : voices) AudioDevice::Get()->Change(voice.ticket, Sounding(voice));
    appliedMute = mute, appliedLoop = loop;
}

void AudioSource::Stop() {
    for (const Voice& voice : voices) AudioDevice::Get()->Stop(voice.ticket);
    voices.clear();
}

bool AudioSource::Playing() const {
    return !voices.empty();
}

void AudioSource::OnStarted() {
    if (playOnStart && !Playing()) Play();
}

void AudioSource::OnFrame() {
    if (mute != appliedMute || loop != appliedLoop) Apply();
    std::erase_if(voices, [this](Voice& voice) {
        const Voicing now = Sounding(voice);
        voice.left -= Time::RealDelta() * now.pitch;
        if (now.loop && voice.left <= 0) voice.left = voice.clip->seconds;
        return voice.left <= 0;
    });
}

void AudioSource::OnDisabled() {
    Stop();
}

}  // namespace Vorlane
