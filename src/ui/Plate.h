#pragma once
#include <optional>

#include "engine/ui/Graphic.h"

namespace Vorlane {

/// How a raised thing looks: window, card, button. Lengths in units of a 1920 × 1080 canvas.
struct PlateLook {
    Color top = Color::Hex(0x226470), bottom = Color::Hex(0x123F4A);  // the face, light to dark
    Color edge = Color::Hex(0x0A2630);                                // what shows of its side below
    float radius = 30;
    float line = 6;  // the dark outline
    float depth = 12;
    float gloss = 0.3f;
    float shadow = 0.45f;
    bool golden = false;  // a rim that says "this one"
};

/// A raised, rounded plate with a dark outline, a shadow and a little light on its upper edge. It needs no texture, so
/// all plates of a screen are drawn at once, sharp at any size.
class Plate : public Graphic {
public:
    Plate() { layered = true; }
    const PlateLook& Look() const { return look; }
    void SetLook(const PlateLook& to);

private:
    void Fill(UiMesh& mesh) override;
    PlateLook look;
};

/// One colour running into another, from the top to the bottom, perhaps by way of a third.
class Shade : public Graphic {
public:
    Color top, bottom;
    std::optional<Color> middle;
    float middleAt = 0.5f;  // from the foot

private:
    void Fill(UiMesh& mesh) override;
};

/// A fan of light behind something precious. It turns slowly unless the player wants little movement.
class Rays : public Graphic {
public:
    int count = 16;
    float turning = 4;  // degrees a second

private:
    void Fill(UiMesh& mesh) override;
    void OnFrame() override;
};

}  // namespace Vorlane
