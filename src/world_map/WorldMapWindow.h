#pragma once
#include <vector>

#include "ui/Window.h"
#include "world_map/WorldMap.h"

namespace Vorlane {

class AventureWorldView;
class Plate;

/// "world_map": a map to drag and zoom, with buttons for the continents and kingdoms to tap. `Subject` may name the
/// kingdom to begin with.
class WorldMapWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    bool Back() override;
    void OnFrame() override { RebuildOnResize(); }

    void AddWorld(Rect& page);
    Routine FadeInIslands();
    void AddMarker(const WorldMap::Region& region);
    void AddTitle(Rect& page);
    void AddNavigation(Rect& page);
    void AddZoom(Rect& page);

    void ShowContinent(WorldMap::Continent to);
    void Select(const WorldMap::Region& region);
    void Deselect();
    void HandleDrag();  // the player drags the map: deselects the kingdom but keeps the view
    void ShowSelection();

    struct Marker {
        const WorldMap::Region* region;
        Ref<Plate> plate;
        Ref<Label> name;
    };
    struct NavigationButton {
        WorldMap::Continent continent;
        Ref<Plate> plate;
        Ref<Label> name;
    };
    std::vector<Marker> markers;
    std::vector<NavigationButton> navigationButtons;
    Ref<AventureWorldView> view;
    Ref<Rect> ring, panel, zoom, title, markerLayer;
    WorldMap::Continent continent = WorldMap::Whole;
    const WorldMap::Region* selected = nullptr;
    bool opened = false;
};

}  // namespace Vorlane
