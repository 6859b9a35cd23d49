#pragma once
// The sound output behind AudioSource, which game code uses instead.

#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace Vorlane {

class AudioBuffer;

/// How a sound is played.
struct PlaybackSettings {
    float volume = 1, pitch = 1;
    bool loop = false;
};

/// Decoded samples, or the file to read them from.
struct AudioSamples {
    std::vector<int16_t> values;
    int channels = 1, rate = 0;
    std::filesystem::path file;
    bool streamed = false;  // too long to keep in memory: read while it plays
};

/// Opened by the first sound, closed when the last AudioBuffer is freed. Without a sound device, all calls do nothing.
/// Calls are queued and run in order on a thread of its own, because opening the device and reading files is slow.
class AudioDevice : public std::enable_shared_from_this<AudioDevice> {
public:
    using PlaybackId = uint64_t;  // 0: none

    static std::shared_ptr<AudioDevice> Get();
    ~AudioDevice();
    /// While the game is in the background, all sounds stand still and the thread sleeps.
    static void Sleep(bool asleep);

    std::shared_ptr<AudioBuffer> Load(AudioSamples samples);
    /// When all voices are in use, replaces the oldest that doesn't loop.
    PlaybackId Play(const AudioBuffer& buffer, const PlaybackSettings& settings);
    void Change(PlaybackId playback, const PlaybackSettings& settings);
    void Stop(PlaybackId playback);
    int PlayingVoices();  // for tests; waits until all queued calls have run

private:
    friend class AudioBuffer;
    class Loudspeaker;
    using Command = std::function<void(Loudspeaker&)>;

    AudioDevice();
    static std::weak_ptr<AudioDevice>& Opened();
    void Send(Command command);
    void Run();

    uint64_t last = 0;  // last id given to a sound or a playback
    std::mutex mutex;
    std::condition_variable wake;
    std::vector<Command> commands;
    bool stopping = false;
    bool sleeping = false;  // only for the thread
    std::thread thread;
};

/// A sound loaded by the device. Destroying it stops the voices that play it.
class AudioBuffer {
public:
    AudioBuffer(std::shared_ptr<AudioDevice> device, uint64_t number) : device(std::move(device)), number(number) {}
    ~AudioBuffer();
    AudioBuffer(const AudioBuffer&) = delete;
    uint64_t Number() const { return number; }

private:
    std::shared_ptr<AudioDevice> device;
    uint64_t number;
};

}  // namespace Vorlane
