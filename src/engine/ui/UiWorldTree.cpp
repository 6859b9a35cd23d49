// Reads the objects below all canvases into a flat list, and finds out what changed since the last time.

#include <algorithm>
#include <typeindex>
#include <unordered_map>

#include "engine/ui/QuickTaps.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

// The kinds of component that ReadComponent treats differently. A component gets exactly one role,
// so a class that fits several is filed under whichever FindRole tests first.
enum class Role {
    None,
    Graphic,
    Label,
    Field,
    Control,
    Deliberate,
    Canvas,
    Group,
    RectMask,
    ShapeMask,
    Shadow,
    Outline,
    Layout,
    Aspect
};

// The order of the tests matters. ReadComponent stores a label as a graphic too, and a field as a
// selectable, so the narrower type has to be asked for first. With Graphic before Label,
// `item.label` would stay empty.
Role FindRole(Component& c) {
    if (dynamic_cast<Label*>(&c)) return Role::Label;
    if (dynamic_cast<Graphic*>(&c)) return Role::Graphic;
    if (dynamic_cast<InputField*>(&c)) return Role::Field;
    if (dynamic_cast<Selectable*>(&c)) return Role::Control;
    if (dynamic_cast<DeliberateTaps*>(&c)) return Role::Deliberate;
    if (dynamic_cast<Canvas*>(&c)) return Role::Canvas;
    if (dynamic_cast<CanvasGroup*>(&c)) return Role::Group;
    if (dynamic_cast<RectMask*>(&c)) return Role::RectMask;
    if (dynamic_cast<ShapeMask*>(&c)) return Role::ShapeMask;
    if (dynamic_cast<Shadow*>(&c)) return Role::Shadow;
    if (dynamic_cast<Outline*>(&c)) return Role::Outline;
    if (dynamic_cast<LinearGroup*>(&c)) return Role::Layout;
    if (dynamic_cast<AspectFitter*>(&c)) return Role::Aspect;
    return Role::None;
}

/// Cached by type: the tree is read often while a screen is built, and a dozen casts per component would be slow.
Role RoleOf(Component& component) {
    static std::unordered_map<std::type_index, Role> known;
    const std::type_index type = typeid(component);
    const auto found = known.find(type);
    return found != known.end() ? found->second : known.emplace(type, FindRole(component)).first->second;
}

// The result depends on the order of the values, so the same children in another order give
// another hash.
void Mix(uint64_t& hash, uint64_t value) {
    hash = (hash ^ value) * 0x9E3779B97F4A7C15ull;
    hash ^= hash >> 29;
}

bool Shown(const SceneObject& object) {
    return object.Active() && !object.Destroyed();
}

// Walks the live objects in the order in which TreeReader::Read listed them, with `next` as a
// cursor shared by all levels. The parent is compared as well: if C moves from below B to beside
// it, the list still reads A, B, C, and only C's parent shows the change.
bool SameChildren(const std::vector<UiItem>& items, const SceneObject& parent, size_t& next) {
    for (SceneObject* child : parent.Children()) {
        if (!Shown(*child)) continue;
        if (next >= items.size() || items[next].object != child || items[next].parentObject != &parent) return false;
        ++next;
        if (!SameChildren(items, *child, next)) return false;
    }
    return true;
}

/// Reads the tree below a canvas. `Around` is what children inherit from the objects above them.
class TreeReader {
public:
    // Indices into the lists of the state, -1 for none: `parent` and `control` into items,
    // `picture` into pictures, `clip` into clips. It is passed by value, so what one object
    // changes reaches its descendants but not its siblings.
    struct Around {
        int parent = -1, picture = -1, clip = -1, control = -1;
        bool touchable = true;
        uint64_t path = 0;
    };
    explicit TreeReader(UiWorld::State& ui) : ui(ui) {}

    // Adds the object before its children, so a parent's index is lower than its children's;
    // Update relies on that. An object without a rectangle is listed too, because SameTree
    // compares every shown object, but its children keep the nearest ancestor that has one as
    // their parent.
    void Read(SceneObject& object, SceneObject* parentObject, Around around) {
        const int index = int(ui.items.size());
        UiItem& item = ui.items.emplace_back();
        item.object = &object;
        item.parentObject = parentObject;
        item.rect = RectOf(object);
        item.parent = around.parent;
        item.firstCopy = int(ui.copies.size());
        Mix(around.path, std::hash<std::string>()(object.name));
        item.path = around.path;
        if (item.rect) {
            ReadComponents(item, around);
            around.parent = index;
        }

        uint64_t children = 0;
        for (SceneObject* child : object.Children()) {
            if (!Shown(*child)) continue;
            Mix(children, child->Id());
            Read(*child, &object, around);
        }
        // Reading the children may have moved the list in memory, so `item` can't be used any more
        // and the entry is fetched by its index.
        ui.CheckChildren(ui.items[size_t(index)], children);
    }

private:
    struct Masks {
        bool rect = false;
        ShapeMask* shape = nullptr;
    };

    void ReadComponents(UiItem& item, Around& around) {
        Masks masks;
        // Comes first, because the lines below use the selectable, group, graphic and masks that
        // it collects.
        for (Component* component : item.object->Components()) ReadComponent(*component, item, around, masks);
        // Descendants belong to this control until one of them is selectable itself. The
        // subtraction gives the item's index, which works because nothing is added to the list
        // during this method.
        if (item.selectable) around.control = int(&item - ui.items.data());
        item.control = around.control;
        item.copies = int(ui.copies.size()) - item.firstCopy;
        item.arranged = item.parent >= 0 && ui.items[size_t(item.parent)].layout;
        // Once a group lets touches through, everything below it does too; a group further down
        // can't reverse that.
        item.touchable = around.touchable = around.touchable && !(item.group && !item.group->BlocksTouches());
        item.picture = around.picture;
        item.clip = around.clip;
        item.hidden = masks.shape && !masks.shape->showsShape;
        if (item.graphic && around.picture >= 0)
            ui.pictures[size_t(around.picture)]->items.push_back(int(&item - ui.items.data()));
        // Added after `item.clip` was set, so a mask clips what is below it but not its own
        // graphic. With both kinds on one object, the shape's clip lies inside the rectangle's. A
        // shape mask without an image adds no clip.
        if (masks.rect) AddClip(item, nullptr, around);
        if (auto* shape = masks.shape ? dynamic_cast<Image*>(item.graphic) : nullptr) AddClip(item, shape, around);
    }

    void ReadComponent(Component& component, UiItem& item, Around& around, Masks& masks) {
        const Role role = RoleOf(component);
        // Handled before the check for disabled components, since a disabled canvas also has an
        // effect: it takes the graphics below it out of the picture.
        if (role == Role::Canvas) return EnterCanvas(static_cast<Canvas&>(component), item, around);
        if (!component.Enabled()) return;
        switch (role) {
            case Role::Label: item.label = static_cast<Label*>(&component); [[fallthrough]];
            case Role::Graphic:
                // The first enabled graphic counts. For the other pointers, such as the group or
                // the layout, the last one wins.
                if (!item.graphic) item.graphic = static_cast<Graphic*>(&component);
                break;
            case Role::Field: item.isField = true; [[fallthrough]];
            case Role::Control: item.selectable = static_cast<Selectable*>(&component); break;
            case Role::Deliberate: item.deliberate = true; break;
            case Role::Group: item.group = static_cast<CanvasGroup*>(&component); break;
            case Role::RectMask: masks.rect = true; break;
            case Role::ShapeMask: masks.shape = static_cast<ShapeMask*>(&component); break;
            case Role::Shadow: AddCopy(static_cast<Shadow&>(component), false, around.picture); break;
            case Role::Outline: AddCopy(static_cast<Outline&>(component), true, around.picture); break;
            case Role::Layout: item.layout = static_cast<LinearGroup*>(&component); break;
            case Role::Aspect: item.aspect = static_cast<AspectFitter*>(&component); break;
            default: break;
        }
    }

    /// A canvas with its own order is drawn separately, and outer masks don't clip it.
    void EnterCanvas(Canvas& canvas, const UiItem& item, Around& around) {
        // A nested canvas without its own order matches neither case and goes on drawing into the
        // inherited picture.
        if (!canvas.Enabled()) {
            around.picture = -1;
        } else if ((canvas.ownOrder || !item.parentObject) && ui.AddPicture(canvas)) {
            around.picture = int(ui.pictures.size()) - 1;
            around.clip = -1;
        }
    }

    template <class T>
    void AddCopy(const T& effect, bool fourTimes, int picture) {
        // Keeps pointers to the live colour and offset along with their present values. UpdateCopy
        // compares the two, so a copy that was just read doesn't count as changed.
        ui.copies.push_back(
            {effect.Id(), &effect.color, &effect.offset, fourTimes, picture, effect.color, effect.offset});
    }
    void AddClip(const UiItem& item, Image* shape, Around& around) {
        // The outer clip is already in the list, so its index is lower. UpdateClip needs that
        // order.
        ui.clips.push_back({around.clip, around.picture, item.rect, shape, {}});
        around.clip = int(ui.clips.size()) - 1;
    }

    UiWorld::State& ui;
};

}  // namespace

/// False for a canvas of a scene that is still being built.
bool UiWorld::State::AddPicture(Canvas& canvas) {
    // The old item indices are dropped because the list they point into is rebuilt. The picture's
    // `contents` stays, as CheckContents compares it with the new hash.
    if (!canvas.picture) return false;
    canvas.picture->order = canvas.Order();
    canvas.picture->items.clear();
    pictures.push_back(canvas.picture.get());
    return true;
}

/// Marks a layout group for rebuild if its children were added, removed or reordered.
void UiWorld::State::CheckChildren(UiItem& item, uint64_t children) {
    // The hash is kept in the layout group and so outlives the item list. The rectangle can't be
    // null here: `layout` is only set for items that have one.
    if (!item.layout || item.layout->arrangedFor == children) return;
    item.layout->arrangedFor = children;
    Layout::MarkForRebuild(*item.rect);
}

// Compares objects and parents, not components. A component that was added, removed or switched is
// only noticed through `treeChanged`.
bool UiWorld::State::SameTree() const {
    size_t next = 0;
    for (const Canvas* canvas : canvases) {
        if (!Shown(canvas->Object()) || !canvas->IsRoot()) continue;
        if (next >= items.size() || items[next].object != &canvas->Object()) return false;
        ++next;
        if (!SameChildren(items, canvas->Object(), next)) return false;
    }
    // Finds objects missing at the end: with A, B, C in the list and C now hidden, the walk stops
    // at 2 of 3.
    return next == items.size();
}

void UiWorld::State::ReadTree() {
    treeChanged = false;
    // The lists refer to each other by index, so they are emptied and filled together.
    items.clear();
    copies.clear();
    clips.clear();
    pictures.clear();
    for (Canvas* canvas : canvases)
        if (Shown(canvas->Object()) && canvas->IsRoot()) TreeReader(*this).Read(canvas->Object(), nullptr, {});
    // Sorted as a copy, because items, clips and copies hold indices into `pictures`. Canvases
    // with equal order stay in tree order.
    drawingOrder = pictures;
    std::stable_sort(drawingOrder.begin(), drawingOrder.end(), [](auto* a, auto* b) { return a->order < b->order; });
    for (CanvasPicture* picture : pictures) CheckContents(*picture);
}

// Hashes which graphics are drawn, with which effects and inside which clips. Movement, fading and
// colours aren't part of it; the Update methods report those.
void UiWorld::State::CheckContents(CanvasPicture& picture) const {
    uint64_t contents = 0;
    for (int index : picture.items) {
        const UiItem& item = items[size_t(index)];
        Mix(contents, item.graphic->Id());
        Mix(contents, item.hidden);
        for (int i = 0; i < item.copies; ++i) Mix(contents, copies[size_t(item.firstCopy + i)].effect);
        // Tells the two kinds of mask on one rectangle apart: Id 7 gives 14 for a rectangular clip
        // and 15 for a shaped one.
        for (int clip = item.clip; clip >= 0; clip = clips[size_t(clip)].outer)
            Mix(contents, clips[size_t(clip)].rect->Id() * 2 + (clips[size_t(clip)].shape != nullptr));
    }
    if (contents != picture.contents) picture.changed = true;
    picture.contents = contents;
}

// --- positions and sizes ---

void UiWorld::State::Update() {
    // Remembered for UpdateItem, which then checks every rectangle's position again.
    treeWasRead = treeChanged || !SameTree();
    if (treeWasRead) ReadTree();
    for (UiItem& item : items)
        if (item.rect) UpdateItem(item);
    for (UiClip& clip : clips) UpdateClip(clip);
    for (GraphicCopy& copy : copies) UpdateCopy(copy);
}

void UiWorld::State::UpdateItem(UiItem& item) {
    const UiItem* parent = item.parent >= 0 ? &items[size_t(item.parent)] : nullptr;
    Rect& rect = *item.rect;
    Rect::Cached& cached = rect.cached;
    // The parent was updated earlier in this pass, so its size is current. This has to happen
    // before UpdatePosition works out the rectangle.
    if (parent && item.aspect) item.aspect->Fit(rect, parent->rect->cached.size);

    const Vec3 scale = item.object->LocalScale();
    const Quat turn = item.object->LocalRotation();
    // After the tree changed, a known rectangle may have another parent, or one that moved while it was switched off.
    const bool mayMove = treeWasRead || rect.moved || scale != cached.scale || turn != cached.turn;
    // The matrices are only computed if something could have moved. If the result equals the old
    // one, `moved` is false, and the children aren't recomputed on this item's account.
    item.moved = (mayMove || (parent ? parent->moved : RootMoved(item))) && UpdatePosition(item, parent);
    cached.scale = scale;
    cached.turn = turn;
    rect.moved = false;
    UpdateAlpha(item, parent);
}

/// False if nothing changed.
bool UiWorld::State::UpdatePosition(UiItem& item, const UiItem* parent) {
    const Rect& rect = *item.rect;
    Rect::Cached& cached = item.rect->cached;
    const Vec2 size = parent ? SizeIn(rect.place, parent->rect->cached.size) : rect.Size();
    const Mat4 toPixels = parent ? parent->rect->cached.toPixels *
                                       StepToParent(rect, parent->rect->cached.size, parent->rect->place.pivot)
                                 : rect.LocalToPixels();
    const bool resized = size != cached.size || rect.place.pivot != cached.pivot;
    if (!resized && toPixels == cached.toPixels) return false;
    // A changed pivot counts as a resize, even at the same size.
    if (resized) MarkResized(item);
    cached.toPixels = toPixels;
    cached.size = size;
    cached.pivot = rect.place.pivot;
    return true;
}

/// A root canvas changes with the screen's size and with its own reference size.
bool UiWorld::State::RootMoved(const UiItem& item) const {
    const Canvas* canvas = item.object->Get<Canvas>();
    return canvas &&
           (canvas->Scale() != item.rect->cached.toPixels[0].x || item.rect->Size() != item.rect->cached.size);
}

void UiWorld::State::MarkResized(UiItem& item) {
    item.rect->resized = anyResized = true;
    // Concerns both directions: an arranged item takes part in its parent's layout, and a layout
    // group has to arrange its own children anew.
    if (item.arranged || item.layout) Layout::MarkForRebuild(*item.rect);
}

// Alpha multiplies down the tree: a group at 0.5 inside another at 0.5 gives 0.25. Below a group
// that isn't interactable, nothing is.
void UiWorld::State::UpdateAlpha(UiItem& item, const UiItem* parent) {
    Rect::Cached& cached = item.rect->cached;
    float alpha = parent ? parent->rect->cached.alpha : 1;
    bool interactable = !parent || parent->rect->cached.interactable;
    if (item.group) {
        alpha *= item.group->Alpha();
        interactable = interactable && item.group->Interactable();
    }
    cached.interactable = interactable;
    const bool faded = alpha != cached.alpha;
    cached.alpha = alpha;

    Graphic* graphic = item.graphic;
    if (!graphic) return;
    if (graphic->remeasure && item.arranged) Layout::MarkForRebuild(*item.rect);
    graphic->remeasure = false;
    const bool shown = alpha > 0 && item.picture >= 0;
    // Fading counts even if the graphic is now invisible, or it would remain in the picture. When
    // alpha drops from 0.4 to 0, the picture is redrawn once; after that, movement at alpha 0
    // causes no redraw.
    if (item.picture >= 0 && (faded || (shown && (item.moved || graphic->stale || graphic->tinted))))
        pictures[size_t(item.picture)]->changed = true;
}

void UiWorld::State::UpdateCopy(GraphicCopy& copy) {
    if (copy.lastColor == *copy.color && copy.lastOffset == *copy.offset) return;
    copy.lastColor = *copy.color;
    copy.lastOffset = *copy.offset;
    if (copy.picture >= 0) pictures[size_t(copy.picture)]->changed = true;
}

void UiWorld::State::UpdateClip(UiClip& clip) {
    const Area area = BoxOf(*clip.rect);
    const Area bounds = clip.outer >= 0 ? Overlap(area, clips[size_t(clip.outer)].bounds) : area;
    clip.bounds = bounds;
    // Stores the new bounds and compares them with the previous ones. These are kept in the
    // rectangle, since the clip itself starts empty after each reading of the tree.
    if (std::exchange(clip.rect->cached.clip, bounds) == bounds) return;
    if (clip.picture >= 0) pictures[size_t(clip.picture)]->changed = true;
}

}  // namespace Vorlane
