/*
 * Moves a component through its life. SetEnabled changes a flag, and UpdateRunning compares the
 * flags with `running` to call the matching hook. Nothing runs before Create has set `created`.
 * Destroy only marks the component and queues it in the world.
 */
#include "engine/Component.h"

#include "engine/WorldState.h"

namespace Vorlane {

bool Component::ActiveAndEnabled() const {
    return enabled && !destroyed && object && object->active;
}

void Component::SetEnabled(bool on) {
    enabled = on;
    if (created) UpdateRunning();
}

void Component::Destroy() {
    if (destroyed) return;
    MarkDestroyed();
    object->scene->world.Internals().destroyedComponents.push_back(this);
}

void Component::MarkDestroyed() {
    destroyed = true;
    Tracked::EmptyRefs();
}

void Component::Create() {
    if (created || destroyed || !object->active) return;
    created = true;
    CallHook(*this, [this] { OnCreated(); });
}

void Component::UpdateRunning() {
    const bool should = created && ActiveAndEnabled();
    if (should == running) return;
    // Set before the hooks, so that a hook that calls SetEnabled compares with the new state.
    running = should;
    if (!running) return CallHook(*this, [this] { OnDisabled(); });

    auto& world = object->scene->world.Internals();
    if (!started && !startPending) {
        startPending = true;
        world.starting.push_back(this);
    }
    world.fixedSteps.Add(*this);
    world.frames.Add(*this);
    world.lateFrames.Add(*this);
    CallHook(*this, [this] { OnEnabled(); });
}

}  // namespace Vorlane
