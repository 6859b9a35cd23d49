/*
 * Enabled canvases enter the current interface's list and leave it when disabled; these and other
 * structural changes are announced through UiTreeChanged.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>

#include "engine/ui/UiState.h"

namespace Vorlane {

void Canvas::OnEnabled() {
    if (UiWorld::State* ui = CurrentUi()) ui->canvases.push_back(this);
    if (!picture) picture = std::make_shared<CanvasPicture>();
    picture->canvas = this;
    UiTreeChanged();
}

void Canvas::OnDisabled() {
    if (UiWorld::State* ui = CurrentUi()) std::erase(ui->canvases, this);
    // Drops this canvas's share of the picture; OnEnabled then makes a new one.
    picture = nullptr;
    UiTreeChanged();
}

void Canvas::SetOrder(int o) {
    if (order == o) return;
    order = o;
    UiTreeChanged();
}

bool Canvas::IsRoot() const {
    const SceneObject* parent = Object().Parent();
    return !parent || !parent->GetInParents<Canvas>();
}

// Climbs from canvas to enclosing canvas, starting each search at the parent so that it can't find
// itself again.
Canvas& Canvas::Root() {
    Canvas* root = this;
    while (const SceneObject* parent = root->Object().Parent()) {
        Canvas* outer = parent->GetInParents<Canvas>();
        if (!outer) break;
        root = outer;
    }
    return *root;
}

// Nested canvases use the root's reference, not their own. The smaller ratio wins: 2400x1080
// pixels for 1920x1080 units gives min(1.25, 1) = 1.
float Canvas::Scale() const {
    const Canvas& root = const_cast<Canvas*>(this)->Root();
    const Vec2 ratio = Screen::SafeArea().Size() / glm::max(root.reference, Vec2(1));
    const float scale = std::min(ratio.x, ratio.y);
    return scale > 0 ? scale : 1;  // no screen yet
}

void CanvasGroup::SetAlpha(float a) {
    alpha = Clamp01(a);
}
void CanvasGroup::SetInteractable(bool on) {
    interactable = on;
}
void CanvasGroup::SetBlocksTouches(bool on) {
    if (blocksTouches == on) return;
    blocksTouches = on;
    UiTreeChanged();
}

}  // namespace Vorlane
