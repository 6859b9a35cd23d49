#pragma once
// Anchored rectangles. An interface object's place comes from its Rect alone; local scale and rotation come from its
// SceneObject. Sizes are computed when asked for, so what was just built can be measured at once.

#include <array>
#include <optional>

#include "engine/Component.h"

namespace Vorlane {

enum class Anchor { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight };
Vec2 Fraction(Anchor anchor);  // TopRight is (1, 1)

/// Where a rectangle lies in its parent. Start from one of the functions below.
struct Place {
    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};  // shares of the parent, y upwards; may lie outside 0..1
    Vec2 pivot{0.5f, 0.5f};
    Vec2 position{0, 0};  // of the pivot, from the anchors
    Vec2 size{100, 100};  // added to the distance between the anchors

    Place WithPivot(Vec2 p) const { return {anchorMin, anchorMax, p, position, size}; }
    bool operator==(const Place&) const = default;
};

/// Fixed size, attached to a corner, a side or the middle of the parent. The pivot lies there too.
Place At(Anchor anchor, Vec2 size, Vec2 position = {0, 0});
/// Fixed size around a point given as shares of the parent; the pivot stays in the middle.
Place Around(Vec2 share, Vec2 size, Vec2 position = {0, 0});
/// The whole parent, less an inset on every side.
Place Fill(float inset = 0);
Place Fill(float left, float bottom, float right, float top);
/// A strip across the parent, `away` from its upper or lower edge, less an inset on both sides.
Place FromTop(float away, float high, float inset = 0);
Place FromBottom(float away, float high, float inset = 0);
/// From (x0, y0) to (x1, y1), as shares of the parent.
Place Share(float x0, float y0, float x1, float y1);

/// What both cover; without width or height where they don't meet.
Area Overlap(Area a, Area b);

/// Adding, removing, enabling or disabling one of these makes the interface read its tree of objects again.
class UiComponent : public Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

class Rect : public UiComponent {
public:
    explicit Rect(const Place& place = {}) : place(place) {}

    const Place& Where() const { return place; }
    void Set(const Place& place);
    void SetAnchors(Vec2 min, Vec2 max);  // keeps `position` and `size`, so the rectangle moves
    void SetPivot(Vec2 pivot);
    void SetPosition(Vec2 position);
    void SetSize(Vec2 size);  // Place::size
    /// The real width or height, whatever the anchors.
    void SetWidth(float width);
    void SetHeight(float height);
    Vec2 OffsetMin() const;  // lower left corner from its anchor
    Vec2 OffsetMax() const;  // upper right corner from its anchor: insets are negative
    void SetOffsets(Vec2 min, Vec2 max);

    Rect* ParentRect() const;
    Area Local() const;  // around the pivot
    Vec2 Size() const { return Local().Size(); }
    Mat4 LocalToPixels() const;           // from Local() to screen pixels
    std::array<Vec2, 4> Corners() const;  // pixels: lower left, upper left, upper right, lower right
    std::optional<Vec2> ToLocal(Vec2 pixel) const;
    bool Contains(Vec2 pixel) const;

private:
    friend class UiWorld;
    friend class CanvasBuilder;
    Place place;

    /// As of the last UiWorld::State::Update(): for touches and drawing, and to detect changes.
    struct Cached {
        Mat4 toPixels{1};
        Vec2 size{-1, -1}, pivot{-1, -1};
        Area clip;  // pixels, when it masks
        Vec3 scale{1};
        Quat turn = NoTurn;
        float alpha = 1;
        bool interactable = true;
    } cached;
    bool moved = true;     // `place` was written
    bool resized = false;  // OnRectChanged is yet to be called
};

}  // namespace Vorlane
