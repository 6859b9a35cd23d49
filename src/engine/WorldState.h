#pragma once
// What one world is made of. For the engine's own files: the game speaks to the static calls instead.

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

/// A component's mistake is logged and ends its hook, not the game.
template <class Hook>
void CallHook(const Component& component, Hook hook) {
    try {
        hook();
    } catch (...) {
        ReportHookFailure(component, std::current_exception());
    }
}

/// Who wants one of the hooks that run again and again. A component that no longer runs drops out by itself.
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
    void DropGone();  // before their memory goes

private:
    Hook hook;
    std::vector<Component*> components;
};

/// All living components in the order in which they were added, and for each type asked for, those that fit.
class ComponentRegistry {
public:
    void Add(Component& component);
    void DropGone();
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
    int framesToWait = 1;  // a curtain gets its picture before the work begins
};

struct TimeHold {
    uint64_t id;
    Ref<const Tracked> owner;
    bool owned;
    float scale;
    bool pauses;
};

struct World::State {
    explicit State(World& world);

    // The stations of a frame.
    void RunPosted();
    void TellFocus();
    void RunStarts();
    void RunFixedSteps();
    void DestroyPending();
    void ChangeScene();

    // Life of objects.
    struct Walk;
    void Activate(SceneObject& top);
    void Deactivate(SceneObject& top);
    void EndComponent(Component& component);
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
    double unsteppedTime = 0;  // scaled seconds that physics still owes
    std::vector<TimeHold> holds;
    double slept = 0;                   // real seconds that the game's clock has missed
    double leftAt = 0, leftOnDate = 0;  // when the focus was lost: on the game's clock, and by the calendar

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

    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> owned;  // a later one may lean on an earlier one

    std::mutex postedLock;
    std::vector<std::function<void()>> posted;  // by any thread
    std::vector<std::function<void()>> postedNow;
};

}  // namespace Vorlane
