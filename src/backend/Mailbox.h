#pragma once
#include <memory>
#include <mutex>
#include <thread>

#include "engine/World.h"

namespace Vorlane {

/// Runs functions from other threads on the main thread, in the owner's world. They are dropped once the owner is
/// destroyed. Create it on the main thread.
template <class Owner>
class Mailbox {
    struct Place {
        explicit Place(Owner* owner) : owner(owner) {}
        std::mutex gate;
        Owner* owner;
        World& world = World::Current();
        const std::thread::id home = std::this_thread::get_id();
    };

public:
    explicit Mailbox(Owner* owner) : place(std::make_shared<Place>(owner)) {}
    ~Mailbox() {
        const std::lock_guard lock(place->gate);
        place->owner = nullptr;
    }
    Mailbox(const Mailbox&) = delete;

    class Sender {  // other threads keep a copy
    public:
        /// `letter` is a function that takes the owner. It runs in the next frame.
        template <class Letter>
        void Send(Letter letter) const {
            const std::lock_guard lock(place->gate);
            if (place->owner)
                place->world.Post([place = place, letter = std::move(letter)]() mutable { Open(*place, letter); });
        }
        /// The same, but runs at once if the caller is on the main thread.
        template <class Letter>
        void Bring(Letter letter) const {
            if (std::this_thread::get_id() != place->home) return Send(std::move(letter));
            Open(*place, letter);
        }

    private:
        friend class Mailbox;
        explicit Sender(std::shared_ptr<Place> place) : place(std::move(place)) {}
        std::shared_ptr<Place> place;
    };
    Sender ForOthers() const { return Sender(place); }

private:
    template <class Letter>
    static void Open(Place& place, Letter& letter) {
        if (!place.owner) return;
        const World::Use here(place.world);
        letter(*place.owner);
    }

    std::shared_ptr<Place> place;
};

}  // namespace Vorlane
