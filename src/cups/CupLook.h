#pragma once
#include <memory>
#include <string>

#include "ui/Amount.h"
#include "ui/GameUi.h"

namespace Vorlane {

class Window;

/// Layout and decorations shared by the tournament screens.
struct CupLook {
    static bool IsWide(const Rect& page);
    static float SideMargin(const Rect& page);

    /// Adds the background, the title on the left and the close button on the right.
    static Label& AddFrame(Window& window, Rect& page, const std::string& title);
    static constexpr float CrossSize = 116;

    /// Team 0 is the player's club, the others are computer teams.
    static std::shared_ptr<Sprite> Crest(int team);

    /// The currency's icon and an amount. Returns the width.
    static float AddMoney(Component& parent, Currency currency, int amount, float size, Place place);
    /// A small badge as wide as its text; its pivot stays where `place` has it.
    static Plate& AddBadge(Component& parent, const std::string& text, Place place, const PlateLook& look, Color ink);
    static PlateLook BadgeLook(Tone tone);
    /// A dark strip with an icon and a text. Returns the width.
    static float AddChip(Component& parent, const char* icon, const std::string& text, Vec2 position);
};

}  // namespace Vorlane
