#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// What the wheel is made of: an eighth of it in the graphic's colour, the rim with its lamps, or the pointer. All are
/// as large as their rectangle allows, and sharp at any size.
class LuckyWheelSector : public Graphic {
public:
    enum class Shape { Sector, Rim, Pointer };
    static constexpr float RimShare = 0.13f;  // of the radius

    Shape shape = Shape::Sector;
    int segment = 0;  // 0 at the top, then clockwise

    /// Every other lamp shines brighter.
    void SwapLamps();

private:
    void Fill(UiMesh& mesh) override;
    void AddSector(UiMesh& mesh) const;
    void AddRim(UiMesh& mesh) const;
    void AddPointer(UiMesh& mesh) const;
    float Pixel() const;

    bool swapped = false;
};

}  // namespace Vorlane
