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
    constexpr int rows = 5, columns = 3;
    const Vec2 step = (control.Size() + 20.0f) * Vec2(rest.x < 0 ? -1 : 1, 1);  // away from its corner
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row) {
            control.SetPosition(rest + step * Vec2(column, row));
            if (!HidesAPiece(control, runner.State().activeSlot)) return;
        }
    control.SetPosition(rest);
}

}  // namespace Vorlane::Match::Runtime
