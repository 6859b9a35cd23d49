#pragma once
// What every screen around the match is built with: one palette, and builders for the things that all screens have.
// Lengths are units of a 1920 × 1080 canvas; 16 of them are a millimetre on a phone.
//
//     auto& buy = GameUi::Button(card, "Bouton Acheter", {.text = "1 500", .tone = Tone::Gold, .place = At(...)});
//     GameUi::Title(card, "Nom", {.text = name, .size = 52, .place = Share(0, 0.8f, 1, 1)});

#include "ui/MatchUi.h"
#include "ui/Plate.h"

namespace Vorlane {

enum class Tone { Gold, Teal, Dark, Chosen, Red, Green };  // one golden button a screen; closing is red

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
    static constexpr Color Ivory = Color::Hex(0xF2F5EF), Secondary = Color::Hex(0x234852), Line = Color::Hex(0x2A1320),
                           Billet = Color::Hex(0xCAA3F5), Jeton = Color::Hex(0x9EDBFF),
                           LinkColor = Color::Hex(0x8AE8DD), Disabled = Color::Hex(0x47606A),
                           WarningInk = Color::Hex(0xFFB4A8), Positive = Color::Hex(0x5CD17A),
                           Neutral = Color::Hex(0x8C948F), Veil = Color(0.015f, 0.04f, 0.07f, 0.78f);

    static PlateLook Look(Tone tone);
    static Plate& Panel(Component& parent, std::string name, Place place, const PlateLook& look = {});
    /// A sunken strip, for values and switches.
    static Plate& Hollow(Component& parent, std::string name, Place place);
    /// The cloth pattern, faint, over the whole of a panel.
    static void Fabric(Component& panel, float strength = 0.07f);

    /// Capitals with a dark outline, for headings, prices and buttons.
    static Label& Title(Component& parent, std::string name, const TitleOptions& options);
    static Label& Text(Component& parent, std::string name, const TextOptions& options);
    /// A card's coloured top with rays, within its line: what is added to it is clipped to the card's round corners.
    static Vorlane::Rect& Head(Component& card, float height, Color top, Color bottom);
    /// The red ribbon with a window's title, on the upper edge of `panel`.
    static Label& Ribbon(Component& panel, std::string text, float width = 660);

    static Vorlane::Button& Button(Component& parent, std::string name, const ActionOptions& options);
    /// What stands on a button that was made with a text.
    static Label& Caption(const Vorlane::Button& button);
    /// "Bouton Fermer", in the upper right corner.
    static Vorlane::Button& CloseButton(Component& parent, Place place);
    /// The arrow that leads out of a page.
    static Vorlane::Button& BackButton(Component& parent, Place place);
    /// A light field to type into.
    static InputField& Field(Component& parent, std::string name, Place place, std::string placeholder,
                             float size = 40);
    /// Lets anything that is drawn be pressed.
    static Vorlane::Button& MakeButton(Graphic& face, bool sound = true);
    /// Gives a control the feel of a button: it gives way under the finger, springs back, and clicks.
    static void Feel(Vorlane::Button& button, bool sound = true);
    /// A red dot with a number or an exclamation mark at the upper right corner; empty hides it.
    static void Badge(Component& parent, const std::string& text, Vec2 position = {-4, -4});

    /// "VS", between two sides.
    static Plate& Versus(Component& parent, Place place);
    /// A green disc that says "done", around a point of `parent`.
    static void Tick(Component& parent, Vec2 position = {0, 0}, Vec2 share = {1, 1});

    /// Takes away everything below it.
    static void Clear(Component& parent);
    /// "12 450"
    static std::string Group(int64_t value);
    /// Whether dark or white letters read better on it.
    static Color TextOn(Color background);
    static float ContrastRatio(Color a, Color b);
};

}  // namespace Vorlane
