/*
 * Arranges rows and columns of rectangles, and fits rectangles to an aspect ratio.
 * MarkForRebuild() queues the outermost group that a change can affect; State::Arrange() takes the
 * queue, rebuilds each tree and then tells the components of resized objects, which may queue
 * more. RebuildNow() does one tree at once.
 */
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

std::vector<Rect*> ChildrenOf(const LinearGroup& group) {
    std::vector<Rect*> children;
    for (SceneObject* child : group.Object().Children()) {
        Rect* rect = child->ActiveSelf() && !child->Destroyed() ? RectOf(*child) : nullptr;
        if (rect && !child->Get<IgnoredByLayout>()) children.push_back(rect);
    }
    return children;
}

// The width is settled first, because the height of a wrapping label depends on it. Children
// without a label keep their height.
Vec2 ChildSize(const LinearGroup& group, float groupWidth, const Rect& child) {
    Vec2 size = child.Size();
    if (group.controlWidth) size.x = groupWidth;
    const Label* label = group.controlHeight ? child.Get<Label>() : nullptr;
    if (label) size.y = label->PreferredSize(label->Style().wrap ? size.x : 0).y;
    return size;
}

void Arrange(const LinearGroup& group, Rect& rect) {
    const std::vector<Rect*> children = ChildrenOf(group);
    const int along = group.vertical ? 1 : 0;
    const float width = rect.Size().x;
    // Starts one spacing short, since each child adds one: three children of 100 with spacing 10
    // give -10 + 330 = 320.
    float length = -group.spacing;
    for (const Rect* child : children) length += ChildSize(group, width, *child)[along] + group.spacing;
    // Must come before `room` is read, which uses the new height.
    if (group.fitHeight) rect.SetHeight(std::max(length, 0.0f));

    const Vec2 room = rect.Size(), share{Fraction(group.align).x, 1 - Fraction(group.align).y};
    float next = std::max(room[along] - length, 0.0f) * share[along];
    for (Rect* child : children) {
        const Vec2 size = ChildSize(group, width, *child), pivot = child->Where().pivot;
        Vec2 corner = (room - size) * share;  // the child's upper left from the group's, downwards
        corner[along] = next;
        // The position is that of the pivot, from the group's upper left corner with y upwards: a
        // 100 x 40 child with its pivot in the middle and its corner at (0, 50) gets (50, -70).
        child->Set({{0, 1}, {0, 1}, pivot, {corner.x + size.x * pivot.x, -corner.y - size.y * (1 - pivot.y)}, size});
        next += size[along] + group.spacing;
    }
}

/// Children first, because their sizes determine those of their parents.
void ArrangeTree(Rect& rect) {
    for (SceneObject* child : rect.Object().Children())
        if (Rect* below = child->Active() && !child->Destroyed() ? RectOf(*child) : nullptr) ArrangeTree(*below);
    if (const auto* group = rect.Get<LinearGroup>(); group && group->Enabled()) Arrange(*group, rect);
}

}  // namespace

void Layout::MarkForRebuild(Rect& rect) {
    UiWorld::State* ui = CurrentUi();
    if (!ui) return;
    Rect* top = &rect;
    // Climbs as long as each parent is an enabled group, because a child's size can change the
    // layout of all of them.
    for (Rect* parent = top->ParentRect(); parent; parent = parent->ParentRect()) {
        const auto* group = parent->Get<LinearGroup>();
        if (!group || !group->Enabled()) break;
        top = parent;
    }
    if (std::find(ui->pendingLayouts.begin(), ui->pendingLayouts.end(), top) == ui->pendingLayouts.end())
        ui->pendingLayouts.push_back(top);
}

void Layout::RebuildNow(Rect& rect) {
    // Widths first settle from the outside in, then texts wrap in them, then heights settle from the inside out.
    for (int pass = 0; pass < 3; ++pass) {
        const uint64_t before = PlacesWritten();
        ArrangeTree(rect);
        if (PlacesWritten() == before) return;
    }
}

void Layout::UpdateAll() {
    if (UiWorld::State* ui = CurrentUi()) ui->Arrange();
}

void UiWorld::State::Arrange() {
    constexpr int most = 12;  // OnRectChanged listeners could trigger each other for ever
    Update();
    for (int pass = 0; pass < most && (anyResized || !pendingLayouts.empty()); ++pass) {
        // Taking the list out first lets a rebuild queue more for the next pass without changing
        // the list walked here.
        for (const Ref<Rect>& rect : std::exchange(pendingLayouts, {}))
            if (rect && rect->Object().Active()) Layout::RebuildNow(*rect);
        NotifyResized();
        Update();
    }
}

void UiWorld::State::NotifyResized() {
    // Cleared before the listeners run, so that a resize by one of them counts for the next pass.
    if (!std::exchange(anyResized, false)) return;
    std::vector<Ref<SceneObject>> resized;
    for (UiItem& item : items)
        if (item.rect && std::exchange(item.rect->resized, false)) resized.emplace_back(item.object);
    // Listeners may destroy objects or change their components, so both are checked again at each
    // step.
    for (const Ref<SceneObject>& object : resized)
        for (size_t i = 0; object && i < object->Components().size(); ++i)
            if (Component* component = object->Components()[i]; component->running) component->OnRectChanged();
}

// --- the components ---

void LinearGroup::OnEnabled() {
    UiComponent::OnEnabled();
    arrangedFor = 0;
}

void AspectFitter::OnEnabled() {
    UiComponent::OnEnabled();
    Rect* rect = RectOf(Object());
    if (const Rect* parent = rect ? rect->ParentRect() : nullptr) Fit(*rect, parent->Size());
}

void AspectFitter::Fit(Rect& rect, Vec2 parentSize) const {
    if (!(ratio > 0)) return;
    // In a parent of 400 x 300 with ratio 1, 300 < 400, so FitInParent goes by height and gives
    // 300 x 300, while EnvelopParent goes by width and gives 400 x 400.
    const bool byHeight = (parentSize.y * ratio < parentSize.x) == (mode == FitInParent);
    const Vec2 size = byHeight ? Vec2(parentSize.y * ratio, parentSize.y) : Vec2(parentSize.x, parentSize.x / ratio);
    // The anchors span the parent, so the size is given as a difference: 300 - 400 = -100 for the
    // width.
    rect.Set({{0, 0}, {1, 1}, rect.Where().pivot, {0, 0}, size - parentSize});
}

}  // namespace Vorlane
