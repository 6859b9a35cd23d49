#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The splash screen: the logo appears, stays for a moment and fades out, while the game loads behind it. A tap skips
/// it.
class LogoFadeManager : public Component {
public:
    static void Show();
    static bool IsPlaying();

private:
    void OnStarted() override;
    Routine LogoSequence();
    bool UpdateLogo(float sinceStart);
    void UpdateGlow(float sinceStart);

    Ref<Image> background, logo, glow;
};

}  // namespace Vorlane
