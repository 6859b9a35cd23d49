/*
 * Converts the safe area from pixels to anchors, and does so again when that area or the screen
 * size changes.
 */
#include "ui/SafeAreaFitter.h"

#include "engine/Input.h"
#include "ui/MobileScreen.h"

namespace Vorlane {

void SafeAreaFitter::OnFrame() {
    if (MobileScreen::SafeArea() != appliedSafeArea || Screen::Size() != appliedResolution) Apply();
}

void SafeAreaFitter::Apply() {
    Rect* rect = Get<Rect>();
    const Vec2 screen = Screen::Size();
    // Returns before anything is remembered, so a later frame tries again.
    if (!rect || screen.x <= 0 || screen.y <= 0) return;
    const Area safe = appliedSafeArea = MobileScreen::SafeArea();
    appliedResolution = screen;
    // An area starting at x = 100 on a screen 2000 wide gives a left anchor of 0.05.
    rect->SetAnchors(Vec2(safe.x, safe.y) / screen, Vec2(safe.XMax(), safe.YMax()) / screen);
    rect->SetOffsets({0, 0}, {0, 0});
}

}  // namespace Vorlane
