#pragma once
// Components that place or size rectangles. They run once before drawing, and only where something changed.

#include "engine/ui/Rect.h"

namespace Vorlane {

/// Places its children one after the other, in a column or a row.
class LinearGroup : public UiComponent {
public:
    explicit LinearGroup(bool vertical = true) : vertical(vertical) {}
    bool vertical;
    float spacing = 0;
    Anchor align = Anchor::TopLeft;
    bool controlWidth = false;   // gives each child the group's width
    bool controlHeight = false;  // gives each label the height of its text
    bool fitHeight = false;      // of a column: makes it as high as its children

private:
    friend class UiWorld;
    void OnEnabled() override;
    uint64_t arrangedFor = 0;  // hash of the children when it was last arranged
};

/// Add it to a child that a LinearGroup must not move.
class IgnoredByLayout : public Component {};

class AspectFitter : public UiComponent {
public:
    enum Mode { FitInParent, EnvelopParent };
    explicit AspectFitter(float ratio = 1, Mode mode = FitInParent) : ratio(ratio), mode(mode) {}
    float ratio;  // width / height
    Mode mode;

private:
    friend class UiWorld;
    void OnEnabled() override;
    void Fit(Rect& rect, Vec2 parentSize) const;
};

class Layout {
public:
    static void MarkForRebuild(Rect& rect);  // before the next frame
    static void RebuildNow(Rect& rect);
    static void UpdateAll();  // everything pending, now
};

}  // namespace Vorlane
