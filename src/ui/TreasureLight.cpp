/*
 * Stacks rays, a soft disc, an empty group for content and sparks, in the order in which they are
 * drawn. Shine colours the rays and the disc, and Swell scales the disc alone.
 */
#include "ui/TreasureLight.h"

#include "ui/Sparks.h"

namespace Vorlane {

TreasureLight& TreasureLight::Add(Component& parent, float size, Vec2 position) {
    Rect& place = Ui::Group(parent, "Lumiere", At(Anchor::Centre, Vec2(size), position));
    auto& light = place.AddSibling<TreasureLight>();
    // A negative margin reaches beyond the place on each side: with a size of 500 the rays are
    // 1100 across.
    light.fan = Ui::Group(place, "Rayons", Fill(-0.6f * size)).AddSibling<Rays>();
    light.disc = Ui::Box(place, "Halo", {.sprite = Ui::SoftGlow()});
    light.middle = Ui::Group(place, "Milieu");
    light.specks = Ui::Group(place, "Eclats", Fill(-0.4f * size)).AddSibling<Sparks>();
    // Starts invisible; the caller turns the light on with Shine.
    light.Shine(Color::White, 0, 0);
    return light;
}

Rect& TreasureLight::AddDarkBackground(Component& page, float rays) {
    Ui::Box(page, "Nuit", {.place = Fill(-300), .color = Color::Hex(0x0A2B37)});
    Ui::Box(page, "Lueur de fond",
            {.place = At(Anchor::Centre, {3000, 1900}), .color = Color::Hex(0x2F8C99, 0.5f), .sprite = Ui::SoftGlow()});
    // Without rays the page's own rectangle is returned, so the result is then not something to
    // turn or recolour as rays.
    if (rays <= 0) return *page.Get<Rect>();
    auto& fan = Ui::Group(page, "Eventail", At(Anchor::Centre, Vec2(3400))).AddSibling<Rays>();
    fan.SetColor(Color::Hex(0x7FF0E0, rays));
    return fan.GetRect();
}

void TreasureLight::Shine(Color tone, float glow, float rays) {
    disc->SetColor(tone.WithAlpha(glow));
    fan->SetColor(tone.WithAlpha(rays));
}

void TreasureLight::Swell(float scale) {
    disc->Object().SetLocalScale({scale, scale, 1});
}

}  // namespace Vorlane
