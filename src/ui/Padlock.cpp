/*
 * Builds a padlock from simple shapes, stacked in the order they are added: the shackle, the box
 * that forms its opening, the body over the lower ends of both, and the keyhole on the body.
 */
#include "ui/Padlock.h"

#include "ui/GameUi.h"

namespace Vorlane {

Rect& Padlock::Add(Component& parent, Place place) {
    Rect& lock = Ui::Group(parent, "Cadenas", place);
    const Color steel = Color::Hex(0xE8F0F2);
    GameUi::Panel(lock, "Anse", At(Anchor::Top, {92, 110}),
                  {.top = steel, .bottom = steel, .radius = 46, .line = 7, .depth = 0, .gloss = 0, .shadow = 0});
    Ui::Box(lock, "Jour", {.place = At(Anchor::Top, {46, 90}, {0, -23}), .color = GameUi::Line, .radius = 23});
    // In a height of 150, the shackle's 110 and the body's 96 overlap by 56, which hides the
    // shackle's lower end.
    Plate& body = GameUi::Panel(lock, "Corps", At(Anchor::Bottom, {130, 96}),
                                {.top = Color::Hex(0xFFDD66),
                                 .bottom = Color::Hex(0xFFC23A),
                                 .edge = Color::Hex(0xC07A1C),
                                 .radius = 20,
                                 .line = 7,
                                 .depth = 8,
                                 .gloss = 0,
                                 .shadow = 0});
    Ui::Box(body, "Trou", {.place = At(Anchor::Centre, {18, 40}, {0, 4}), .color = GameUi::Line, .radius = 9});
    return lock;
}

}  // namespace Vorlane
