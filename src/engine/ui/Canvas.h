#pragma once
#include <memory>

#include "engine/ui/Rect.h"

namespace Vorlane {

struct CanvasPicture;

/// A layer of interface. A root canvas covers the screen; a canvas below another one lies in its rectangle and, with
/// `ownOrder`, is sorted on its own. A canvas where nothing changed is not rebuilt.
class Canvas : public Component {
public:
    Canvas() = default;
    explicit Canvas(int order, Vec2 reference = {1920, 1080}) : reference(reference), order(order) {}

    Vec2 reference{1920, 1080};  // this many units always fit into the safe area
    bool ownOrder = true;
    bool receivesTouches = true;

    int Order() const { return order; }
    void SetOrder(int o);
    bool IsRoot() const;
    Canvas& Root();
    float Scale() const;                       // pixels per unit
    int Rebuilds() const { return rebuilds; }  // since the start, for tests and benchmarks

private:
    friend class UiWorld;
    void OnEnabled() override;
    void OnDisabled() override;
    int order = 0, rebuilds = 0;
    std::shared_ptr<CanvasPicture> picture;  // kept while it is shown
};

/// Fades or disables everything below it. The alphas of nested groups multiply.
class CanvasGroup : public UiComponent {
public:
    float Alpha() const { return alpha; }
    void SetAlpha(float a);
    bool Interactable() const { return interactable; }  // false greys its buttons
    void SetInteractable(bool on);
    bool BlocksTouches() const { return blocksTouches; }  // false lets touches through to what lies behind
    void SetBlocksTouches(bool on);

private:
    float alpha = 1;
    bool interactable = true, blocksTouches = true;
};

}  // namespace Vorlane
