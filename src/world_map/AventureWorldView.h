#pragma once
#include <vector>

#include "engine/ui/Ui.h"
#include "world_map/WorldMap.h"

namespace Vorlane {

/// The map's camera: shows the whole world, a continent or a kingdom, and can be dragged and zoomed. Children of
/// `Ground` scale and move with the map; markers only move.
class AventureWorldView : public Component {
public:
    void Build();
    Rect& Ground() const { return *ground; }

    /// Keeps `rect` over a landmark and the label below it, as their touch area. `place` is the landmark's foot. The
    /// landmark's height is in pixels of the picture, the label's in canvas units.
    void AttachMarker(Rect& rect, Vec2 place, float landmarkHeight, float labelHeight);

    void ShowContinent(WorldMap::Continent continent);
    /// Null returns to the overview. `covered` is the width that a panel hides at the right, in canvas units.
    void Focus(const WorldMap::Region* region, float covered = 0);
    bool IsOverview() const { return !region; }
    /// Keeps the current view as the starting point for dragging and zooming.
    void KeepView();

    void Pan(Vec2 pixels);
    void Zoom(float factor);  // above 1 zooms out
    void ResetView() { pan = {0, 0}, zoom = 1; }
    /// 0 when zoomed in, 1 when the whole world is visible.
    float ZoomedOut() const;

private:
    void OnLateFrame() override;
    void OnEnabled() override { viewSet = false; }
    float Shape() const;
    WorldMap::View Overview() const { return WorldMap::ContinentView(continent, Shape()); }
    WorldMap::View Target() const;
    float UnitsPerPixel() const;  // canvas units per pixel of the picture
    void Apply();

    struct Marker {
        Ref<Rect> rect;
        Vec2 place;
        float landmarkHeight, labelHeight;
    };
    Ref<Rect> ground;
    std::vector<Marker> markers;
    WorldMap::Continent continent = WorldMap::Whole;
    const WorldMap::Region* region = nullptr;
    Vec2 pan{0};
    float zoom = 1;
    float targetCovered = 0;  // width hidden by a panel at the right, in canvas units

    WorldMap::View view;  // the current view, which moves towards `Target()`
    float covered = 0;
    Vec2 builtFor{0};
    bool viewSet = false;
};

}  // namespace Vorlane
