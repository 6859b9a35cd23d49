#include "engine/AudioDevice.h"

#include <AL/alext.h>

#include "base/Log.h"

namespace Vorlane {

std::shared_ptr<AudioDevice> AudioDevice::Get() {
    static std::weak_ptr<AudioDevice> open;
    auto device = open.lock();
    if (!device) open = device = std::shared_ptr<AudioDevice>(new AudioDevice);
    return device;
}

AudioDevice::AudioDevice() {
    device = alcOpenDevice(nullptr);
    static constexpr ALCint withoutEffects[] = {ALC_MAX_AUXILIARY_SENDS, 0, 0};  // every voice keeps room for them
    context = device ? alcCreateContext(device, withoutEffects) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        LogInfo("[AudioDevice] No sound on this device");
        return;
    }
    // Devices may grant fewer voices than asked for; the others stay without a source.
    for (Voice& voice : voices) {
        alGetError();
        alGenSources(1, &voice.source);
        if (alGetError() != AL_NO_ERROR) {
            voice.source = 0;
            break;
        }
        alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
    }
}

AudioDevice::~AudioDevice() {
    for (Voice& voice : voices)
        if (voice.source) alDeleteSources(1, &voice.source);
    if (context) {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
    }
    if (device) alcCloseDevice(device);
}

std::shared_ptr<AudioBuffer> AudioDevice::Load(std::span<const int16_t> samples, int channels, int rate) {
    ALuint name = 0;
    if (context && !samples.empty()) {
        alGetError();
        alGenBuffers(1, &name);
        alBufferData(name, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                     ALsizei(samples.size_bytes()), rate);
        if (alGetError() != AL_NO_ERROR) LogWarning("[AudioDevice] A sound didn't fit into the device");
    }
    return std::make_shared<AudioBuffer>(shared_from_this(), name);
}

AudioDevice::Ticket AudioDevice::Play(const AudioBuffer& buffer, const Voicing& how) {
    Voice* voice = buffer.Name() ? FreeVoice() : nullptr;
    if (!voice) return 0;
    Silence(*voice);
    voice->ticket = ++last;
    voice->buffer = buffer.Name();
    alSourcei(voice->source, AL_BUFFER, ALint(voice->buffer));
    Apply(*voice, how);
    alSourcePlay(voice->source);
    return voice->ticket;
}

void AudioDevice::Change(Ticket ticket, const Voicing& how) {
    if (Voice* voice = Find(ticket)) Apply(*voice, how);
}

void AudioDevice::Stop(Ticket ticket) {
    if (Voice* voice = Find(ticket)) Silence(*voice);
}

void AudioDevice::Unload(ALuint buffer) {
    if (!buffer) return;
    for (Voice& voice : voices)
        if (voice.buffer == buffer) Silence(voice);
    alDeleteBuffers(1, &buffer);
}

int AudioDevice::Sounding() const {
    int count = 0;
    for (const Voice& voice : voices) count += Sounds(voice);
    return count;
}

bool AudioDevice::Sounds(const Voice& voice) const {
    if (!voice.ticket) return false;
    ALint playing = AL_STOPPED;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &playing);
    return playing == AL_PLAYING;
}

AudioDevice::Voice* AudioDevice::FreeVoice() {
    Voice* oldest = nullptr;
    for (Voice& voice : voices) {
        if (!voice.source) continue;
        if (!Sounds(voice)) return &voice;
        if (!voice.loop && (!oldest || voice.ticket < oldest->ticket)) oldest = &voice;
    }
    return oldest;
}

AudioDevice::Voice* AudioDevice::Find(Ticket ticket) {
    if (ticket)
        for (Voice& voice : voices)
            if (voice.ticket == ticket) return &voice;
    return nullptr;
}

void AudioDevice::Apply(Voice& voice, const Voicing& how) {
    voice.loop = how.loop;
    alSourcef(voice.source, AL_GAIN, how.volume);
    alSourcef(voice.source, AL_PITCH, how.pitch);
    alSourcei(voice.source, AL_LOOPING, how.loop);
}

void AudioDevice::Silence(Voice& voice) {
    alSourceStop(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    voice.ticket = 0;
    voice.buffer = 0;
}

AudioBuffer::~AudioBuffer() {
    device->Unload(name);
}

}  // namespace Vorlane
