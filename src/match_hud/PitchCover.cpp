/*
 * Lays an invisible touch surface over a control and fades the control while a piece or the ball
 * is behind it. OnFrame() moves the opacity towards its goal, and Hit() decides whether a touch
 * belongs to the control or falls through to a piece; both rest on IsSeenIn().
 */
#include "match_hud/PitchCover.h"

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

PitchCover& PitchCover::Over(Graphic& control, MatchRunner& runner, float translucent) {
    control.SetCatchesTouches(false);
    // Qualified because the member Fill() hides the free function here.
    auto& cover = Ui::Group(control, "Surface tactile", Vorlane::Fill()).AddSibling<PitchCover>();
    cover.runner = runner;
    cover.translucent = translucent;
    cover.full = control.Alpha();
    if (cover.full > 0) cover.control = control;
    return cover;
}

/// Whether any part of a round thing on the pitch is seen in that box of pixels.
static bool IsSeenIn(Vec2 low, Vec2 high, const Component& thing, float radius) {
    const Camera* camera = Camera::Main();
    if (!camera || !thing.Object().Active()) return false;
    const Vec3 centre = thing.Object().Position();
    const Vec2 place(camera->WorldToScreen(centre)), rim(camera->WorldToScreen(centre + radius * Right));
    // Compares the distance to the box's nearest point with the radius in pixels. With a box
    // ending at x = 100, a centre at 130 and a radius of 40, the thing is seen, as 30 < 40.
    return Length(place - glm::clamp(place, low, high)) < Length(rim - place);
}

bool PitchCover::CoversAny() const {
    const auto corners = GetRect().Corners();
    const Vec2 low = corners[0], high = corners[2];
    for (const PionView& pion : Living(runner->arena->pions))
        if (IsSeenIn(low, high, pion, pion.VisualRadius())) return true;
    const BallView* ball = runner->arena->Ball();
    return ball && IsSeenIn(low, high, *ball, ball->Radius());
}

void PitchCover::OnFrame() {
    constexpr float PerSecond = 4;
    opacity = MoveTowards(opacity, CoversAny() ? translucent : 1, PerSecond * Time::RealDelta());
    if (control && control->Alpha() != full * opacity) control->SetAlpha(full * opacity);
}

bool PitchCover::Hit(Vec2 local) const {
    if (!runner->MyTurnToAim()) return true;
    const Vec2 pixel(GetRect().LocalToPixels() * Vec4(local, 0, 1));
    // A box of no size turns the test into one for a single point.
    for (const PionView& pion : Living(runner->arena->pions))
        if (pion.ownerSlot == runner->State().activeSlot && IsSeenIn(pixel, pixel, pion, reach * pion.VisualRadius()))
            return false;
    return true;
}

}  // namespace Vorlane::Match::Runtime
