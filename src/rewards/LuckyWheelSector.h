#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// The wheel's parts, drawn without textures: one of its eight sectors, the rim with its lamps, or the pointer.
class LuckyWheelSector : public Graphic {
public:
    enum class Shape { Sector, Rim, Pointer };
    static constexpr float RimShare = 0.13f;  // of the radius

    Shape shape = Shape::Sector;
    int segment = 0;  // 0 at the top, then clockwise

    /// Swaps the bright and the dim lamps.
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
