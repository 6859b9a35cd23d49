#pragma once
// The tree of a running game: named objects that carry components. See docs/architecture.md for the order of a frame.

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Math.h"
#include "engine/Component.h"
#include "engine/Ref.h"

namespace Vorlane {

class Scene;

enum class Keep { World, Local };         // which transform is kept when an object gets another parent
enum class Include { Active, Inactive };  // whether a search also finds inactive objects

class SceneObject final : public Tracked {
public:
    std::string name;
    std::string tag;
    int layer = 0;  // 0..31; children made here inherit it. Layer 2 is ignored by casts

    ~SceneObject() override;

    // --- the tree ---
    SceneObject* Parent() const { return parent; }
    std::span<SceneObject* const> Children() const { return children; }
    SceneObject& Top();
    SceneObject& AddChild(std::string name);
    /// For building an object while it is inactive: add its components and children, then call SetActive(true).
    SceneObject& AddInactiveChild(std::string name);
    void SetParent(SceneObject* parent, Keep keep = Keep::World);  // null: a root of the current scene
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void MoveFirst() { SetSiblingIndex(0); }
    void MoveLast();
    /// A direct child, or with slashes a path: "Carte/Joueur/Nom". Inactive objects are found too.
    SceneObject* Find(std::string_view path) const;
    /// The first descendant of that name, depth first, itself excluded.
    SceneObject* FindDeep(std::string_view name) const;
    std::string Path() const;
    bool IsWithin(const SceneObject& outer) const;  // also true for the object itself
    Scene& InScene() const { return *scene; }
    /// Makes this object a root that stays when another scene is loaded.
    void KeepAcrossScenes();

    // --- active or not ---
    bool ActiveSelf() const { return activeSelf; }
    bool Active() const { return active; }  // it and all its parents
    void SetActive(bool on);
    int TimesDeactivated() const { return timesDeactivated; }  // alone or with a parent
    /// Every Ref becomes empty at once; the last hooks run and the memory is freed at the end of the frame, before
    /// layout and drawing. Until then Children() still lists the object, so children may be destroyed in a loop;
    /// searches skip it.
    void Destroy();
    bool Destroyed() const { return destroyed; }

    // --- components ---
    /// On an active object, the component's Created and Enabled run inside this call.
    template <class T, class... Args>
    T& Add(Args&&... args);
    template <class T>
    T* Get() const;  // also finds classes derived from T
    template <class T>
    T& GetOrAdd();
    template <class T>
    T* GetInParents(Include include = Include::Inactive) const;  // itself first
    template <class T>
    T* GetInChildren(Include include = Include::Active) const;  // itself first, depth first
    template <class T>
    std::vector<T*> GetAllInChildren(Include include = Include::Active) const;
    std::span<Component* const> Components() const { return components; }

    // --- transform ---
    Vec3 LocalPosition() const { return localPosition; }
    Quat LocalRotation() const { return localRotation; }
    Vec3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vec3 p);
    void SetLocalRotation(Quat r);
    void SetLocalScale(Vec3 s);
    void SetLocalScale(float s) { SetLocalScale(Vec3(s)); }
    Vec3 Position() const;
    Quat Rotation() const;
    Vec3 WorldScale() const;  // approximate when a parent is both turned and stretched
    void SetPosition(Vec3 p);
    void SetRotation(Quat r);
    const Mat4& LocalToWorld() const;
    Vec3 ToWorld(Vec3 localPoint) const;
    Vec3 ToLocal(Vec3 worldPoint) const;
    Vec3 DirectionToLocal(Vec3 world) const { return glm::inverse(Rotation()) * world; }
    /// Grows with every change of the world transform: compare to know whether it moved.
    uint32_t TransformVersion() const { return transformVersion; }

private:
    friend class Scene;
    friend class World;
    friend class Component;
    friend class Scenes;
    SceneObject(Scene& scene, SceneObject* parent, std::string name);
    void Attach(std::unique_ptr<Component> component, int creationOrder);
    void TransformChanged();
    std::vector<SceneObject*>& Siblings();
    static SceneObject* FindAmong(std::span<SceneObject* const> objects, std::string_view path);
    void MoveToScene(Scene& to);
    void MarkDestroyed();
    void UpdateActive();

    Scene* scene;
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    std::vector<Component*> components;
    bool activeSelf = true, active = true, destroyed = false;
    int timesDeactivated = 0;
    Vec3 localPosition{0}, localScale{1};
    Quat localRotation = NoTurn;
    mutable Mat4 localToWorld{1};
    mutable bool worldStale = true;
    uint32_t transformVersion = 0;
};

// --- templates ---

template <class T>
T* SceneObject::Get() const {
    for (Component* c : components)
        if (auto* found = dynamic_cast<T*>(c); found && !c->destroyed) return found;
    return nullptr;
}

template <class T, class... Args>
T& SceneObject::Add(Args&&... args) {
    auto component = std::make_unique<T>(std::forward<Args>(args)...);
    T& result = *component;
    int order = 0;
    if constexpr (requires { T::CreationOrder; }) order = T::CreationOrder;
    Attach(std::move(component), order);
    return result;
}

template <class T>
T& SceneObject::GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
}

template <class T>
T* SceneObject::GetInParents(Include include) const {
    for (const SceneObject* o = this; o; o = o->parent)
        if (include == Include::Inactive || o->active)
            if (T* found = o->Get<T>()) return found;
    return nullptr;
}

template <class T>
T* SceneObject::GetInChildren(Include include) const {
    if (destroyed || (include == Include::Active && !active)) return nullptr;
    if (T* found = Get<T>()) return found;
    for (SceneObject* child : children)
        if (T* found = child->GetInChildren<T>(include)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::GetAllInChildren(Include include) const {
    std::vector<T*> all;
    auto visit = [&](auto& self, const SceneObject& o) -> void {
        if (o.destroyed || (include == Include::Active && !o.active)) return;
        for (Component* c : o.components)
            if (auto* found = dynamic_cast<T*>(c); found && !c->destroyed) all.push_back(found);
        for (SceneObject* child : o.children) self(self, *child);
    };
    visit(visit, *this);
    return all;
}

template <class T>
T* Component::Get() const {
    return object->Get<T>();
}

template <class T, class... Args>
T& Component::AddSibling(Args&&... args) {
    return object->Add<T>(std::forward<Args>(args)...);
}

}  // namespace Vorlane
