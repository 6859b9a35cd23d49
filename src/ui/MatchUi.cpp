/*
 * Loads the match's pictures and font by resource name, finds or creates its canvas, and puts
 * skins on images. SkinButton sends controls with a close button's name to SkinCloseButton, and
 * SkinChoice builds on SkinButton and then sets its own colour.
 */
#include "ui/MatchUi.h"

#include <algorithm>
#include <array>

#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

// A border multiplier divides the corner radius: 48 / 2.4 = 20.
constexpr float SecondaryCorners = 2.4f;  // 20 units

// Colours less than 1e-5 apart count as equal, which absorbs rounding.
bool Same(Color a, Color b) {
    const Color d = a - b;
    return d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a < 1e-10f;
}

/// True for default colours, which a skin may replace.
bool IsBare(Color color) {
    return color.a <= 0.001f || Same(color, Color::White) || Same(color, MatchUi::Primary);
}

}  // namespace

Color MatchUi::Hex(std::string_view digits) {
    uint32_t value = 0;
    const bool whole = ReadNumber(digits, value, 16);
    if (whole && digits.size() == 6) return Color::Hex(value);
    // The last two digits are the alpha: 9BC75A80 gives 128 / 255, about 0.5.
    if (whole && digits.size() == 8) return Color::Hex(value >> 8, float(value & 255) / 255);
    return {1, 0, 1, 1};
}

Canvas& MatchUi::Hud() {
    // Inactive canvases count too, otherwise a hidden HUD would get a double.
    for (Canvas* canvas : Scenes::FindAll<Canvas>(Include::Inactive))
        if (canvas->Object().name == HudName) return *canvas;
    return Ui::Root(HudName, HudOrder);
}

std::shared_ptr<Font> MatchUi::DisplayFont() {
    return Resources::Load<Font>("Fonts/LuckiestGuy Dynamique SDF");
}

std::shared_ptr<Sprite> MatchUi::Art(std::string_view name) {
    return Resources::Load<Sprite>("UI/" + std::string(name));
}

std::shared_ptr<Sprite> MatchUi::ButtonArt(bool primary) {
    return Resources::Load<Sprite>(primary ? PrimaryButtonResource : SecondaryButtonResource);
}

std::shared_ptr<Sprite> MatchUi::CloseButtonArt() {
    return Resources::Load<Sprite>(CloseButtonResource);
}

void MatchUi::Round(Image& image, float radius) {
    image.SetSprite(Rounded());
    image.SetMode(ImageMode::Sliced);
    // A radius of 24 gives 48 / 24 = 2. Radii below 1 are treated as 1.
    image.SetBorderMultiplier(std::max(0.01f, RoundedRadius / std::max(1.0f, radius)));
}

bool MatchUi::IsCloseButton(const SceneObject& control) {
    // The word may stand anywhere in the name, in any case: "BoutonFermer" is a close button.
    return std::ranges::any_of(std::array{"Fermer", "Close", "Croix"},
                               [&](const char* word) { return ContainsIgnoreCase(control.name, word); });
}

bool MatchUi::SkinCloseButton(Image& image) {
    const auto cross = CloseButtonArt();
    if (!cross) return false;
    image.SetSprite(cross);
    image.SetMode(ImageMode::Simple);
    image.SetKeepAspect(true);
    image.SetColor(Color::White);
    image.SetCatchesTouches(true);
    return true;
}

bool MatchUi::SkinButton(Image& image, bool primary, float height) {
    if (IsCloseButton(image.Object())) return SkinCloseButton(image);
    const auto art = primary ? ButtonArt(true) : Rounded();
    if (!art) return false;
    image.SetSprite(art);
    image.SetMode(ImageMode::Sliced);
    image.SetKeepAspect(false);
    image.SetCatchesTouches(true);
    if (primary) {
        image.SetColor(Color::White);
        // Fits the borders to the height: art 120 high on a button 60 high gives 2, so they are
        // drawn at half size.
        image.SetBorderMultiplier(std::max(0.01f, art->Size().y / std::max(1.0f, height)));
    } else {
        // A colour chosen by the caller stays.
        if (IsBare(image.GetColor())) image.SetColor(GameUi::Secondary);
        image.SetBorderMultiplier(SecondaryCorners);
    }
    return true;
}

bool MatchUi::SkinChoice(Image& image, bool selected) {
    SkinButton(image, false, image.GetRect().Size().y);
    // Must follow SkinButton, which may itself set Secondary, or white on a close button.
    image.SetColor(selected ? Selection : Cell);
    return true;
}

}  // namespace Vorlane
