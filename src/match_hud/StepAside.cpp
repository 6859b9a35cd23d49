#include "match_hud/StepAside.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/Renderers.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

bool HidesAPiece(const Rect& control, int slot) {
    const Camera* camera = Camera::Main();
    const auto corners = control.Corners();
    const Vec2 size = corners[2] - corners[0];
    const float piece = 0.04f * Screen::Size().y;  // its radius
    const Area area{corners[0].x - piece, corners[0].y - piece, size.x + 2 * piece, size.y + 2 * piece};
    return camera && std::ranges::any_of(Scenes::FindAll<PionView>(), [&](const PionView* pion) {
               return pion->ownerSlot == slot && area.Contains(Vec2(camera->WorldToScreen(pion->Object().Position())));
           });
}

void StepAside(Rect& control, Vec2 rest, const MatchRunner& runner) {
    constexpr int steps = 5;
    const float step = control.Size().y + 20;
    for (int i = 0; i < steps; ++i) {
        control.SetPosition(rest + Vec2(0, float(i) * step));
        if (!HidesAPiece(control, runner.State().activeSlot)) return;
    }
    control.SetPosition(rest);
}

}  // namespace Vorlane::Match::Runtime
