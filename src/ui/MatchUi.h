#pragma once
// The match's shared look: colours, button art, and the canvas over the pitch. Build with the Ui:: builders, take
// colours and skins from here.

#include <memory>
#include <string>
#include <string_view>

#include "engine/ui/Ui.h"
#include "ui/TeamVisuals.h"

namespace Vorlane {

class MatchUi {
public:
    static constexpr Color Background = Color::Hex(0x081C24), Panel = Color::Hex(0x123B42), Cell = Color::Hex(0x102C35),
                           Hollow = Color::Hex(0x071F29), Primary = Color::Hex(0x9BC75A),
                           Selection = Color::Hex(0x68D9CB), Gold = Color::Hex(0xFFD17A), Muted = Color::Hex(0xB8D0D1),
                           DarkText = Color::Hex(0x08272F), Alert = Color::Hex(0xF27366);
    static constexpr Color HomeKit = TeamVisuals::HomeKit, AwayKit = TeamVisuals::AwayKit;
    /// Brighter than the kits, for a side's texts and marks on dark ground.
    static constexpr Color SideLight(int slot) { return slot == 0 ? Color(0.12f, 0.64f, 1) : Color(1, 0.27f, 0.19f); }
    /// A full essence of a side's energy, and an empty one.
    static constexpr Color Essence(int slot) { return slot == 0 ? Color::Hex(0x6CC8FF) : Color::Hex(0xFF9C86); }
    static constexpr Color EmptyEssence{0.03f, 0.07f, 0.14f};
    static constexpr float RoundedRadius = 48;  // corner radius of the generated box sprite, in pixels
    static constexpr std::string_view PrimaryButtonResource = "UI/Kit/kit_bouton_principal",
                                      SecondaryButtonResource = "UI/Kit/kit_bouton_secondaire",
                                      CloseButtonResource = "UI/Kit/kit_bouton_fermer";

    /// "9BC75A". Invalid digits give magenta, so that the mistake is visible.
    static Color Hex(std::string_view digits);
    static Color Alpha(Color color, float alpha) { return color.WithAlpha(alpha); }

    /// The running match's canvas, "HUD du match": the scene's, or created on the first call.
    static Canvas& Hud();
    static constexpr const char* HudName = "HUD du match";
    static constexpr int HudOrder = 100;

    /// For titles and scores; all other text uses the default font.
    static std::shared_ptr<Font> DisplayFont();

    // Pictures; null if there is none of that name.
    static std::shared_ptr<Sprite> Art(std::string_view name);  // "UI/" + name
    static std::shared_ptr<Sprite> Fabric() { return Art("TextureFond"); }
    static std::shared_ptr<Sprite> Frame() { return Art("CadreOr"); }
    static std::shared_ptr<Sprite> RibbonArt() { return Art("RubanTitre"); }
    static std::shared_ptr<Sprite> ButtonArt(bool primary);
    static std::shared_ptr<Sprite> CloseButtonArt();
    static std::shared_ptr<Sprite> Rounded() { return Ui::RoundBox(); }
    static std::shared_ptr<Sprite> Circle() { return Ui::Disc(); }
    static std::shared_ptr<Sprite> Ring() { return Ui::Ring(); }

    static Vorlane::Rect& Rect(Component& parent, std::string name) { return Ui::Group(parent, std::move(name), {}); }
    static void Stretch(Vorlane::Rect& rect, float inset) { rect.Set(Fill(inset)); }
    static void Round(Image& image, float radius);

    // Button skins. They return false and change nothing when the art is missing.
    static bool IsCloseButton(const SceneObject& control);  // by its name
    static bool SkinCloseButton(Image& image);
    /// A close button always gets its cross, whatever `primary` says.
    static bool SkinButton(Image& image, bool primary, float height);
    static bool SkinChoice(Image& image, bool selected);
};

}  // namespace Vorlane
