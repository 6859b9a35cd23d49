#pragma once
#include <cstdint>
#include <type_traits>

#include "base/Event.h"

namespace Vorlane {

/// Anything that a Ref can watch: scene objects and components.
class Tracked : public EventOwner {
public:
    Tracked();
    ~Tracked() override;
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    /// Unique within one run of the game, so it can serve as a key after the object is destroyed.
    uint64_t Id() const { return id; }

protected:
    /// Makes every Ref to this object empty; its memory is freed at the end of the frame.
    void EmptyRefs();

private:
    template <class T>
    friend class Ref;
    static bool Exists(uint32_t slot, uint64_t id);

    uint64_t id;
    uint32_t slot;
};

/// A reference that may be kept across frames, waits and scenes: it turns empty when its target is destroyed.
/// Never keep a raw pointer to an object or component instead.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target(target) {
        if (target) slot = target->slot, id = target->Id();
    }
    Ref(T& target) : Ref(&target) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return target && Tracked::Exists(slot, id) ? target : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    operator T*() const { return Get(); }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    template <class U>
    bool operator==(U* other) const {  // a template, since comparing with a raw pointer would be ambiguous
        return Get() == other;
    }
    bool operator==(std::nullptr_t) const { return !Get(); }

private:
    T* target = nullptr;
    uint64_t id = 0;
    uint32_t slot = 0;
};

}  // namespace Vorlane
