#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/ui/PreferredSizes.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

Vec2 ContentSize(const Rect& rect) {
    const SceneObject& object = rect.Object();
    if (const auto* group = object.Get<LayoutGroup>(); group && group->Enabled()) return group->Preferred();
    if (const auto* label = object.Get<Label>(); label && label->Enabled()) {
        const Vec2 natural = label->PreferredSize();
        return {natural.x, label->Style().wrap ? label->PreferredSize(rect.Size().x).y : natural.y};
    }
    const auto* image = object.Get<Image>();
    if (!image || !image->Enabled() || !image->GetSprite()) return Vec2(0);
    const Sprite& sprite = *image->GetSprite();
    const Vec2 pixels = image->Mode() == ImageMode::Sliced
                            ? Vec2(sprite.border.x + sprite.border.z, sprite.border.y + sprite.border.w)
                            : sprite.Size();
    return pixels * (100 / sprite.pixelsPerUnit);
}

void Fit(Rect& rect) {
    const auto* fitter = rect.Get<ContentFitter>();
    if (!fitter || !fitter->Enabled()) return;
    if (fitter->width) rect.SetWidth(PreferredSizesOf(rect).preferred.x);
    if (fitter->height) rect.SetHeight(PreferredSizesOf(rect).preferred.y);  // the new width may wrap texts differently
}

/// Children first, because their sizes determine those of their parents.
void ArrangeTree(Rect& rect) {
    for (SceneObject* child : rect.Object().Children())
        if (Rect* below = child->Active() && !child->Destroyed() ? RectOf(*child) : nullptr) ArrangeTree(*below);
    Fit(rect);
    if (auto* group = rect.Get<LayoutGroup>(); group && group->Enabled()) group->Arrange();
}

}  // namespace

PreferredSizes PreferredSizesOf(const Rect& rect) {
    PreferredSizes sizes{Vec2(0), Vec2(0), Vec2(0)};
    const auto* element = rect.Get<LayoutElement>();
    if (element && !element->Enabled()) element = nullptr;
    if (!element || element->preferred.x < 0 || element->preferred.y < 0) sizes.preferred = ContentSize(rect);
    if (element)
        for (int axis : {0, 1}) {
            if (element->minimum[axis] >= 0) sizes.minimum[axis] = element->minimum[axis];
            if (element->preferred[axis] >= 0) sizes.preferred[axis] = element->preferred[axis];
            if (element->flexible[axis] >= 0) sizes.flexible[axis] = element->flexible[axis];
        }
    sizes.preferred = glm::max(sizes.preferred, sizes.minimum);
    return sizes;
}

void Layout::MarkForRebuild(Rect& rect) {
    UiWorld::State* ui = CurrentUi();
    if (!ui) return;
    Rect* top = &rect;
    for (Rect* parent = top->ParentRect(); parent; parent = parent->ParentRect()) {
        const auto* group = parent->Get<LayoutGroup>();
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
        for (const Ref<Rect>& rect : std::exchange(pendingLayouts, {}))
            if (rect && rect->Object().Active()) Layout::RebuildNow(*rect);
        NotifyResized();
        Update();
    }
}

void UiWorld::State::NotifyResized() {
    if (!std::exchange(anyResized, false)) return;
    std::vector<Ref<SceneObject>> resized;
    for (UiItem& item : items)
        if (item.rect && std::exchange(item.rect->resized, false)) resized.emplace_back(item.object);
    for (const Ref<SceneObject>& object : resized)
        for (size_t i = 0; object && i < object->Components().size(); ++i)
            if (Component* component = object->Components()[i]; component->running) component->OnRectChanged();
}

// --- the components ---

static void MarkForRebuild(const Component& component) {
    if (Rect* rect = RectOf(component.Object())) Layout::MarkForRebuild(*rect);
}

void LayoutGroup::OnEnabled() {
    arrangedFor = 0;
    UiTreeChanged();
    MarkForRebuild(*this);
}
void LayoutGroup::OnDisabled() {
    UiTreeChanged();
}

void LayoutElement::OnEnabled() {
    MarkForRebuild(*this);
}
void LayoutElement::OnDisabled() {
    MarkForRebuild(*this);
}

void ContentFitter::OnEnabled() {
    UiTreeChanged();
    MarkForRebuild(*this);
}
void ContentFitter::OnDisabled() {
    UiTreeChanged();
}

void AspectFitter::OnEnabled() {
    UiTreeChanged();
    Rect* rect = RectOf(Object());
    if (const Rect* parent = rect ? rect->ParentRect() : nullptr) Fit(*rect, parent->Size());
}
void AspectFitter::OnDisabled() {
    UiTreeChanged();
}

void AspectFitter::Fit(Rect& rect, Vec2 parentSize) const {
    if (!(ratio > 0)) return;
    const bool byHeight = (parentSize.y * ratio < parentSize.x) == (mode == FitInParent);
    const Vec2 size = byHeight ? Vec2(parentSize.y * ratio, parentSize.y) : Vec2(parentSize.x, parentSize.x / ratio);
    rect.Set({{0, 0}, {1, 1}, rect.Where().pivot, {0, 0}, size - parentSize});
}

}  // namespace Vorlane
