#pragma once
#include "engine/ui/Label.h"
#include "ui/TreasureShow.h"

namespace Vorlane {

/// Something that moves from what was before the match to what is after it. Any share may be asked for at any time.
class Progressing : public Component {
public:
    float delay = 0, duration = 1;  // seconds after the window

    virtual void Show(float share) = 0;

protected:
    /// What has just been reached swells, and settles frame by frame.
    void Punch(Label& text) {
        Effect("coin");
        punched = text, swell = Still() ? 1 : 1.25f;
    }

private:
    void OnFrame() override {
        if (!punched || swell == 1) return;
        swell = swell < 1.005f ? 1 : swell + 0.15f * (1 - swell);
        punched->Object().SetLocalScale({swell, swell, 1});
    }
    Ref<Label> punched;
    float swell = 1;
};

}  // namespace Vorlane
