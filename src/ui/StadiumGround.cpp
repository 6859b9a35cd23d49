/*
 * Builds a full background that catches touches: the stadium picture under a three-colour veil, or
 * just a plain colour without a veil when the picture is missing.
 */
#include "ui/StadiumGround.h"

#include "ui/GameUi.h"

namespace Vorlane {

void StadiumGround::Add(Component& parent, float darker) {
    const auto stadium = MatchUi::Art("home_stadium");  // it covers the plain colour: drawing both would cost time
    const Color color = stadium ? Color::Clear : GameUi::Background;
    Image& ground = Ui::Box(parent, "Fond", {.color = color, .catchesTouches = true});
    if (!stadium) return;
    Ui::Box(ground, "Stade", {.sprite = stadium})
        .AddSibling<AspectFitter>(stadium->Size().x / stadium->Size().y, AspectFitter::EnvelopParent);
    auto& veil = Ui::Group(ground, "Voile").AddSibling<Shade>();
    veil.top = Color::Hex(0x0E466E, 0.34f + darker);
    veil.middle = Color::Hex(0xFFC46E, 0.14f + darker * 0.5f);  // sunlight on the stands
    // Any darkening also turns the sunlight into dark teal: halfway at `darker` 0.25, completely
    // from 0.5 on.
    if (darker > 0) veil.middle = Lerp(*veil.middle, Color::Hex(0x0A2C3A, 0.45f + darker), std::min(1.0f, 2 * darker));
    veil.middleAt = 0.6f;
    veil.bottom = Color::Hex(0x06222C, 0.55f + darker);
    veil.SetCatchesTouches(false);
}

}  // namespace Vorlane
