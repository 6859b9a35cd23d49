/*
 * Builds a round, tappable disc with an "i" on it and returns its button, to which the caller
 * attaches the action.
 */
#include "ui/InfoButton.h"

#include "ui/GameUi.h"

namespace Vorlane {

Button& InfoButton(Component& parent, Place place) {
    // Half the width becomes the corner radius, so the disc is round only if `place` gives a
    // fixed, square size.
    const float size = place.size.x;
    Plate& disc = GameUi::Panel(parent, "Informations du tirage", place,
                                {.top = Color::Hex(0x7CC6F2),
                                 .bottom = Color::Hex(0x2F7FC4),
                                 .edge = Color::Hex(0x174A7C),
                                 .radius = size / 2,
                                 .depth = 8,
                                 .gloss = 0});
    GameUi::Text(disc, "Signe", {.text = "i", .size = size * 0.7f, .place = Fill(8, 12, 8, 4)});
    return GameUi::MakeButton(disc);
}

}  // namespace Vorlane
