/*
 * Registers scene builders by name, swaps the running scene for a requested one and searches
 * living objects. LoadAsync only stores a SceneLoad::State in nextScene; a later ChangeScene
 * counts down the wait, unloads the old scene and builds the new one. The caller's SceneLoad
 * shares that state and so sees progress and failure. Searches look through the current scene
 * before the kept one.
 */
#include <algorithm>

#include "base/Failure.h"
#include "base/Log.h"
#include "engine/Task.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

// Created on first use, so Register also works from the static initialisers of other files,
// whatever their order. std::less<> permits lookups by string_view without building a string.
std::map<std::string, Scenes::Builder, std::less<>>& Builders() {
    static std::map<std::string, Scenes::Builder, std::less<>> builders;
    return builders;
}

World::State& Here() {
    return World::Current().Internals();
}

/// `object` itself or an object below it, active ones only.
SceneObject* FindActive(SceneObject& object, std::string_view name) {
    if (!object.Active() || object.Destroyed()) return nullptr;
    if (object.name == name) return &object;
    for (SceneObject* child : object.Children())
        if (SceneObject* found = FindActive(*child, name)) return found;
    return nullptr;
}

void CollectTagged(SceneObject& object, std::string_view tag, std::vector<SceneObject*>& found) {
    if (!object.Active() || object.Destroyed()) return;
    if (object.tag == tag) found.push_back(&object);
    for (SceneObject* child : object.Children()) CollectTagged(*child, tag, found);
}

}  // namespace

// --- one scene ---

SceneObject& Scene::Add(std::string objectName) {
    return *new SceneObject(*this, nullptr, std::move(objectName));
}

SceneObject& Scene::AddInactive(std::string objectName) {
    SceneObject& object = Add(std::move(objectName));
    object.activeSelf = object.active = false;
    return object;
}

SceneObject* Scene::Find(std::string_view path) const {
    return SceneObject::FindAmong(roots, path);
}

// --- loading ---

float SceneLoad::Progress() const {
    return state ? state->progress : 0;
}
bool SceneLoad::Done() const {
    return !state || state->done;
}
bool SceneLoad::Failed() const {
    return state && state->failed;
}

void World::State::ChangeScene() {
    if (!nextScene) return;
    // With framesToWait at 2, two calls just count down and the third changes the scene.
    if (nextScene->framesToWait > 0) {
        --nextScene->framesToWait;
        nextScene->progress = 0.9f;
        return;
    }
    // Taken out first: a destroy hook or builder that requests another scene then fills an empty
    // nextScene, which a later call handles.
    const auto load = std::exchange(nextScene, nullptr);
    UnloadScene(*scene);
    BuildScene(*load);
    load->progress = 1;
    load->done = true;
}

void World::State::UnloadScene(Scene& old) {
    for (size_t i = 0; i < old.roots.size(); ++i) old.roots[i]->Destroy();
    DestroyPending();
    if (!old.roots.empty()) UnloadScene(old);  // objects that the last hooks created
}

void World::State::BuildScene(SceneLoad::State& load) {
    scene.reset(new Scene(world, load.name));
    scene->building = true;
    try {
        // If the builder throws, the part-built scene still becomes the active one: its components
        // are created below, and the load ends as both failed and done.
        Builders().at(load.name)(*scene);
    } catch (...) {
        load.failed = true;
        ReportFailure("Scenes " + load.name, std::current_exception());
    }
    scene->building = false;

    std::vector<Component*> components;
    for (Component* c : registry.All())
        if (c->object->scene == scene.get() && !c->created) components.push_back(c);
    // Stable, so components of equal creationOrder keep the registry's order. Create runs on the
    // whole list before the first UpdateRunning.
    std::stable_sort(components.begin(), components.end(),
                     [](Component* a, Component* b) { return a->creationOrder < b->creationOrder; });
    for (Component* c : components) c->Create();
    for (Component* c : components) c->UpdateRunning();
    sceneLoaded(*scene);
    RunStarts();  // before the new scene's first picture
}

void Scenes::Register(std::string name, Builder builder) {
    Builders()[std::move(name)] = std::move(builder);
}
bool Scenes::Exists(std::string_view name) {
    return Builders().contains(name);
}

bool Scenes::Load(std::string_view name) {
    const SceneLoad load = LoadAsync(name);
    // Without a wait, the next ChangeScene swaps the scene; until then the old one stays active.
    // True says that the name is registered, not that building worked.
    if (!load.Failed()) load.state->framesToWait = 0;
    return !load.Failed();
}

SceneLoad Scenes::LoadAsync(std::string_view name) {
    SceneLoad load{std::make_shared<SceneLoad::State>()};
    load.state->name = name;
    if (!Exists(name)) {
        LogError("[Scenes] No scene is called " + std::string(name));
        load.state->done = load.state->failed = true;
        return load;
    }
    auto& next = Here().nextScene;
    // Its handle turns Done without Failed, although its scene was not built.
    if (next) next->done = true;  // replaced by this load
    next = load.state;
    return load;
}

Scene& Scenes::Active() {
    return *Here().scene;
}
Event<Scene&>& Scenes::Loaded() {
    return Here().sceneLoaded;
}
SceneObject& Scenes::NewObject(std::string name) {
    return Active().Add(std::move(name));
}

// --- searching ---

const std::vector<Component*>& Scenes::OfType(std::type_index type, bool (*fits)(Component*)) {
    return Here().registry.OfType(type, fits);
}

SceneObject* Scenes::Find(std::string_view path) {
    for (Scene* scene : {Here().scene.get(), Here().kept.get()}) {
        // An inactive match by path is passed over, then the same text is tried as a bare name at
        // any depth. A name match in the current scene beats a path match in the kept one.
        if (SceneObject* found = scene->Find(path); found && found->Active()) return found;
        for (SceneObject* root : scene->Roots())
            if (SceneObject* found = FindActive(*root, path)) return found;
    }
    return nullptr;
}

std::vector<SceneObject*> Scenes::WithTag(std::string_view tag) {
    std::vector<SceneObject*> found;
    for (Scene* scene : {Here().scene.get(), Here().kept.get()})
        for (SceneObject* root : scene->Roots()) CollectTagged(*root, tag, found);
    return found;
}

}  // namespace Vorlane
