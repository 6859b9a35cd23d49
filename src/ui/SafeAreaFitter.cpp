#include "ui/SafeAreaFitter.h"

#include "engine/Input.h"
#include "ui/MobileScreen.h"

namespace Vorlane {

Area MobileScreen::SafeArea() {
    const Vec2 screen = Screen::Size();
    if (screen.x < 1 || screen.y < 1) return {0, 0, screen.x, screen.y};
    const Area safe = Screen::SafeArea();
    const Vec2 low = glm::clamp(Vec2(safe.x, safe.y), Vec2(0), screen);
    const Vec2 high = glm::clamp(Vec2(safe.XMax(), safe.YMax()), low, screen);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void SafeAreaFitter::OnFrame() {
    if (MobileScreen::SafeArea() != appliedSafeArea || Screen::Size() != appliedResolution) Apply();
}

void SafeAreaFitter::Apply() {
    Rect* rect = Get<Rect>();
    const Vec2 screen = Screen::Size();
    if (!rect || screen.x <= 0 || screen.y <= 0) return;
    const Area safe = appliedSafeArea = MobileScreen::SafeArea();
    appliedResolution = screen;
    rect->SetAnchors(Vec2(safe.x, safe.y) / screen, Vec2(safe.XMax(), safe.YMax()) / screen);
    rect->SetOffsets({0, 0}, {0, 0});
}

}  // namespace Vorlane
