/*
 * Keeps the tree of objects, their components and their transforms. An object stands in exactly
 * one list, its parent's children or its scene's roots, and Siblings() picks that list from
 * `parent` and `scene`. Changes of a local transform only mark the world matrix of the object and
 * its descendants as stale; LocalToWorld computes it when somebody asks. Switching on or off and
 * the final freeing are handed to the world's internals, while destruction is marked here at once.
 */
#include "engine/SceneObject.h"

#include <algorithm>

#include "engine/WorldState.h"

namespace Vorlane {

namespace {

// Dividing by a parent's scale of 0 gives 0 instead of infinity.
Vec3 Divide(Vec3 a, Vec3 b) {
    auto share = [](float x, float y) { return y == 0 ? 0 : x / y; };
    return {share(a.x, b.x), share(a.y, b.y), share(a.z, b.z)};
}

}  // namespace

SceneObject::SceneObject(Scene& scene, SceneObject* parent, std::string name)
    : name(std::move(name)), scene(&scene), parent(parent) {
    if (parent) layer = parent->layer, active = parent->active;
    Siblings().push_back(this);
    if (parent && parent->destroyed) MarkDestroyed();  // it is destroyed with its parent
}

// Children go first, then components from the newest to the oldest. Each component leaves the list
// before it is deleted, so its destructor can't find itself through the object. The object doesn't
// leave its own sibling list; whoever deletes it must see to that.
SceneObject::~SceneObject() {
    for (SceneObject* child : children) delete child;
    while (!components.empty()) {
        Component* last = components.back();
        components.pop_back();
        delete last;
    }
}

// --- the tree ---

std::vector<SceneObject*>& SceneObject::Siblings() {
    return parent ? parent->children : scene->roots;
}

SceneObject& SceneObject::Top() {
    return parent ? parent->Top() : *this;
}

SceneObject& SceneObject::AddChild(std::string childName) {
    return *new SceneObject(*scene, this, std::move(childName));
}

SceneObject& SceneObject::AddInactiveChild(std::string childName) {
    SceneObject& child = AddChild(std::move(childName));
    // Set directly instead of through SetActive: the new object has no components or children yet,
    // so there is nothing to deactivate.
    child.activeSelf = child.active = false;
    return child;
}

void SceneObject::SetParent(SceneObject* to, Keep keep) {
    for (SceneObject* above = to; above; above = above->parent)
        if (above == this) return;  // an object can't be its own ancestor
    if (destroyed || to == parent || (to && to->destroyed)) return;
    // Read before the parent changes, because all three are computed through the parent chain.
    const Vec3 position = Position(), scale = WorldScale();
    const Quat rotation = Rotation();

    // Siblings() depends on `parent` and `scene`: the object must leave the old list before either
    // changes, and may enter the new one only after both have.
    std::erase(Siblings(), this);
    parent = to;
    MoveToScene(to ? *to->scene : *scene->world.Internals().scene);
    Siblings().push_back(this);
    if (keep == Keep::World) {
        // A world scale of 2 under a parent of scale 4 gives a local scale of 0.5.
        localScale = to ? Divide(scale, to->WorldScale()) : scale;
        SetRotation(rotation);
        SetPosition(position);
    }
    // Needed even after the setters above: they do nothing when the local value stays equal, and
    // Keep::Local calls none of them, yet the new parent can move the object.
    TransformChanged();
    UpdateActive();
}

void SceneObject::MoveToScene(Scene& to) {
    if (scene == &to) return;
    scene = &to;
    for (SceneObject* child : children) child->MoveToScene(to);
}

void SceneObject::KeepAcrossScenes() {
    // This puts the object among the current scene's roots; the steps below then move it from
    // there. A destroyed object is left where it is by both.
    if (parent) SetParent(nullptr);
    Scene& kept = *scene->world.Internals().kept;
    if (destroyed || scene == &kept) return;
    std::erase(Siblings(), this);
    MoveToScene(kept);
    Siblings().push_back(this);
}

int SceneObject::SiblingIndex() const {
    const auto& siblings = const_cast<SceneObject*>(this)->Siblings();
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    const int from = SiblingIndex(), to = std::clamp(index, 0, int(siblings.size()) - 1);
    auto at = [&](int i) { return siblings.begin() + i; };
    // Rotating moves one object and keeps the order of the others. In A B C D, moving 1 to 3 gives
    // A C D B, and moving 3 to 1 gives A D B C.
    if (from < to)
        std::rotate(at(from), at(from + 1), at(to + 1));
    else
        std::rotate(at(to), at(from), at(from + 1));
}

void SceneObject::MoveLast() {
    SetSiblingIndex(int(Siblings().size()) - 1);
}

SceneObject* SceneObject::Find(std::string_view path) const {
    return FindAmong(children, path);
}

/// Names may contain slashes, and several objects may share a name: the first one that contains the rest counts.
SceneObject* SceneObject::FindAmong(std::span<SceneObject* const> objects, std::string_view path) {
    // The whole path is tried as a single name first, then it is split at each slash in turn:
    // "A/B/C" is tried as "A" with "B/C" below it, then as "A/B" with "C" below it.
    for (SceneObject* object : objects)
        if (!object->destroyed && object->name == path) return object;
    for (size_t slash = path.find('/'); slash != path.npos; slash = path.find('/', slash + 1))
        for (SceneObject* object : objects)
            if (!object->destroyed && object->name == path.substr(0, slash))
                if (SceneObject* found = object->Find(path.substr(slash + 1))) return found;
    return nullptr;
}

SceneObject* SceneObject::FindDeep(std::string_view wanted) const {
    for (SceneObject* child : children) {
        if (child->destroyed) continue;
        if (child->name == wanted) return child;
        if (SceneObject* found = child->FindDeep(wanted)) return found;
    }
    return nullptr;
}

std::string SceneObject::Path() const {
    return parent ? parent->Path() + "/" + name : name;
}

bool SceneObject::IsWithin(const SceneObject& outer) const {
    const SceneObject* object = this;
    while (object && object != &outer) object = object->parent;
    return object;
}

// --- active or not ---

void SceneObject::SetActive(bool on) {
    if (destroyed) return;
    activeSelf = on;
    UpdateActive();
}

void SceneObject::UpdateActive() {
    // An object with activeSelf on stays inactive under an inactive parent, and `activeSelf`
    // remembers its own wish until the parent is switched on.
    const bool should = activeSelf && (!parent || parent->active);
    if (should == active) return;
    auto& world = scene->world.Internals();
    if (should)
        world.Activate(*this);
    else
        world.Deactivate(*this);
}

void SceneObject::Destroy() {
    if (destroyed) return;
    MarkDestroyed();
    // Only the top of the destroyed branch is queued. Its descendants are just marked, since the
    // destructor deletes them with it.
    scene->world.Internals().destroyedObjects.push_back(this);
}

void SceneObject::MarkDestroyed() {
    destroyed = true;
    Tracked::EmptyRefs();
    for (Component* component : components) component->MarkDestroyed();
    for (SceneObject* child : children) child->MarkDestroyed();
}

// Takes ownership: the raw pointer in `components` is deleted by the destructor. While the scene
// is building, the component is registered but neither created nor set running here.
void SceneObject::Attach(std::unique_ptr<Component> component, int creationOrder) {
    Component& added = *components.emplace_back(component.release());
    added.object = this;
    added.creationOrder = creationOrder;
    if (destroyed) return added.MarkDestroyed();  // freed with its object
    scene->world.Internals().registry.Add(added);
    if (scene->building) return;
    added.Create();
    added.UpdateRunning();
}

// --- transform ---

void SceneObject::TransformChanged() {
    worldStale = true;
    ++transformVersion;
    for (SceneObject* child : children) child->TransformChanged();
}

void SceneObject::SetLocalPosition(Vec3 p) {
    // An equal value leaves the version alone and saves the walk through the descendants.
    if (p == localPosition) return;
    localPosition = p;
    TransformChanged();
}

void SceneObject::SetLocalRotation(Quat r) {
    if (r == localRotation) return;
    localRotation = r;
    TransformChanged();
}

void SceneObject::SetLocalScale(Vec3 s) {
    if (s == localScale) return;
    localScale = s;
    TransformChanged();
}

const Mat4& SceneObject::LocalToWorld() const {
    if (!worldStale) return localToWorld;
    Mat4 local = glm::mat4_cast(localRotation);
    // Scaling the columns of the rotation applies the scale before the turn. With the parent at
    // (10, 0, 0) and scale 2, a local position of (1, 0, 0) ends up at (12, 0, 0).
    for (int axis = 0; axis < 3; ++axis) local[axis] *= localScale[axis];
    local[3] = Vec4(localPosition, 1);
    localToWorld = parent ? parent->LocalToWorld() * local : local;
    worldStale = false;
    return localToWorld;
}

Vec3 SceneObject::Position() const {
    return Vec3(LocalToWorld()[3]);
}
Quat SceneObject::Rotation() const {
    return parent ? parent->Rotation() * localRotation : localRotation;
}
Vec3 SceneObject::WorldScale() const {
    return parent ? parent->WorldScale() * localScale : localScale;
}

void SceneObject::SetPosition(Vec3 p) {
    SetLocalPosition(parent ? parent->ToLocal(p) : p);
}

void SceneObject::SetRotation(Quat r) {
    // Solves parent rotation * local = r for the local rotation.
    SetLocalRotation(parent ? glm::inverse(parent->Rotation()) * r : r);
}

Vec3 SceneObject::ToWorld(Vec3 localPoint) const {
    return Vec3(LocalToWorld() * Vec4(localPoint, 1));
}

Vec3 SceneObject::ToLocal(Vec3 worldPoint) const {
    const Mat4& matrix = LocalToWorld();
    const glm::mat3 axes(matrix);
    if (glm::determinant(axes) != 0) return glm::inverse(axes) * (worldPoint - Vec3(matrix[3]));
    // A scale of 0 on some axis makes the matrix impossible to invert, so the steps are undone one
    // by one and the flat axis gives 0. For an unturned object at the origin with scale (2, 0, 1),
    // the world point (4, 3, 5) becomes (2, 0, 5).
    return Divide(glm::inverse(Rotation()) * (worldPoint - Position()), WorldScale());
}

}  // namespace Vorlane
