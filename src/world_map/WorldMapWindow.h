#pragma once
#include <vector>

#include "ui/Window.h"
#include "world_map/Atlas.h"

namespace Vorlane {

class AventureWorldView;
class Plate;

/// The world of Zezadod, to be walked over freely: continents on the left, kingdoms to be touched. `About` may name a
/// kingdom to begin with.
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
    void TakeOver();  // a finger moves the map: what is chosen goes, the view stays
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
