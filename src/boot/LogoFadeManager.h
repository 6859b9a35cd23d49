#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The splash screen: the logo appears, stays for a moment and fades out, while the game loads behind it. A tap skips
/// it.
class LogoFadeManager : public Component {
public:
    static void Show();
    /// False once the next scene may open.
    static bool IsPlaying();
    /// The game has loaded: if the logo is still visible, the background will fade to the next scene instead of the
    /// loading screen. Returns whether it will.
    static bool FadeToNextScene();

private:
    void OnStarted() override;
    Routine LogoSequence();
    bool UpdateLogo(float sinceStart);
    void UpdateGlow(float sinceStart);

    Ref<Image> background, logo, glow;
    bool fadesToNextScene = false, logoGone = false;
};

}  // namespace Vorlane
