/*
 * Lays a touch-catching plain colour behind a screen, then the stadium picture and a tint over it.
 * If the picture can't be found, the plain colour stays alone, without the tint.
 */
#include "boot/StadiumGround.h"

#include "ui/GameUi.h"

namespace Vorlane {

void StadiumGround::Add(Component& parent, float veil) {
    Image& ground = Ui::Box(parent, "Fond", {.color = GameUi::Background, .catchesTouches = true});
    const auto stadium = MatchUi::Art("home_stadium");
    if (!stadium) return;
    Ui::Box(ground, "Stade", {.sprite = stadium})
        .AddSibling<AspectFitter>(stadium->Size().x / stadium->Size().y, AspectFitter::EnvelopParent);
    Ui::Box(ground, "Voile", {.color = Color::Hex(0x06222C).WithAlpha(veil)});
}

}  // namespace Vorlane
