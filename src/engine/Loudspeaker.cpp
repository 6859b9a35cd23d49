#include "engine/Loudspeaker.h"

#include <AL/alext.h>

#include "base/Log.h"

namespace Vorlane {
namespace {

ALenum FormatOf(int channels) {
    return channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16;
}

AudioSamples ReadWhole(const std::filesystem::path& path) {
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &info), sf_close);
    AudioSamples read{.channels = info.channels, .rate = info.samplerate};
    if (!file) return read;
    // Piece by piece: the length that a damaged file claims is no reason to take that much memory.
    std::vector<int16_t> piece(size_t(info.samplerate) * info.channels);
    while (const sf_count_t frames = sf_readf_short(file.get(), piece.data(), info.samplerate))
        read.values.insert(read.values.end(), piece.begin(), piece.begin() + frames * info.channels);
    return read;
}

}  // namespace

AudioDevice::Loudspeaker::Loudspeaker() {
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

AudioDevice::Loudspeaker::~Loudspeaker() {
    for (Voice& voice : voices) {
        if (!voice.source) continue;
        Silence(voice);
        alDeleteSources(1, &voice.source);
    }
    for (auto& [number, sound] : sounds)
        if (sound.buffer) alDeleteBuffers(1, &sound.buffer);
    if (context) {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
    }
    if (device) alcCloseDevice(device);
}

void AudioDevice::Loudspeaker::Load(uint64_t number, AudioSamples samples) {
    if (!voices.front().source) return;
    Sound& sound = sounds[number];
    if (samples.streamed) {
        sound.file = std::move(samples.file);
        return;
    }
    if (!samples.file.empty()) samples = ReadWhole(samples.file);
    if (samples.values.empty()) return;
    alGetError();
    alGenBuffers(1, &sound.buffer);
    alBufferData(sound.buffer, FormatOf(samples.channels), samples.values.data(),
                 ALsizei(samples.values.size() * sizeof(int16_t)), samples.rate);
    if (alGetError() != AL_NO_ERROR) LogWarning("[AudioDevice] A sound didn't fit into the device");
}

void AudioDevice::Loudspeaker::Forget(uint64_t number) {
    for (Voice& voice : voices)
        if (voice.sound == number) Silence(voice);
    const auto sound = sounds.find(number);
    if (sound == sounds.end()) return;
    if (sound->second.buffer) alDeleteBuffers(1, &sound->second.buffer);
    sounds.erase(sound);
}

void AudioDevice::Loudspeaker::Play(Ticket ticket, uint64_t number, const Voicing& how) {
    const auto sound = sounds.find(number);
    Voice* voice = sound != sounds.end() ? FreeVoice() : nullptr;
    if (!voice) return;
    Silence(*voice);
    voice->ticket = ticket;
    voice->sound = number;
    voice->loop = how.loop;
    if (sound->second.buffer)
        alSourcei(voice->source, AL_BUFFER, ALint(sound->second.buffer));
    else
        BeginStream(*voice, sound->second.file);
    Apply(*voice, how);
    alSourcePlay(voice->source);
}

void AudioDevice::Loudspeaker::Change(Ticket ticket, const Voicing& how) {
    if (Voice* voice = Find(ticket)) Apply(*voice, how);
}

void AudioDevice::Loudspeaker::Stop(Ticket ticket) {
    if (Voice* voice = Find(ticket)) Silence(*voice);
}

int AudioDevice::Loudspeaker::Sounding() const {
    int count = 0;
    for (const Voice& voice : voices) count += Sounds(voice);
    return count;
}

// --- streams ---

void AudioDevice::Loudspeaker::BeginStream(Voice& voice, const std::filesystem::path& file) {
    auto stream = std::make_unique<Stream>();
    stream->file.reset(sf_open(file.c_str(), SFM_READ, &stream->info));
    if (!stream->file) return;
    alGenBuffers(ALsizei(stream->pieces.size()), stream->pieces.data());
    voice.stream = std::move(stream);
    for (const ALuint piece : voice.stream->pieces) Queue(voice, piece);
}

/// Fills the piece with what comes next, if anything does.
void AudioDevice::Loudspeaker::Queue(Voice& voice, ALuint piece) {
    Stream& stream = *voice.stream;
    const sf_count_t most = stream.info.samplerate / 2;
    std::vector<int16_t> samples(size_t(most) * stream.info.channels);
    sf_count_t frames = sf_readf_short(stream.file.get(), samples.data(), most);
    if (frames <= 0 && voice.loop && sf_seek(stream.file.get(), 0, SEEK_SET) == 0)
        frames = sf_readf_short(stream.file.get(), samples.data(), most);
    if (frames <= 0) return;
    alBufferData(piece, FormatOf(stream.info.channels), samples.data(),
                 ALsizei(frames * stream.info.channels * sizeof(int16_t)), stream.info.samplerate);
    alSourceQueueBuffers(voice.source, 1, &piece);
}

bool AudioDevice::Loudspeaker::ReadOn() {
    bool any = false;
    for (Voice& voice : voices) {
        if (!voice.stream) continue;
        ALint played = 0, queued = 0, state = AL_PLAYING;
        for (alGetSourcei(voice.source, AL_BUFFERS_PROCESSED, &played); played > 0; --played) {
            ALuint piece = 0;
            alSourceUnqueueBuffers(voice.source, 1, &piece);
            Queue(voice, piece);
        }
        alGetSourcei(voice.source, AL_BUFFERS_QUEUED, &queued);
        alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
        if (!queued)
            Silence(voice);
        else if (state != AL_PLAYING)
            alSourcePlay(voice.source);  // the machine was too busy to read in time
        any |= queued > 0;
    }
    return any;
}

// --- voices ---

bool AudioDevice::Loudspeaker::Sounds(const Voice& voice) const {
    if (!voice.ticket) return false;
    ALint playing = AL_STOPPED;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &playing);
    return playing == AL_PLAYING || voice.stream;
}

AudioDevice::Loudspeaker::Voice* AudioDevice::Loudspeaker::FreeVoice() {
    Voice* oldest = nullptr;
    for (Voice& voice : voices) {
        if (!voice.source) continue;
        if (!Sounds(voice)) return &voice;
        if (!voice.loop && (!oldest || voice.ticket < oldest->ticket)) oldest = &voice;
    }
    return oldest;
}

AudioDevice::Loudspeaker::Voice* AudioDevice::Loudspeaker::Find(Ticket ticket) {
    if (ticket)
        for (Voice& voice : voices)
            if (voice.ticket == ticket) return &voice;
    return nullptr;
}

void AudioDevice::Loudspeaker::Apply(Voice& voice, const Voicing& how) {
    voice.loop = how.loop;
    alSourcef(voice.source, AL_GAIN, how.volume);
    alSourcef(voice.source, AL_PITCH, how.pitch);
    alSourcei(voice.source, AL_LOOPING, how.loop && !voice.stream);  // a stream begins again by itself
}

void AudioDevice::Loudspeaker::Silence(Voice& voice) {
    alSourceStop(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    if (voice.stream) alDeleteBuffers(ALsizei(voice.stream->pieces.size()), voice.stream->pieces.data());
    voice.stream.reset();
    voice.ticket = 0;
    voice.sound = 0;
}

}  // namespace Vorlane
