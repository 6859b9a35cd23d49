#pragma once
#include <vector>

#include "engine/ui/Ui.h"
#include "world_map/Atlas.h"

namespace Vorlane {

/// Looks down on the world: at all of it, a continent or a kingdom, and wherever fingers push it. What is drawn below
/// `Ground` grows and moves with it; what is pinned to a place keeps its size.
class AventureWorldView : public Component {
public:
    void Build();
    Rect& Ground() const { return *ground; }

    /// Keeps to a place on the ground. `reach` is how far it extends above that place, on the drawing.
    void Pin(Rect& rect, Vec2 place, float reach, float below);

    void ShowContinent(Atlas::Continent continent);
    /// Null: back to where the continents are seen.
    void Focus(const Atlas::Region* region, float covered = 0);
    bool IsOverview() const { return !region; }
    /// From here on the view stays where it is: fingers take over.
    void Hold();

    void Pan(Vec2 pixels);
    void Zoom(float factor);  // above 1 shows more
    void ResetView() { pan = {0, 0}, zoom = 1; }
    /// 0 close to the ground, 1 with the whole world in sight.
    float Height() const;

private:
    void OnLateFrame() override;
    void OnEnabled() override { placed = false; }
    float Shape() const;
    Atlas::View Overview() const { return Atlas::ContinentView(continent, Shape()); }
    Atlas::View Target() const;
    float UnitsPerPixel() const;  // of the canvas, for one of the drawing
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
    float wantedCovered = 0;  // by a panel on the right, in units of the canvas

    Atlas::View view;  // as it is shown
    float covered = 0;
    Vec2 builtFor{0};
    bool placed = false;
};

}  // namespace Vorlane
