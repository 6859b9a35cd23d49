#pragma once
#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane {

class Sparks;

/// The light behind something precious: a soft disc, a fan of rays, and sparks in front of whatever is added to it.
class TreasureLight : public Component {
public:
    /// `size` across, with its middle at `position` from the middle of the parent.
    static TreasureLight& Add(Component& parent, float size, Vec2 position = {0, 0});

    /// The deep teal night that all treasures are opened in, beyond the safe area too. Its rays are of its own colour:
    /// gold alone would turn to mud on it. Returns where they come from, or the page without any.
    static Rect& AddNight(Component& page, float rays = 0.3f);

    void Shine(Color tone, float glow, float rays);
    void Swell(float scale);
    /// What lies before the light and behind the sparks.
    Rect& Middle() const { return *middle; }
    Sparks& Specks() const { return *specks; }

private:
    Ref<Image> disc;
    Ref<Rays> fan;
    Ref<Rect> middle;
    Ref<Sparks> specks;
};

}  // namespace Vorlane
