#pragma once
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// The animated light on a card. Redrawn at most 30 times a second; with reduced motion it follows only the finger.
class CardLight : public Graphic {
public:
    void Setup(float cardPhase, bool isLegendary) { phase = cardPhase, legendary = isLegendary; }
    void SetLean(Vec2 towards);

private:
    void Fill(UiMesh& mesh) override;
    void OnFrame() override;
    void AddGleam(UiMesh& mesh) const;
    void AddFoil(UiMesh& mesh) const;
    void AddStars(UiMesh& mesh) const;
    Vec2 At(Vec2 share) const;

    Vec2 lean{0};
    float phase = 0, now = 0;
    double nextAt = 0;
    bool legendary = false, still = false;
};

}  // namespace Vorlane
