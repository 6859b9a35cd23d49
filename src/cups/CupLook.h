#pragma once
#include <memory>
#include <string>

#include "ui/Amount.h"
#include "ui/GameUi.h"

namespace Vorlane {

class Window;

/// What all screens of tournaments share.
struct CupLook {
    static bool IsWide(const Rect& page);
    static float Side(const Rect& page);  // the room left free on either side

    /// The cup at night, far behind a teal veil; a title on the left, a cross on the right.
    static Label& AddFrame(Window& window, Rect& page, const std::string& title);
    static constexpr float CrossSize = 116;

    /// 0 is the player's own club, all others are the computer's.
    static std::shared_ptr<Sprite> Crest(int team);

    /// An amount behind its picture. Returns its width.
    static float AddMoney(Component& parent, Currency currency, int amount, float size, Place place);
    /// A small badge as wide as its text; its pivot stays where `place` has it.
    static Plate& AddPill(Component& parent, const std::string& text, Place place, const PlateLook& look, Color ink);
    static PlateLook PillLook(Tone tone);
    /// A dark strip with a picture before its words. Returns its width.
    static float AddChip(Component& parent, const char* icon, const std::string& text, Vec2 position);
};

}  // namespace Vorlane
