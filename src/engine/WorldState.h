#pragma once
// Internals of a World, for the engine's own files. The game uses the static calls instead.

#include <map>
#include <memory>
#include <mutex>
#include <typeindex>
#include <vector>

#include "engine/Coroutine.h"
#include "engine/InputState.h"
#include "engine/Physics.h"
#include "engine/PhysicsWorld.h"
#include "engine/UiWorld.h"
#include "engine/World.h"

namespace Vorlane {

void ReportHookFailure(const Component& component, const std::exception_ptr& error);

/// An exception in a component's hook is logged; the game goes on.
template <class Hook>
void CallHook(const Component& component, Hook hook) {
    try {
        hook();
    } catch (...) {
        ReportHookFailure(component, std::current_exception());
    }
}

/// The components that receive one of the repeated hooks (fixed step, frame or late frame). Components that stopped
/// running are removed at the next call.
class HookList {
public:
    struct Hook {
        void (Component::*call)();
        bool Component::*wanted;
        bool Component::*listed;
    };
    explicit HookList(Hook hook) : hook(hook) {}
    void Add(Component& component);
    void Call();
    void RemoveDestroyed();  // call before their memory is freed

private:
    Hook hook;
    std::vector<Component*> components;
};

/// All existing components in the order in which they were added, and a cached list for each type that was searched
/// for.
class ComponentRegistry {
public:
    void Add(Component& component);
    void RemoveDestroyed();
    const std::vector<Component*>& All() const { return all; }
    const std::vector<Component*>& OfType(std::type_index type, bool (*fits)(Component*));

private:
    struct TypeList {
        std::vector<Component*> found;
        size_t seen = 0;  // how much of `all` was looked through
    };
    std::vector<Component*> all;
    std::map<std::type_index, TypeList> types;
};

struct SceneLoad::State {
    std::string name;
    float progress = 0;
    bool done = false, failed = false;
    int framesToWait = 1;  // lets a loading screen be drawn before the load blocks
};

struct TimeHold {
    uint64_t id;
    Ref<const Tracked> owner;
    bool hasOwner;
    float scale;
    bool pauses;
    bool Applies() const { return !hasOwner || owner; }
};

struct World::State {
    explicit State(World& world);

    // The steps of a frame.
    void RunPosted();
    void NotifyFocus();
    void RunStarts();
    void RunFixedSteps();
    void DestroyPending();
    void ChangeScene();

    // Life of objects.
    struct Walk;
    void Activate(SceneObject& top);
    void Deactivate(SceneObject& top);
    void CallOnDestroyed(Component& component);
    void Free(std::vector<SceneObject*> objects, const std::vector<Component*>& components);

    // Scenes, in Scenes.cpp.
    void UnloadScene(Scene& scene);
    void BuildScene(SceneLoad::State& load);

    // Time, in Time.cpp.
    void Advance(float seconds);
    float Scale() const;
    void CountSleep();

    World& world;

    TaskRunner tasks;
    double unsteppedTime = 0;  // scaled seconds not yet simulated by physics
    std::vector<TimeHold> holds;
    double slept = 0;                           // real seconds that the game's clock missed during sleep
    double focusLostAt = 0, focusLostDate = 0;  // when the focus was lost: on the game's clock, and by the calendar

    std::unique_ptr<Scene> scene, kept;  // the loaded one; what outlives scenes
    std::shared_ptr<SceneLoad::State> nextScene;
    Event<Scene&> sceneLoaded;

    ComponentRegistry registry;
    std::vector<Component*> starting;
    HookList fixedSteps, frames, lateFrames;
    std::vector<SceneObject*> destroyedObjects;
    std::vector<Component*> destroyedComponents;
    std::vector<SceneObject*> scratch;  // a stack: walks may nest

    InputState input;
    std::unique_ptr<PhysicsWorld> physics;
    std::unique_ptr<UiWorld> ui;

    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> services;  // later ones may use earlier ones

    std::mutex postedMutex;
    std::vector<std::function<void()>> posted;  // guarded by `postedMutex`
    std::vector<std::function<void()>> postedNow;
};

}  // namespace Vorlane
