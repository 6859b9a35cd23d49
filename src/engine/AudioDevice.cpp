/*
 * Runs the sound output on its own thread. Calls such as Play() pack their work into commands,
 * Send() queues these under the mutex, and Run() executes them in order on a Loudspeaker that
 * lives on that thread's stack. Ids are given out at once, before the sound is loaded, because the
 * queue runs a Load before any Play that uses its number. `last` isn't locked, so Load() and
 * Play() must not run at the same time on two threads.
 */
#include "engine/AudioDevice.h"

#include <chrono>
#include <future>
#include <utility>

#include "engine/Loudspeaker.h"

namespace Vorlane {

std::weak_ptr<AudioDevice>& AudioDevice::Opened() {
    static std::weak_ptr<AudioDevice> device;
    return device;
}

std::shared_ptr<AudioDevice> AudioDevice::Get() {
    auto device = Opened().lock();
    if (!device) Opened() = device = std::shared_ptr<AudioDevice>(new AudioDevice);
    return device;
}

void AudioDevice::Sleep(bool asleep) {
    if (const auto device = Opened().lock())
        device->Send([=, &sleeping = device->sleeping](Loudspeaker&) { sleeping = asleep; });
}

// `thread` is the last member, so the others exist before Run() starts.
AudioDevice::AudioDevice() : thread([this] { Run(); }) {}

AudioDevice::~AudioDevice() {
    {
        const std::lock_guard lock(mutex);
        // Set under the lock: otherwise the thread could test it, miss the notification and wait
        // on, and join() would never return.
        stopping = true;
    }
    wake.notify_one();
    thread.join();
}

void AudioDevice::Send(Command command) {
    {
        const std::lock_guard lock(mutex);
        commands.push_back(std::move(command));
    }
    wake.notify_one();
}

void AudioDevice::Run() {
    constexpr std::chrono::milliseconds mixInterval(10);
    Loudspeaker loudspeaker;
    std::vector<Command> now;
    bool playing = false;
    std::unique_lock lock(mutex);
    while (!stopping) {
        const auto hasWork = [this] { return stopping || !commands.empty(); };
        if (playing)
            wake.wait_for(lock, mixInterval, hasWork);
        else
            wake.wait(lock, hasWork);
        std::swap(now, commands);
        // Unlocked while commands run, so that a slow file doesn't hold up callers in Send().
        lock.unlock();
        for (const Command& command : now) command(loudspeaker);
        now.clear();
        playing = !sleeping && loudspeaker.QueueNext();
        lock.lock();
    }
}

std::shared_ptr<AudioBuffer> AudioDevice::Load(AudioSamples samples) {
    const uint64_t number = ++last;
    Send([number, samples = std::move(samples)](Loudspeaker& speaker) { speaker.Load(number, samples); });
    return std::make_shared<AudioBuffer>(shared_from_this(), number);
}

AudioDevice::PlaybackId AudioDevice::Play(const AudioBuffer& buffer, const PlaybackSettings& settings) {
    const PlaybackId playback = ++last;
    Send([=, sound = buffer.Number()](Loudspeaker& speaker) { speaker.Play(playback, sound, settings); });
    return playback;
}

void AudioDevice::Change(PlaybackId playback, const PlaybackSettings& settings) {
    Send([=](Loudspeaker& speaker) { speaker.Change(playback, settings); });
}

void AudioDevice::Stop(PlaybackId playback) {
    Send([=](Loudspeaker& speaker) { speaker.Stop(playback); });
}

int AudioDevice::PlayingVoices() {
    std::promise<int> count;
    Send([&](Loudspeaker& speaker) { count.set_value(speaker.PlayingVoices()); });
    return count.get_future().get();
}

AudioBuffer::~AudioBuffer() {
    // Copies the number, since the buffer is gone when the command runs.
    device->Send([number = number](auto& speaker) { speaker.Unload(number); });
}

}  // namespace Vorlane
