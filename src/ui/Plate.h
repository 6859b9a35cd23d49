#pragma once
#include <optional>

#include "engine/ui/Graphic.h"

namespace Vorlane {

/// The look of a raised element: window, card or button. Lengths are units of a 1920 × 1080 canvas.
struct PlateLook {
    Color top = Color::Hex(0x226470), bottom = Color::Hex(0x123F4A);  // the face, light to dark
    Color edge = Color::Hex(0x0A2630);                                // the visible side below the face
    float radius = 30;
    float line = 6;  // the dark outline
    float depth = 12;
    float gloss = 0.3f;
    float shadow = 0.45f;
    bool golden = false;  // a golden rim, to highlight it
};

/// A raised, rounded plate with a dark outline, a shadow and a little light on its upper edge. It needs no texture, so
/// all plates of a screen are drawn at once, sharp at any size.
class Plate : public Graphic {
public:
    static constexpr Color Line = Color::Hex(0x2A1320);  // the dark outline of all plates and titles

    Plate() { layered = true; }
    const PlateLook& Look() const { return look; }
    void SetLook(const PlateLook& to);

private:
    void Fill(UiMesh& mesh) override;
    PlateLook look;
};

/// A vertical gradient, with an optional third colour in between.
class Shade : public Graphic {
public:
    Color top, bottom;
    std::optional<Color> middle;
    float middleAt = 0.5f;  // share of the height, from the bottom

private:
    void Fill(UiMesh& mesh) override;
};

/// Light rays behind something valuable. They turn slowly, but stand still with reduced motion.
class Rays : public Graphic {
public:
    Rays() { SetCatchesTouches(false); }
    int count = 16;
    float turning = 4;  // degrees a second

private:
    void Fill(UiMesh& mesh) override;
    void OnFrame() override;
};

}  // namespace Vorlane
