#pragma once
#include "engine/Ref.h"

namespace Vorlane {

class SceneObject;
class Collider;
struct Contact;

/// What an object does. Override the hooks you need as private methods; the ones you don't cost nothing.
///
/// Created (once, as soon as the object is active) → Enabled → Started (once, before the first frame) →
/// FixedStep / Frame / LateFrame … → Disabled → Destroyed.
///
/// A type may say when it is created among the components of a scene that is being built:
/// `static constexpr int CreationOrder = -10;` (lower is earlier, 0 by default; components added later run at once).
class Component : public Tracked {
public:
    SceneObject& Object() const { return *object; }
    bool Enabled() const { return enabled; }  // its own flag, whatever its object's
    bool ActiveAndEnabled() const;
    bool Running() const { return running; }  // true from OnEnabled to OnDisabled
    void SetEnabled(bool on);
    /// Removes only this component from its object, in the same steps as SceneObject::Destroy.
    void Destroy();

    // The same as on Object().
    template <class T>
    T* Get() const;
    template <class T, class... Args>
    T& AddSibling(Args&&... args);

private:
    friend class SceneObject;
    friend class World;
    friend class PhysicsWorld;
    friend class UiWorld;
    friend class HookList;
    friend class ComponentRegistry;

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    // The base versions unsubscribe the component: a hook that isn't overridden is called only once.
    virtual void OnFixedStep() { wantsFixedStep = false; }
    virtual void OnFrame() { wantsFrame = false; }
    virtual void OnLateFrame() { wantsLateFrame = false; }
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    virtual void OnFocus(bool /*focused*/) {}
    /// Two solid bodies began to touch; called on both, after the solver, on the main thread.
    virtual void OnContact(const Contact&) {}
    /// A body entered a trigger: called on the trigger's object and on the other's.
    virtual void OnTrigger(Collider& /*other*/) {}
    /// The size of this object's Rect changed.
    virtual void OnRectChanged() {}

    void Create();
    void UpdateRunning();  // calls OnEnabled or OnDisabled if that changed
    void MarkDestroyed();

    SceneObject* object = nullptr;
    bool enabled = true;
    bool created = false, running = false, started = false, destroyed = false;
    bool wantsFixedStep = true, wantsFrame = true, wantsLateFrame = true;
    bool startPending = false, inFixedSteps = false, inFrames = false, inLateFrames = false;
    int creationOrder = 0;
};

}  // namespace Vorlane

#include "engine/SceneObject.h"
