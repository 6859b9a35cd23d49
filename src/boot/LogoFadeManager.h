#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The first thing that players see: the game's mark springs in, breathes, and makes way. The start-up works underneath
/// meanwhile. A tap cuts it short.
class LogoFadeManager : public Component {
public:
    static constexpr int Order = 20;
    static void Show();
    static bool IsPlaying();

private:
    void OnStarted() override;
    Routine LogoSequence();
    bool Play(float sinceStart);
    void UpdateGlow(float sinceStart);
    static float Spring(float sinceStart);

    Ref<Image> background, logo, glow;
};

}  // namespace Vorlane
