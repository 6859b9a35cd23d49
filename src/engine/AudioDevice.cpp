#include "engine/AudioDevice.h"

#include <chrono>
#include <future>
#include <utility>

#include "engine/Loudspeaker.h"

namespace Vorlane {

std::shared_ptr<AudioDevice> AudioDevice::Get() {
    static std::weak_ptr<AudioDevice> open;
    auto device = open.lock();
    if (!device) open = device = std::shared_ptr<AudioDevice>(new AudioDevice);
    return device;
}

AudioDevice::AudioDevice() : thread([this] { Work(); }) {}

AudioDevice::~AudioDevice() {
    {
        const std::lock_guard held(gate);
        ending = true;
    }
    wake.notify_one();
    thread.join();
}

void AudioDevice::Tell(Order order) {
    {
        const std::lock_guard held(gate);
        orders.push_back(std::move(order));
    }
    wake.notify_one();
}

void AudioDevice::Work() {
    constexpr std::chrono::milliseconds betweenPieces(10);
    Loudspeaker loudspeaker;
    std::vector<Order> now;
    bool playing = false;
    for (std::unique_lock held(gate); !ending; held.lock()) {
        const auto called = [this] { return ending || !orders.empty(); };
        if (playing)
            wake.wait_for(held, betweenPieces, called);
        else
            wake.wait(held, called);
        std::swap(now, orders);
        held.unlock();
        for (const Order& order : now) order(loudspeaker);
        now.clear();
        playing = loudspeaker.PlayOn();
    }
}

std::shared_ptr<AudioBuffer> AudioDevice::Load(AudioSamples samples) {
    const uint64_t number = ++last;
    Tell([number, samples = std::move(samples)](Loudspeaker& speaker) { speaker.Load(number, samples); });
    return std::make_shared<AudioBuffer>(shared_from_this(), number);
}

AudioDevice::Ticket AudioDevice::Play(const AudioBuffer& buffer, const Voicing& how) {
    const Ticket ticket = ++last;
    Tell([=, sound = buffer.Number()](Loudspeaker& speaker) { speaker.Play(ticket, sound, how); });
    return ticket;
}

void AudioDevice::Change(Ticket ticket, const Voicing& how) {
    Tell([=](Loudspeaker& speaker) { speaker.Change(ticket, how); });
}

void AudioDevice::Stop(Ticket ticket) {
    Tell([=](Loudspeaker& speaker) { speaker.Stop(ticket); });
}

int AudioDevice::Sounding() {
    std::promise<int> count;
    Tell([&](Loudspeaker& speaker) { count.set_value(speaker.Sounding()); });
    return count.get_future().get();
}

AudioBuffer::~AudioBuffer() {
    device->Tell([number = number](auto& speaker) { speaker.Forget(number); });
}

}  // namespace Vorlane
