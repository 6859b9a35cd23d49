#pragma once
#include <vector>

#include "ui/Window.h"
#include "world_map/Atlas.h"

namespace Vorlane {

class AventureWorldView;
class Plate;

/// "world_map": a map to drag and zoom, with continents on the left and kingdoms to tap. `About` may name the kingdom
/// to begin with.
class WorldMapWindow : public Window {
private:
    Frame Framed() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    bool Back() override;
    void OnFrame() override { FollowRoom(); }

    void AddWorld(Rect& page);
    void AddMarkers(Rect& page);
    Routine RaiseIslands();
    void AddMarker(Rect& layer, const Atlas::Region& region);
    void AddTitle(Rect& page);
    void AddNavigation(Rect& page);
    void AddZoom(Rect& page);

    void ShowContinent(Atlas::Continent to);
    void Select(const Atlas::Region& region);
    void Dismiss();
    void TakeOver();  // the player drags the map: deselects the kingdom but keeps the view
    void Show();

    struct Marker {
        const Atlas::Region* region;
        Ref<Plate> plate;
        Ref<Label> name;
    };
    struct Way {
        Atlas::Continent continent;
        Ref<Plate> plate;
        Ref<Label> name;
    };
    std::vector<Marker> markers;
    std::vector<Way> ways;
    Ref<AventureWorldView> view;
    Ref<Rect> ring, panel, zoom, title, names;
    Atlas::Continent continent = Atlas::Whole;
    const Atlas::Region* chosen = nullptr;
    bool opened = false;
};

}  // namespace Vorlane
