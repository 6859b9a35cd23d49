/*
 * Moves a control off the ball and the active side's pieces. StepAside tries places on a small
 * grid and lets InTheWay weigh what each one would cover on the screen.
 */
#include "match_hud/StepAside.h"

#include "engine/Input.h"
#include "engine/Renderers.h"
#include "engine/World.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

// An opposing piece counts 1, so nine of them still weigh less than one own piece.
static constexpr int OwnPiece = 10, TheBall = 100;

int InTheWay(const Rect& control, int slot) {
    const Camera* camera = Camera::Main();
    const auto corners = control.Corners();
    const Vec2 size = corners[2] - corners[0];
    const float piece = 0.04f * Screen::Size().y;  // its radius
    const Area area{corners[0].x - piece, corners[0].y - piece, size.x + 2 * piece, size.y + 2 * piece};
    const auto covers = [&](const Component& thing) {
        return camera && area.Contains(Vec2(camera->WorldToScreen(thing.Object().Position())));
    };
    const auto* ball = Scenes::FindFirst<BallView>();
    int sum = ball && covers(*ball) ? TheBall : 0;
    for (const PionView* pion : Scenes::FindAll<PionView>())
        if (covers(*pion)) sum += pion->ownerSlot == slot ? OwnPiece : 1;
    return sum;
}

void StepAside(Rect& control, Vec2 rest, const MatchRunner& runner) {
    constexpr int rows = 5, columns = 3;
    // A control of 100 by 60 moves in steps of 120 and 80. All five heights are tried before the
    // next column.
    const Vec2 step = (control.Size() + 20.0f) * Vec2(rest.x < 0 ? -1 : 1, 1);  // away from its corner
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row) {
            control.SetPosition(rest + step * Vec2(column, row));
            // Accepts a place that covers a few opposing pieces, but none with the ball or an own
            // piece.
            if (InTheWay(control, runner.State().activeSlot) < OwnPiece) return;
        }
    control.SetPosition(rest);
}

}  // namespace Vorlane::Match::Runtime
