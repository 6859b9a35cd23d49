#pragma once
#include "engine/Component.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// Disables a button, or everything inside a rectangle, while this object lives, and shows that something is loading.
///
///     Task<> ShopWindow::Buy(std::string id) {
///         const Busy busy(*buyButton);
///         if (!busy) co_return;                 // the second of two quick taps
///         Say(co_await The<Wallet>().Buy(id));
///     }
class Busy {
public:
    explicit Busy(Component& what);
    ~Busy();
    Busy(const Busy&) = delete;
    explicit operator bool() const { return acquired; }  // false: it was busy already
    static bool IsBusy(const Component& what);
    static bool Anywhere();

private:
    class Lock;
    Ref<Lock> lock;
    bool acquired = false;
};

/// Loading spinner. Invisible for the first 0.2 s, so that quick answers don't flicker.
class Spinner : public Component {
public:
    static Spinner& Add(Component& parent, float size);
    Ref<SceneObject> inPlaceOf;  // hidden while the spinner is visible

private:
    void OnEnabled() override { shownFor = 0; }
    void OnFrame() override;
    void OnDisabled() override;
    float shownFor = 0;
};

}  // namespace Vorlane
