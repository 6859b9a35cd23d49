#include "ui/BallRail.h"

#include <algorithm>

#include "engine/Resources.h"
#include "ui/GameUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr float Line = 6;                // width of the outline around the bar
constexpr float SmallestShare = 0.004f;  // smaller parts are hidden

PlateLook BarLook(uint32_t top, uint32_t bottom) {
    return {.top = Color::Hex(top),
            .bottom = Color::Hex(bottom),
            .edge = Color::Hex(bottom),
            .radius = 60,
            .line = 0,
            .depth = 0,
            .gloss = 0.5f,
            .shadow = 0};
}

PlateLook GainedLook() {
    return BarLook(0xFFD95C, 0xF08F1C);
}

}  // namespace

void BallRail::Build(bool withBall) {
    changed = GameUi::Panel(*this, "Part changee", Vorlane::Fill(), GainedLook());
    kept = GameUi::Panel(*this, "Part acquise", Vorlane::Fill(), BarLook(0xA5F5E6, 0x4CC3B4));
    if (withBall) {
        glow = Ui::Box(*this, "Lueur", {.color = Color::Hex(0xFFE9A0, 0.75f), .sprite = Ui::SoftGlow()});
        ball =
            Ui::Box(*this, "Ballon", {.sprite = Resources::Load<Sprite>("Collection/ball_cuir"), .keepAspect = true});
    }
    Arrange();
}

void BallRail::Compare(float had, float has) {
    had = Clamp01(had), has = Clamp01(has);
    if ((has < had) != (now < before)) changed->SetLook(has < had ? BarLook(0xFF9A86, 0xC5392F) : GainedLook());
    before = had, now = has;
    Arrange();
}

void BallRail::Stretch(Plate& part, float share) const {
    const Vec2 room = Get<Rect>()->Size() - Vec2(2 * Line);
    part.Object().SetActive(share > SmallestShare);
    const float width = std::max(share * room.x, 0.45f * room.y);  // never narrower than its round ends
    part.GetRect().Set(Place{{0, 0}, {0, 1}, {0, 0.5f}, {Line, 0}, {width, -2 * Line}});
}

void BallRail::Arrange() {
    if (!kept) return;
    Stretch(*changed, std::max(before, now));
    Stretch(*kept, std::min(before, now));
    if (!ball) return;
    const Vec2 size = Get<Rect>()->Size();
    const float across = 1.7f * size.y, at = Line + now * (size.x - 2 * Line);
    ball->GetRect().Set(Around({0, 0.5f}, Vec2(across), {at, 0}));
    glow->GetRect().Set(Around({0, 0.5f}, Vec2(2.1f * across), {at, 0}));
    const float turns = UiExperiencePreferences::ReducedMotion() ? 0 : at / (3.1f * across);
    ball->Object().SetLocalRotation(Euler(0, 0, -360 * turns));
}

BallRail& Ui::BallRail(Component& parent, Place place, bool withBall) {
    auto& rail = GameUi::Hollow(parent, "Jauge", place).AddSibling<Vorlane::BallRail>();
    rail.Build(withBall);
    return rail;
}

}  // namespace Vorlane
