/*
 * Limits the reported safe area to the screen, with `high` never below `low`, so that no size is
 * negative. A screen under one pixel is returned whole.
 */
#include "ui/MobileScreen.h"

#include "engine/Input.h"

namespace Vorlane {

Area MobileScreen::SafeArea() {
    const Vec2 screen = Screen::Size();
    if (screen.x < 1 || screen.y < 1) return {0, 0, screen.x, screen.y};
    const Area safe = Screen::SafeArea();
    const Vec2 low = glm::clamp(Vec2(safe.x, safe.y), Vec2(0), screen);
    const Vec2 high = glm::clamp(Vec2(safe.XMax(), safe.YMax()), low, screen);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace Vorlane
