#pragma once
// The palette and the common controls of all screens outside the pitch. Lengths are units of a 1920 × 1080 canvas; a
// millimetre on a phone is 16 units.
//
//     auto& buy = GameUi::Button(card, "Bouton Acheter", {.text = "1 500", .tone = Tone::Gold, .place = At(...)});
//     GameUi::Title(card, "Nom", {.text = name, .size = 52, .place = Share(0, 0.8f, 1, 1)});

#include "ui/MatchUi.h"
#include "ui/Plate.h"

namespace Vorlane {

enum class Tone { Gold, Teal, Dark, Chosen, Red, Green };  // use Gold once per screen; Red is for closing

struct TitleOptions {
    std::string text;
    float size = 52, smallest = 0;  // smallest: 60 % of the size unless given
    Place place = Fill();
    Color color = Color::White;
    Align align = Align::Centre;
    bool wrap = false, tags = false;
};

struct TextOptions {
    std::string text;
    float size = 38, smallest = 0;
    Place place = Fill();
    Color color = Color::White;
    Align align = Align::Centre;
    VerticalAlign vertical = VerticalAlign::Middle;
    bool wrap = false, bold = true, ellipsis = false, tags = false;
};

struct ActionOptions {
    std::string text;
    float size = 52;
    Tone tone = Tone::Teal;
    Place place = Fill();
    std::shared_ptr<Sprite> icon;  // left of the text, or alone
    bool sound = true, tags = false;
};

class GameUi : public MatchUi {
public:
    static constexpr Color Ivory = Color::Hex(0xF2F5EF), Secondary = Color::Hex(0x234852), Line = Plate::Line,
                           Billet = Color::Hex(0xCAA3F5), Jeton = Color::Hex(0x9EDBFF),
                           LinkColor = Color::Hex(0x8AE8DD), Disabled = Color::Hex(0x47606A),
                           WarningInk = Color::Hex(0xFFB4A8), Positive = Color::Hex(0x5CD17A),
                           Neutral = Color::Hex(0x8C948F), Veil = Color(0.015f, 0.04f, 0.07f, 0.78f);

    static PlateLook Look(Tone tone);
    static Plate& Panel(Component& parent, std::string name, Place place, const PlateLook& look = {});
    /// A sunken strip, for values and switches.
    static Plate& Hollow(Component& parent, std::string name, Place place, float radius = 60, float line = 6);
    /// A faint fabric texture over the whole panel.
    static void Fabric(Component& panel, float strength = 0.07f);

    /// Capitals with a dark outline, for headings, prices and buttons.
    static Label& Title(Component& parent, std::string name, const TitleOptions& options);
    static Label& Text(Component& parent, std::string name, const TextOptions& options);
    /// A card's coloured header with rays, inside its outline. Its children are clipped to the card's round corners.
    static Vorlane::Rect& Head(Component& card, float height, Color top, Color bottom);
    /// The red ribbon with a window's title, on the upper edge of `panel`.
    static Label& Ribbon(Component& panel, std::string text, float width = 660);

    static Vorlane::Button& Button(Component& parent, std::string name, const ActionOptions& options);
    /// The label of a button that was created with a text.
    static Label& Caption(const Vorlane::Button& button);
    /// "Bouton Fermer", in the upper right corner.
    static Vorlane::Button& CloseButton(Component& parent, Place place);
    /// The back arrow of a page.
    static Vorlane::Button& BackButton(Component& parent, Place place);
    static InputField& Field(Component& parent, std::string name, Place place, std::string placeholder,
                             float size = 40);
    /// Turns any graphic into a button.
    static Vorlane::Button& MakeButton(Graphic& face, bool sound = true);
    /// Adds the press animation and the click sound.
    static void AddPressFeedback(Vorlane::Button& button, bool sound = true);
    /// A red dot with a number or an exclamation mark at the upper right corner; empty hides it.
    static void Badge(Component& parent, const std::string& text, Vec2 position = {-4, -14});

    /// "VS", between two sides.
    static Plate& Versus(Component& parent, Place place);
    /// A green check mark, `position` away from the anchor `share` of `parent`.
    static void CheckMark(Component& parent, Vec2 position = {0, 0}, Vec2 share = {1, 1});

    /// Destroys all children.
    static void Clear(Component& parent);
    /// Groups digits in threes: "12 450".
    static std::string GroupDigits(int64_t value);
    /// The text colour, dark or white, that is easier to read on `background`.
    static Color TextOn(Color background);
    static float ContrastRatio(Color a, Color b);
};

}  // namespace Vorlane
