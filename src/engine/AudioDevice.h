#pragma once
// The loudspeaker behind AudioSource. For Audio.cpp alone.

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
struct Voicing {
    float volume = 1, pitch = 1;
    bool loop = false;
};

/// What there is to hear: samples, or the file that holds them.
struct AudioSamples {
    std::vector<int16_t> values;
    int channels = 1, rate = 0;
    std::filesystem::path file;
    bool streamed = false;  // too long to be kept: read while it plays
};

/// Opened by the first sound, closed with the last one that holds it. A game without a device runs on in silence.
/// Loudspeakers are slow to open and files to read, so all of it happens on a thread of its own, in the order asked
/// for.
class AudioDevice : public std::enable_shared_from_this<AudioDevice> {
public:
    using Ticket = uint64_t;  // one playing of one sound; 0 is none

    static std::shared_ptr<AudioDevice> Get();
    ~AudioDevice();

    std::shared_ptr<AudioBuffer> Load(AudioSamples samples);
    /// When all voices sound, the oldest that doesn't loop makes room.
    Ticket Play(const AudioBuffer& buffer, const Voicing& how);
    void Change(Ticket ticket, const Voicing& how);
    void Stop(Ticket ticket);
    int Sounding();  // how many voices do, once everything asked for has happened

private:
    friend class AudioBuffer;
    class Loudspeaker;
    using Order = std::function<void(Loudspeaker&)>;

    AudioDevice();
    void Tell(Order order);
    void Work();

    uint64_t last = 0;  // number given to a sound or a playing
    std::mutex gate;
    std::condition_variable wake;
    std::vector<Order> orders;
    bool ending = false;
    std::thread thread;
};

/// A sound that the device knows. What still plays it falls silent when it goes.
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
