#pragma once
#include <vector>

#include "engine/ui/Ui.h"
#include "world_map/Atlas.h"

namespace Vorlane {

/// The map's camera: shows the whole world, a continent or a kingdom, and can be dragged and zoomed. Children of
/// `Ground` scale and move with the map; pinned objects only move.
class AventureWorldView : public Component {
public:
    void Build();
    Rect& Ground() const { return *ground; }

    /// Keeps `rect` at a place on the map, as a touch area. `reach` is its height above that place in pixels of the
    /// picture, `below` its height under it in canvas units.
    void Pin(Rect& rect, Vec2 place, float reach, float below);

    void ShowContinent(Atlas::Continent continent);
    /// Null returns to the overview. `covered` is the width that a panel hides at the right, in canvas units.
    void Focus(const Atlas::Region* region, float covered = 0);
    bool IsOverview() const { return !region; }
    /// Keeps the current view as the starting point for dragging and zooming.
    void Hold();

    void Pan(Vec2 pixels);
    void Zoom(float factor);  // above 1 zooms out
    void ResetView() { pan = {0, 0}, zoom = 1; }
    /// 0 when zoomed in, 1 when the whole world is visible.
    float Height() const;

private:
    void OnLateFrame() override;
    void OnEnabled() override { placed = false; }
    float Shape() const;
    Atlas::View Overview() const { return Atlas::ContinentView(continent, Shape()); }
    Atlas::View Target() const;
    float UnitsPerPixel() const;  // canvas units per pixel of the picture
    void Apply();

    struct Pinned {
        Ref<Rect> rect;
        Vec2 place;
        float reach, below;
    };
    Ref<Rect> ground;
    std::vector<Pinned> pinned;
    Atlas::Continent continent = Atlas::Whole;
    const Atlas::Region* region = nullptr;
    Vec2 pan{0};
    float zoom = 1;
    float wantedCovered = 0;  // width hidden by a panel at the right, in canvas units

    Atlas::View view;  // the current view, which moves towards `Target()`
    float covered = 0;
    Vec2 builtFor{0};
    bool placed = false;
};

}  // namespace Vorlane
