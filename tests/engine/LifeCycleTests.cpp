/*
 * Checks when a component's hooks run, what destroying, loading and reparenting do to objects, and
 * how transforms behave under a parent. `HookRecorder` components write into the fixture's
 * `events` from inside their hooks; a test changes the scene, steps the world and compares what
 * `Take` returns with the expected order. Some calls act at once and others wait for the next
 * step, so the place of `Take` between them is part of the check.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/Routine.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

using Events = std::vector<std::string>;

/// Records its life cycle calls, and runs a test's callbacks inside them.
class HookRecorder : public Component {
public:
    HookRecorder(Events& events, std::string name) : events(events), name(std::move(name)) {}
    std::function<void()> onCreated, onFrame, onDestroyed;

protected:
    void Record(const char* what) { events.push_back(name + what); }
    void OnCreated() override {
        Record(" created");
        if (onCreated) onCreated();
    }
    void OnEnabled() override { Record(" enabled"); }
    void OnStarted() override { Record(" started"); }
    void OnFixedStep() override { Record(" fixed"); }
    void OnFrame() override {
        Record(" frame");
        if (onFrame) onFrame();
    }
    void OnLateFrame() override { Record(" late"); }
    void OnDisabled() override { Record(" disabled"); }
    void OnDestroyed() override {
        Record(" destroyed");
        if (onDestroyed) onDestroyed();
    }

private:
    Events& events;
    std::string name;
};

class EarlyHookRecorder : public HookRecorder {
public:
    // Puts these recorders' created and enabled hooks before those of recorders without this
    // member, even if they were added later.
    static constexpr int CreationOrder = -10;
    using HookRecorder::HookRecorder;
};

class LifeCycle : public ::testing::Test {
protected:
    // Declared before `world` and so destroyed after it: the recorders in the world hold a
    // reference to this list.
    Events events;
    World world;

    Events Take() { return std::exchange(events, {}); }
    HookRecorder& Add(SceneObject& object, std::string name) {
        return object.Add<HookRecorder>(events, std::move(name));
    }
};

TEST_F(LifeCycle, RunsEveryHookInOrder) {
    HookRecorder& a = Add(Scenes::NewObject("A"), "a");
    EXPECT_EQ(Take(), (Events{"a created", "a enabled"}));  // inside the call that added it
    world.Step(0.02f);
    EXPECT_EQ(Take(), (Events{"a started", "a fixed", "a frame", "a late"}));
    // Switching off and on records `disabled` and `enabled` inside the calls, and the step between
    // them adds nothing. `started` doesn't come again, and a step of 0 seconds has no `fixed`.
    a.Object().SetActive(false);
    world.Step(0.02f);
    a.Object().SetActive(true);
    world.Step(0);
    EXPECT_EQ(Take(), (Events{"a disabled", "a enabled", "a frame", "a late"}));
    // Destruction waits for the next step, which then runs none of the object's fixed or frame
    // hooks.
    a.Object().Destroy();
    EXPECT_EQ(Take(), Events{});
    world.Step(0.02f);
    EXPECT_EQ(Take(), (Events{"a disabled", "a destroyed"}));
}

TEST_F(LifeCycle, WaitsForAnInactiveObject) {
    SceneObject& panel = Scenes::NewObject("Panel");
    SceneObject& card = panel.AddInactiveChild("Card");
    Add(card, "card").onCreated = [&] { card.MoveFirst(); };  // changes the tree while it is being walked
    Add(card.AddChild("Text"), "text");
    world.Step(0.02f);
    EXPECT_EQ(Take(), Events{});
    // Creation was put off until now. It finishes for the whole branch before the first `enabled`,
    // so an enabled hook can count on its children having been created.
    card.SetActive(true);
    EXPECT_EQ(Take(), (Events{"card created", "text created", "card enabled", "text enabled"}));

    card.Get<HookRecorder>()->SetEnabled(false);  // the object and its other components stay active
    world.Step(0);
    EXPECT_EQ(Take(), (Events{"card disabled", "text started", "text frame", "text late"}));
}

TEST_F(LifeCycle, DestroyEmptiesRefsAndHidesFromSearchesAtOnce) {
    SceneObject& parent = Scenes::NewObject("Parent");
    SceneObject& child = parent.AddChild("Child");
    Ref<HookRecorder> component = Add(child, "child");
    Ref<SceneObject> object = child;
    world.Step(0);
    // `parent` can still be used below, because its removal waits for a step; refs and searches
    // already treat the whole branch as gone.
    parent.Destroy();
    EXPECT_FALSE(component);
    EXPECT_FALSE(object);
    EXPECT_EQ(parent.Find("Child"), nullptr);
    EXPECT_EQ(Scenes::FindFirst<HookRecorder>(Include::Inactive), nullptr);
    EXPECT_EQ(Scenes::Find("Parent"), nullptr);
}

TEST_F(LifeCycle, HooksMayDestroyAddAndDisable) {
    SceneObject& top = Scenes::NewObject("Top");
    HookRecorder& first = Add(top, "first");
    HookRecorder& second = Add(top.AddChild("Second"), "second");
    HookRecorder& third = Add(top.AddChild("Third"), "third");
    // `second` is destroyed before its turn, so it has no `frame` or `late`. `third` gets
    // `disabled` at once and not again when destroyed. `fourth` is created and enabled inside
    // `Add`, but doesn't start in this step.
    first.onFrame = [&] {
        second.Object().Destroy();
        third.SetEnabled(false);
        Add(top, "fourth");
        first.onFrame = nullptr;
    };
    second.onDestroyed = [&] { top.Destroy(); };  // destroyed during a destruction: same frame
    world.Step(0);
    EXPECT_EQ(Take(),
              (Events{"first created",    "first enabled",  "second created",  "second enabled",  "third created",
                      "third enabled",    "first started",  "second started",  "third started",   "first frame",
                      "third disabled",   "fourth created", "fourth enabled",  "first late",      "second disabled",
                      "second destroyed", "first disabled", "fourth disabled", "first destroyed", "fourth destroyed",
                      "third destroyed"}));
    EXPECT_TRUE(Scenes::Active().Roots().empty());
}

TEST_F(LifeCycle, OneComponentCanBeReplacedWithinAFrame) {
    SceneObject& object = Scenes::NewObject("A");
    HookRecorder& old = Add(object, "old");
    old.Destroy();
    // `Get` must skip a destroyed component at once, so that code which replaces one within a
    // frame finds the new one.
    EXPECT_EQ(object.Get<HookRecorder>(), nullptr);
    HookRecorder& fresh = Add(object, "fresh");
    world.Step(0);
    EXPECT_EQ(object.Get<HookRecorder>(), &fresh);
    EXPECT_EQ(object.Components().size(), 1u);
}

TEST_F(LifeCycle, ASceneIsCreatedInOrderOnceItIsWhole) {
    Scenes::Register("Whole", [this](Scene& scene) {
        // `Hud` is added first but can find `Runner`, because creation begins after the whole
        // function has run: `built` comes before `runner created`. `Runner` then goes first by its
        // `CreationOrder` of -10. The inactive `Menu` records nothing.
        scene.Add("Hud").Add<HookRecorder>(events, "hud").onCreated = [] {
            EXPECT_TRUE(Scenes::FindFirst<EarlyHookRecorder>());
        };
        scene.Add("Runner").Add<EarlyHookRecorder>(events, "runner");
        scene.AddInactive("Menu").Add<HookRecorder>(events, "menu");
        events.push_back("built");
    });
    HookRecorder& old = Add(Scenes::NewObject("Old"), "old");
    Add(Scenes::NewObject("Session"), "session").Object().KeepAcrossScenes();
    world.Step(0);
    Take();
    Scenes::Loaded().Add([this](Scene& scene) { events.push_back(scene.Name() + " loaded"); });
    // A load asked for inside a hook waits until the late hooks have run. The same step then
    // destroys the old scene's objects, builds the new scene and starts it, but runs no frame of
    // it yet.
    old.onFrame = [] { Scenes::Load("Whole"); };
    world.Step(0);
    EXPECT_EQ(Take(), (Events{"old frame", "session frame", "old late", "session late", "old disabled", "old destroyed",
                              "built", "runner created", "hud created", "runner enabled", "hud enabled", "Whole loaded",
                              "runner started", "hud started"}));
    EXPECT_TRUE(Scenes::Find("Session"));
    EXPECT_FALSE(Scenes::Load("Nowhere"));
    EXPECT_EQ(Scenes::Active().Name(), "Whole");
}

TEST_F(LifeCycle, AnAsynchronousLoadReportsItsProgress) {
    Scenes::Register("Empty", [](Scene&) {});
    SceneLoad load = Scenes::LoadAsync("Empty");
    // The values are checked before each step: 0 at first, 0.9 after one step, and 1 with `Done`
    // after two.
    for (auto [progress, done] : {std::pair{0.0f, false}, {0.9f, false}, {1.0f, true}}) {
        EXPECT_EQ(load.Progress(), progress);
        EXPECT_EQ(load.Done(), done);
        world.Step(0.02f);
    }
    EXPECT_TRUE(Scenes::LoadAsync("Nowhere").Failed());
}

TEST_F(LifeCycle, AThrowingHookDoesNotStopTheOthers) {
    Add(Scenes::NewObject("A"), "a").onFrame = [] { throw std::runtime_error("broken"); };
    Add(Scenes::NewObject("B"), "b");
    world.Step(0);
    EXPECT_EQ(Take().back(), "b late");
}

TEST_F(LifeCycle, WorldsAreIndependent) {
    World other;
    // `other` exists already but isn't current until `World::Use`, so this object goes into the
    // fixture's world.
    HookRecorder& mine = Add(Scenes::NewObject("Mine"), "mine");
    {
        World::Use here(other);
        EXPECT_EQ(Scenes::FindFirst<HookRecorder>(), nullptr);
        Add(Scenes::NewObject("Theirs"), "theirs");
    }
    Take();
    other.Step(0);
    EXPECT_EQ(Take().front(), "theirs started");
    EXPECT_EQ(Scenes::FindFirst<HookRecorder>(), &mine);
}

TEST_F(LifeCycle, OtherThreadsPostToTheNextFrame) {
    // The callback runs inside `Step` on the test's thread, so `events` needs no lock.
    std::thread([this] { world.Post([this] { events.push_back("posted"); }); }).join();
    EXPECT_EQ(Take(), Events{});
    world.Step(0);
    EXPECT_EQ(Take(), Events{"posted"});
}

TEST_F(LifeCycle, NothingStartsBelowADestroyedObject) {
    SceneObject& gone = Scenes::NewObject("Gone");
    SceneObject& orphan = Scenes::NewObject("Orphan");
    gone.Destroy();
    // What is added below a destroyed object gets no hooks, not even `created`. The move of
    // `orphan` must not tie it to `gone`, or it would be destroyed along with it.
    gone.AddChild("Late").Add<HookRecorder>(events, "late");
    orphan.SetParent(&gone);
    world.Step(0.02f);
    world.Step(0.02f);
    EXPECT_EQ(Take(), Events{});
    EXPECT_EQ(Scenes::Find("Orphan"), &orphan);
}

// --- the tree and its transforms ---

TEST_F(LifeCycle, FindsByPathAndKeepsOrder) {
    SceneObject& card = Scenes::NewObject("Carte");
    card.AddChild("Joueur");  // first object of that name, without the child that is looked for
    SceneObject& name = card.AddChild("Joueur").AddInactiveChild("Nom affiché");
    card.AddChild("A/B");
    // The first `Joueur` has no such child, so the search must go on to the second. The target is
    // inactive, which a search by path allows.
    EXPECT_EQ(card.Find("Joueur/Nom affiché"), &name);
    EXPECT_EQ(Scenes::Active().Find("Carte/Joueur/Nom affiché"), &name);
    EXPECT_EQ(Scenes::Find("Nom affiché"), nullptr);  // inactive objects aren't found by name
    EXPECT_EQ(card.FindDeep("Nom affiché"), &name);
    EXPECT_TRUE(card.Find("A/B"));
    // Gives A/B, Joueur, Joueur. Moving the one at index 1 to the end leaves the other, the parent
    // of `name`, at index 1.
    card.Find("A/B")->SetSiblingIndex(0);
    card.Children()[1]->MoveLast();
    EXPECT_EQ(name.Parent()->SiblingIndex(), 1);
    card.SetParent(&name);  // ignored: it would become its own descendant
    EXPECT_EQ(card.Parent(), nullptr);
}

TEST_F(LifeCycle, KeepsTheWorldPoseUnderAnotherParent) {
    SceneObject& table = Scenes::NewObject("Table");
    table.SetLocalPosition({10, 0, 0});
    table.SetLocalRotation(Euler(0, 90, 0));
    table.SetLocalScale(2);
    SceneObject& cup = Scenes::NewObject("Cup");
    cup.SetLocalPosition({1, 2, 3});
    const uint32_t version = cup.TransformVersion();
    cup.SetParent(&table);
    // The cup's local values change to make up for the table: under a scale of 2 it needs a local
    // scale of 0.5 to keep a world scale of 1. The tolerance allows for rounding.
    EXPECT_LT(Distance(cup.Position(), {1, 2, 3}), 1e-5f);
    EXPECT_LT(Distance(cup.WorldScale(), Vec3(1)), 1e-5f);
    EXPECT_LT(Distance(cup.Rotation() * Forward, Forward), 1e-5f);
    // Moves the table by 1 along x, from 10 to 11, which takes the cup from 1 to 2.
    table.SetPosition({11, 0, 0});
    EXPECT_LT(Distance(cup.Position(), {2, 2, 3}), 1e-5f);
    EXPECT_NE(cup.TransformVersion(), version);
    table.SetLocalScale(0);
    cup.SetPosition({5, 5, 5});  // the parent's scale is 0: no exact answer, but it must be finite
    EXPECT_TRUE(IsFinite(cup.LocalPosition()));
}

}  // namespace
}  // namespace Vorlane
