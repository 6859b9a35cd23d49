#pragma once
// Events with any number of handlers. A handler may subscribe, unsubscribe, destroy its owner, raise the event again,
// or throw: the exception is logged and the other handlers still run. A handler added while the event is raised is
// first called the next time.
//
//     simulation.PhaseChanged.Add(this, &ActionMarks::TidyUp);      // ends with this component
//     simulation.PhaseChanged.Remove(this);

#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Vorlane {

/// Base of everything that subscribes to events: its subscriptions end when it is destroyed.
class EventOwner {
public:
    EventOwner() = default;
    EventOwner(const EventOwner&) {}
    EventOwner& operator=(const EventOwner&) { return *this; }
    virtual ~EventOwner() = default;

    std::weak_ptr<char> Life() const {
        if (!life) life = std::make_shared<char>();
        return life;
    }

protected:
    void EndSubscriptions() { life.reset(); }

private:
    mutable std::shared_ptr<char> life;
};

namespace EventDetail {
void LogFailure();  // of the exception being handled
}

template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    /// The method may take fewer arguments than the event passes: the first ones. Adding the same method of the same
    /// owner twice has no effect.
    template <class O, class C, class R, class... Params>
    void Add(O* owner, R (C::*method)(Params...)) {
        Add(
            owner, [owner, method](Args... args) { CallWithFewer<sizeof...(Params)>(owner, method, args...); },
            Key(method));
    }
    /// The function is removed when `owner` is destroyed.
    void Add(const EventOwner* owner, Handler handler) { Add(owner, std::move(handler), {}); }
    /// The function stays until the event is destroyed or cleared.
    void Add(Handler handler) { handlers.push_back(std::make_shared<Entry>(std::move(handler))); }

    /// Removes all subscriptions of `owner`.
    void Remove(const EventOwner* owner) {
        Drop([owner](const Entry& e) { return e.owner == owner; });
    }
    void Clear() {
        Drop([](const Entry&) { return true; });
    }

    bool Any() const {
        for (auto& e : handlers)
            if (e->Alive()) return true;
        return false;
    }

    void operator()(Args... args) {
        const size_t count = handlers.size();
        ++raising;
        for (size_t i = 0; i < count; ++i) {
            std::shared_ptr<Entry> entry = handlers[i];  // the list may grow and move meanwhile
            if (!entry->Alive()) continue;
            try {
                entry->handler(args...);
            } catch (...) {
                EventDetail::LogFailure();
            }
        }
        if (--raising == 0) Sweep();
    }

private:
    using MethodKey = std::vector<unsigned char>;
    struct Entry {
        explicit Entry(Handler h) : handler(std::move(h)) {}
        Handler handler;
        const EventOwner* owner = nullptr;
        std::weak_ptr<char> life;
        MethodKey method;
        bool removed = false;
        bool Alive() const { return !removed && (!owner || !life.expired()); }
    };

    template <class M>
    static MethodKey Key(M method) {
        auto* bytes = reinterpret_cast<unsigned char*>(&method);
        return {bytes, bytes + sizeof method};
    }

    template <size_t N, class O, class M, class... All>
    static void CallWithFewer(O* owner, M method, All&... all) {
        auto packed = std::forward_as_tuple(all...);
        [&]<size_t... I>(std::index_sequence<I...>) {
            (owner->*method)(std::get<I>(packed)...);
        }
        (std::make_index_sequence<N>{});
    }

    void Add(const EventOwner* owner, Handler handler, MethodKey method) {
        if (!method.empty())
            for (auto& e : handlers)
                if (e->Alive() && e->owner == owner && e->method == method) return;
        auto entry = std::make_shared<Entry>(std::move(handler));
        entry->owner = owner;
        entry->life = owner->Life();
        entry->method = std::move(method);
        if (!raising) Sweep();
        handlers.push_back(std::move(entry));
    }

    template <class F>
    void Drop(F which) {
        for (auto& e : handlers)
            if (which(*e)) e->removed = true;
        if (!raising) Sweep();
    }
    void Sweep() {
        std::erase_if(handlers, [](auto& e) { return !e->Alive(); });
    }

    std::vector<std::shared_ptr<Entry>> handlers;
    int raising = 0;
};

}  // namespace Vorlane
