#pragma once
// Components that place or size rectangles. They run once before drawing, and only where something changed.

#include "engine/ui/Rect.h"

namespace Vorlane {

/// Sizes that a rectangle wants from its layout group; −1: taken from its content.
class LayoutElement : public Component {
public:
    Vec2 minimum{-1, -1}, preferred{-1, -1}, flexible{-1, -1};
    bool ignored = false;

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

struct Padding { float left = 0, right = 0, top = 0, bottom = 0; };

class LayoutGroup : public Component {
public:
    Padding padding;
    Anchor align = Anchor::TopLeft;
    virtual Vec2 Preferred() const = 0;
    virtual void Arrange() = 0;

private:
    friend class UiWorld;
    void OnEnabled() override;
    void OnDisabled() override;
    uint64_t arrangedFor = 0;                                  // hash of the children when it was last arranged
};

class LinearGroup : public LayoutGroup {
public:
    explicit LinearGroup(bool vertical = true) : vertical(vertical) {}
    bool vertical;
    float spacing = 0;
    bool controlWidth = false, controlHeight = false;          // whether to size the children, or only place them
    bool expandWidth = false, expandHeight = false;            // whether children share the remaining space
    bool useChildScale = false;
    Vec2 Preferred() const override;
    void Arrange() override;
};

class GridGroup : public LayoutGroup {
public:
    Vec2 cell{100, 100}, spacing{0, 0};
    int columns = 0;                                           // 0: as many as fit
    Vec2 Preferred() const override;
    void Arrange() override;
};

/// Makes its rectangle as large as its content prefers.
class ContentFitter : public Component {
public:
    bool width = false, height = true;

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

class AspectFitter : public Component {
public:
    enum Mode { FitInParent, EnvelopParent };
    explicit AspectFitter(float ratio = 1, Mode mode = FitInParent) : ratio(ratio), mode(mode) {}
    float ratio;                                               // width / height
    Mode mode;

private:
    friend class UiWorld;
    void OnEnabled() override;
    void OnDisabled() override;
    void Fit(Rect& rect, Vec2 parentSize) const;
};

class Layout {
public:
    static void MarkForRebuild(Rect& rect);                    // before the next frame
    static void RebuildNow(Rect& rect);
    static void UpdateAll();                                   // everything pending, now
};

}  // namespace Vorlane
