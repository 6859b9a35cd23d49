#pragma once
#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane {

class Sparks;

/// The light behind something valuable: a soft disc, rays, and sparks in front of whatever is added to Middle().
class TreasureLight : public Component {
public:
    /// `size` is the diameter; `position` is relative to the centre of the parent.
    static TreasureLight& Add(Component& parent, float size, Vec2 position = {0, 0});

    /// The dark teal background of all reward windows, drawn beyond the safe area too. Its rays are teal, as gold would
    /// look muddy on it. Returns the rays, or `page` without any.
    static Rect& AddDarkBackground(Component& page, float rays = 0.3f);

    void Shine(Color tone, float glow, float rays);
    void Swell(float scale);
    /// Parent for whatever stands in front of the light and behind the sparks.
    Rect& Middle() const { return *middle; }
    Sparks& Specks() const { return *specks; }

private:
    Ref<Image> disc;
    Ref<Rays> fan;
    Ref<Rect> middle;
    Ref<Sparks> specks;
};

}  // namespace Vorlane
