#pragma once
// One running game: its scenes, clock, physics, input and pending work. The engine's static calls (Time, Input,
// Physics, Scenes, …) use the current world, so a test can run two phones in one process:
//
//     World left, right;
//     { World::Use here(left);  Scenes::Load("MatchSandbox");  left.Step(1 / 60.0f); }

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/SceneObject.h"

namespace Vorlane {

class World {
public:
    World();
    ~World();
    World(const World&) = delete;

    static World& Current();
    /// Whether a game runs at all (static helpers may be called while it shuts down).
    static bool Exists();

    class Use {
    public:
        explicit Use(World& world);
        ~Use();

    private:
        World* before;
    };

    /// One frame of `seconds` real time: everything but drawing. See docs/architecture.md for the order.
    void Step(float seconds);
    /// Lays out the interface, then draws the frame if a display is open.
    void Draw();

    /// Runs `work` on the main thread at the start of the next frame. May be called from any thread.
    void Post(std::function<void()> work);

    template <class T>
    friend T& The();

    struct State;  // engine internals, see WorldState.h
    State& Internals() { return *state; }

private:
    void* GetOrMake(std::type_index type, std::shared_ptr<void> (*make)());

    std::unique_ptr<State> state;
};

/// The current world's single T, created at the first call. It outlives all scenes and is destroyed with the world, as
/// services need it.
///
///     The<Wallet>().Buy("player_bomu");
template <class T>
T& The() {
    return *static_cast<T*>(
        World::Current().GetOrMake(typeid(T), [] { return std::static_pointer_cast<void>(std::make_shared<T>()); }));
}

/// The objects of one loaded scene. Builders in src/scenes/ fill it.
class Scene {
public:
    const std::string& Name() const { return name; }
    SceneObject& Add(std::string name);  // a root object
    SceneObject& AddInactive(std::string name);
    std::span<SceneObject* const> Roots() const { return roots; }
    SceneObject* Find(std::string_view path) const;

private:
    friend class World;
    friend class SceneObject;
    friend class Component;
    Scene(World& world, std::string name) : world(world), name(std::move(name)) {}

    World& world;
    std::string name;
    std::vector<SceneObject*> roots;
    bool building = false;  // components wait for the whole scene, then run by creation order
};

class SceneLoad {  // an asynchronous load; poll it or let a routine wait for it
public:
    float Progress() const;  // 0..1
    bool Done() const;
    bool Failed() const;  // no scene of that name, or building it threw an exception
    struct State;
    std::shared_ptr<State> state;
};

class Scenes {
public:
    using Builder = std::function<void(Scene&)>;

    static void Register(std::string name, Builder builder);
    static bool Exists(std::string_view name);
    /// Replaces the current scene at the end of this frame: the old objects are destroyed before the new are created.
    /// False and a log line when there is no such scene.
    static bool Load(std::string_view name);
    static SceneLoad LoadAsync(std::string_view name);
    static Scene& Active();
    /// After the new scene's objects were created and enabled, before they are started.
    static Event<Scene&>& Loaded();

    template <class T>
    static T* FindFirst(Include include = Include::Active);  // in all loaded scenes
    template <class T>
    static std::vector<T*> FindAll(Include include = Include::Active);
    static SceneObject* Find(std::string_view path);  // an active object, by name or path, from any root
    static std::vector<SceneObject*> WithTag(std::string_view tag);
    /// A root object of the active scene, made outside of a scene builder.
    static SceneObject& NewObject(std::string name);

private:
    static const std::vector<Component*>& OfType(std::type_index type, bool (*fits)(Component*));
    template <class T>
    static const std::vector<Component*>& OfType() {
        return OfType(typeid(T), [](Component* c) { return dynamic_cast<T*>(c) != nullptr; });
    }
};

template <class T>
T* Scenes::FindFirst(Include include) {
    for (Component* c : OfType<T>())
        if (include == Include::Inactive || c->Object().Active()) return dynamic_cast<T*>(c);
    return nullptr;
}

template <class T>
std::vector<T*> Scenes::FindAll(Include include) {
    std::vector<T*> all;
    for (Component* c : OfType<T>())
        if (include == Include::Inactive || c->Object().Active()) all.push_back(dynamic_cast<T*>(c));
    return all;
}

}  // namespace Vorlane
