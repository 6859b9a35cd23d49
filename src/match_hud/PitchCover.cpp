#include "match_hud/PitchCover.h"

#include <algorithm>

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

PitchCover& PitchCover::Over(Graphic& control, MatchRunner& runner, float translucent) {
    control.SetCatchesTouches(false);
    auto& cover = Ui::Group(control, "Surface tactile", Vorlane::Fill()).AddSibling<PitchCover>();
    cover.runner = runner;
    cover.translucent = translucent;
    cover.full = control.Alpha();
    if (cover.full > 0) cover.control = control;
    return cover;
}

std::optional<PitchCover::Seen> PitchCover::Find(const Component& thing, float radius) const {
    const Camera* camera = Camera::Main();
    if (!camera || !thing.Object().Active()) return {};
    const Vec3 centre = thing.Object().Position();
    const auto place = GetRect().ToLocal(Vec2(camera->WorldToScreen(centre)));
    const auto rim = GetRect().ToLocal(Vec2(camera->WorldToScreen(centre + radius * Right)));
    if (!place || !rim) return {};
    return Seen{*place, Length(*rim - *place)};
}

bool PitchCover::Covers(const Component& thing, float radius) const {
    const auto seen = Find(thing, radius);
    const Area area = GetRect().Local();
    const auto outside = [](float at, float from, float to) { return std::max({from - at, at - to, 0.0f}); };
    return seen && Length(Vec2(outside(seen->place.x, area.x, area.XMax()),
                               outside(seen->place.y, area.y, area.YMax()))) < seen->radius;
}

bool PitchCover::CoversAny() const {
    if (!runner || !runner->arena) return false;
    for (const PionView& pion : Living(runner->arena->pions))
        if (Covers(pion, pion.VisualRadius())) return true;
    const BallView* ball = runner->arena->Ball();
    return ball && Covers(*ball, ball->Radius());
}

void PitchCover::OnFrame() {
    constexpr float PerSecond = 4;
    opacity = MoveTowards(opacity, CoversAny() ? translucent : 1, PerSecond * Time::RealDelta());
    if (control && control->Alpha() != full * opacity) control->SetAlpha(full * opacity);
}

bool PitchCover::Hit(Vec2 local) const {
    constexpr float Reach = 1.5f;  // radii: a fingertip often lands beside the piece that it pulls
    if (!runner || !runner->arena || !runner->MyTurnToAim()) return true;
    for (const PionView& pion : Living(runner->arena->pions)) {
        const auto seen = pion.ownerSlot == runner->State().activeSlot ? Find(pion, pion.VisualRadius()) : std::nullopt;
        if (seen && Length(local - seen->place) < Reach * seen->radius) return false;
    }
    return true;
}

}  // namespace Vorlane::Match::Runtime
