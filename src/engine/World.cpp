/*
 * Runs a world frame by frame and frees its objects at a fixed point of the frame. Step() goes
 * from clock, input and posted work through starts, physics and hooks to destruction and scene
 * change. Destroyed objects keep their memory until DestroyPending(), so hooks and lists can still
 * test their `destroyed` flag. Before anything is deleted, Free() takes it off the lists.
 * `current` names the world that static calls refer to, and World::Use switches it for a scope.
 */
#include "engine/World.h"

#include <cxxabi.h>

#include <algorithm>

#include "base/Failure.h"
#include "engine/Display.h"
#include "engine/Preferences.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

World* current = nullptr;

std::string ClassName(const Component& component) {
    int status = 0;
    std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(typeid(component).name(), nullptr, nullptr, &status), std::free);
    std::string full = name ? name.get() : typeid(component).name();
    // "Vorlane::Door" becomes "Door". Without a colon, rfind() returns npos, and npos + 1 is 0,
    // which keeps the whole name.
    return full.substr(full.rfind(':') + 1);
}

}  // namespace

void ReportHookFailure(const Component& component, const std::exception_ptr& error) {
    ReportFailure(ClassName(component), error);
}

// --- lists of components ---

void HookList::Add(Component& component) {
    // The `listed` flag keeps a component from being entered twice and thus called twice per
    // frame.
    if (component.*hook.listed || !(component.*hook.wanted)) return;
    component.*hook.listed = true;
    components.push_back(&component);
}

// Calls the hooks and closes gaps in one pass. With A, B, C listed, B stopped and D added by a
// hook, A and C move to the front, the one leftover place is erased, and D follows them. It works
// with indices because a hook may make the vector grow.
void HookList::Call() {
    const size_t count = components.size();  // those added meanwhile are called next time
    size_t kept = 0;
    for (size_t i = 0; i < count; ++i) {
        Component& component = *components[i];
        if (component.destroyed || !component.running || !(component.*hook.wanted)) {
            // Lets Add() list the component again later.
            component.*hook.listed = false;
            continue;
        }
        components[kept++] = &component;
        // One that hasn't started yet keeps its place but isn't called.
        if (component.started) CallHook(component, [&] { (component.*hook.call)(); });
    }
    components.erase(components.begin() + ptrdiff_t(kept), components.begin() + ptrdiff_t(count));
}

void HookList::RemoveDestroyed() {
    std::erase_if(components, [](Component* c) { return c->destroyed; });
}

void ComponentRegistry::Add(Component& component) {
    all.push_back(&component);
}

// Tests each component once per type: `seen` counts how many entries of `all` were already looked
// at, so a repeated call looks only at newer ones. The returned list may change with the next
// call.
const std::vector<Component*>& ComponentRegistry::OfType(std::type_index type, bool (*fits)(Component*)) {
    TypeList& list = types[type];
    std::erase_if(list.found, [](Component* c) { return c->destroyed; });
    for (; list.seen < all.size(); ++list.seen)
        if (Component* c = all[list.seen]; !c->destroyed && fits(c)) list.found.push_back(c);
    return list.found;
}

void ComponentRegistry::RemoveDestroyed() {
    for (auto& [type, list] : types) {
        std::erase_if(list.found, [](Component* c) { return c->destroyed; });
        // `seen` has to shrink with `all`: if 5 were seen and 2 of them are destroyed, 3 remain.
        // Otherwise OfType() would skip new components. This must be counted before `all` is
        // cleaned up below.
        list.seen -= size_t(
            std::count_if(all.begin(), all.begin() + ptrdiff_t(list.seen), [](Component* c) { return c->destroyed; }));
    }
    std::erase_if(all, [](Component* c) { return c->destroyed; });
}

// --- the world ---

World::State::State(World& world)
    : world(world),
      fixedSteps({&Component::OnFixedStep, &Component::wantsFixedStep, &Component::inFixedSteps}),
      frames({&Component::OnFrame, &Component::wantsFrame, &Component::inFrames}),
      lateFrames({&Component::OnLateFrame, &Component::wantsLateFrame, &Component::inLateFrames}) {}

World::World() : state(std::make_unique<State>(*this)) {
    // The first world stays current. Another one is current only inside a Use.
    if (!current) current = this;
    Use here(*this);
    state->scene.reset(new Scene(*this, ""));
    state->kept.reset(new Scene(*this, "Kept"));
    state->physics = std::make_unique<PhysicsWorld>();
    state->ui = std::make_unique<UiWorld>();
}

// Scenes and tasks go first, while services, interface and physics still exist for their
// destructors.
World::~World() {
    {
        Use here(*this);
        state->UnloadScene(*state->scene);
        state->UnloadScene(*state->kept);
        state->tasks.FreeAll();
        state->DestroyPending();
        while (!state->services.empty()) {
            // Off the list before it is destroyed, so a lookup from its destructor can't find the
            // service itself.
            const auto last = std::move(state->services.back());  // its destructor may use the earlier ones
            state->services.pop_back();
        }
        state->ui.reset();
        state->physics.reset();
    }
    // The Use above has ended and put back the earlier world, which is this one if it was the
    // first.
    if (current == this) current = nullptr;
}

World& World::Current() {
    if (!current) throw std::logic_error("no world exists");
    return *current;
}

bool World::Exists() {
    return current;
}

void* World::GetOrMake(std::type_index type, std::shared_ptr<void> (*make)()) {
    for (auto& [known, service] : state->services)
        if (known == type) return service.get();
    // Entered only after it is made, so the services it needed stand before it and outlive it. Two
    // services mustn't need each other while being made, as neither would be found in the list.
    auto service = make();  // may create others
    state->services.emplace_back(type, service);
    return service.get();
}

// Uses can be nested: each puts back the world it found.
World::Use::Use(World& world) : before(std::exchange(current, &world)) {}
World::Use::~Use() {
    current = before;
}

// The order matters: the clock advances before the input reads its time, and starts run before the
// hooks, so a new component can get its first OnFrame in the same frame. Destruction waits until
// the hooks and tasks are done.
void World::Step(float seconds) {
    Use here(*this);
    State& s = *state;
    if (s.nextScene && s.nextScene->framesToWait == 0) s.ChangeScene();  // requested between two frames
    s.Advance(seconds);
    s.input.BeginFrame(Time::RealNow());
    s.RunPosted();
    s.NotifyFocus();
    s.RunStarts();
    s.input.HandleBack();
    s.ui->HandleInput();
    s.RunFixedSteps();
    s.frames.Call();
    s.tasks.Run();
    s.lateFrames.Call();
    s.DestroyPending();
    s.ChangeScene();
}

// The layout is brought up to date even without a display.
void World::Draw() {
    Use here(*this);
    state->ui->Layout();
    if (Display::IsOpen()) Display::Draw(*this);
}

// The mutex lets other threads hand work to the thread that runs Step().
void World::Post(std::function<void()> work) {
    std::lock_guard lock(state->postedMutex);
    state->posted.push_back(std::move(work));
}

void World::State::RunPosted() {
    {
        std::lock_guard lock(postedMutex);
        // The work runs without the lock, so it may call Post() itself. What it posts waits for
        // the next frame.
        std::swap(posted, postedNow);
    }
    for (auto& work : postedNow) {
        try {
            work();
        } catch (...) {
            // A failure is reported, and the remaining work still runs.
            ReportFailure("World", std::current_exception());
        }
    }
    postedNow.clear();
}

// A delta of 0.05 gives two steps and leaves 0.01 for the next frame. The tolerance can leave a
// remainder just below 0, which Time::SinceFixedStep() raises to 0. As a frame counts for at most
// 1/3 second, the steps per frame stay limited too.
void World::State::RunFixedSteps() {
    constexpr double Rounding = 1e-6;  // so that fifty frames of 0.02 s are fifty steps
    unsteppedTime += tasks.clock.delta;
    while (unsteppedTime >= Time::FixedStep - Rounding) {
        unsteppedTime -= Time::FixedStep;
        fixedSteps.Call();
        physics->Step(Time::FixedStep);
    }
}

void World::State::NotifyFocus() {
    if (!std::exchange(input.focusChanged, false)) return;
    CountSleep();
    // A copy, because OnFocus may add components to the registry.
    const auto components = registry.All();
    for (Component* c : components)
        if (c->running && !c->destroyed) CallHook(*c, [&] { c->OnFocus(input.focused); });
    // The system may end a game in the background without further notice.
    if (!input.focused) Preferences::Flush();
}

// --- life of objects ---

void World::State::RunStarts() {
    for (size_t i = 0; i < starting.size(); ++i) {  // OnStarted may add components, which start too
        Component& component = *starting[i];
        component.startPending = false;
        if (component.destroyed || !component.running || component.started) continue;
        // Set before the hook, so the component already counts as started within it.
        component.started = true;
        CallHook(component, [&] { component.OnStarted(); });
    }
    starting.clear();
}

/// Visits `top` and the objects below it. They are listed before the first hook runs, because hooks may change the
/// tree.
struct World::State::Walk {
    // Walks share one vector like a stack: a walk begun inside a hook appends behind this one and
    // cuts its part off again at its end. They must therefore end in reverse order. The vector may
    // move meanwhile, hence indices and no iterators.
    Walk(State& state, SceneObject& top, bool onlyActiveSelf) : objects(state.scratch), begin(objects.size()) {
        List(top, onlyActiveSelf);
        end = objects.size();
    }
    ~Walk() { objects.resize(begin); }

    // `top` is listed even if it is switched off itself. With `onlyActiveSelf`, a child that is
    // switched off is left out with everything below it.
    void List(SceneObject& object, bool onlyActiveSelf) {
        objects.push_back(&object);
        for (SceneObject* child : object.children)
            if (child->activeSelf || !onlyActiveSelf) List(*child, onlyActiveSelf);
    }
    template <class F>
    void EachObject(F visit) {
        for (size_t i = begin; i < end; ++i) visit(*objects[i]);
    }
    template <class F>
    void EachComponent(F visit) {
        // The number of components is read anew each time, since a hook may add some.
        for (size_t i = begin; i < end; ++i)
            for (size_t c = 0; c < objects[i]->components.size(); ++c) visit(*objects[i]->components[c]);
    }

    std::vector<SceneObject*>& objects;
    size_t begin, end;
};

void World::State::Activate(SceneObject& top) {
    Walk walk(*this, top, true);
    // The whole tree is marked first, then all components are created, then they begin to run. So
    // no hook meets a half-activated tree.
    walk.EachObject([](SceneObject& o) { o.active = true; });
    // While the scene is being built, the objects are only marked.
    if (top.scene->building) return;
    walk.EachComponent([](Component& c) { c.Create(); });
    walk.EachComponent([](Component& c) { c.UpdateRunning(); });
}

void World::State::Deactivate(SceneObject& top) {
    Walk walk(*this, top, true);
    walk.EachObject([](SceneObject& o) { o.active = false, ++o.timesDeactivated; });
    walk.EachComponent([](Component& c) { c.UpdateRunning(); });
}

void World::State::CallOnDestroyed(Component& c) {
    // Only what was created gets OnDestroyed, and only once.
    if (!std::exchange(c.created, false)) return;
    CallHook(c, [&] { c.OnDestroyed(); });
}

void World::State::DestroyPending() {
    tasks.FreeStopped();
    // Hooks may destroy more objects, which go into the emptied lists and get a round of their
    // own.
    while (!destroyedObjects.empty() || !destroyedComponents.empty()) {
        const auto objects = std::exchange(destroyedObjects, {});
        const auto components = std::exchange(destroyedComponents, {});
        for (Component* c : components) {
            c->UpdateRunning();
            CallOnDestroyed(*c);
        }
        for (SceneObject* object : objects) {
            // Includes children that are switched off, because they are deleted too.
            Walk walk(*this, *object, false);
            walk.EachComponent([](Component& c) { c.UpdateRunning(); });
            walk.EachComponent([this](Component& c) { CallOnDestroyed(c); });
        }
        tasks.FreeStopped();  // their destructors may still use the components
        Free(objects, components);
    }
}

// Clears the lists before the first delete, as they test a flag inside the components.
void World::State::Free(std::vector<SceneObject*> objects, const std::vector<Component*>& components) {
    std::erase_if(starting, [](Component* c) { return c->destroyed; });
    registry.RemoveDestroyed();
    fixedSteps.RemoveDestroyed();
    frames.RemoveDestroyed();
    lateFrames.RemoveDestroyed();

    for (Component* c : components) {
        if (c->object->destroyed) continue;  // deleted with its object
        std::erase(c->object->components, c);
        delete c;
    }
    // A child of a destroyed parent goes with that parent, and deleting it here as well would free
    // it twice. All are sorted out before the first delete, while the parents can still be read.
    std::erase_if(objects, [](SceneObject* o) { return o->parent && o->parent->destroyed; });
    for (SceneObject* object : objects) {
        std::erase(object->Siblings(), object);
        delete object;
    }
}

}  // namespace Vorlane
