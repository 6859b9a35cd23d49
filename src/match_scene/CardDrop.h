#pragma once
#include "engine/ui/Canvas.h"

namespace Vorlane::Match::Runtime {

/// Animates a card into its place whenever its object is activated. Set the fields before.
class CardDrop : public Component {
public:
    float delay = 0, duration = 0.28f;  // real seconds
    Vec2 from{160, -40};                // from its place
    float fromScale = 0.86f;

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void Show(float progress);

    Ref<CanvasGroup> group;
    Vec2 rest{0};
    Vec3 restScale{1};
    float elapsed = 0;
    bool dropping = false;
};

}  // namespace Vorlane::Match::Runtime
