/*
 * Builds the interface pieces that the game's screens share, on top of the basic Ui calls. Most
 * backgrounds are a Plate from Panel with a PlateLook, often one of the tones from Look. Button
 * puts together Panel, MakeButton and AddCaption, and MakeButton adds the press feedback. Some
 * methods find earlier children again by their object names, so those names are part of how the
 * code works. The last methods pick a text colour by contrast.
 */
#include "ui/GameUi.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/Numbers.h"
#include "ui/PressScale.h"
#include "ui/SoundManager.h"

namespace Vorlane {
namespace {

/// In units of the font's distance field, which covers a sixth of the letter size: the outline is 8 % of it.
constexpr float TitleOutline = 0.48f;

// Fills a button with text, an icon or both; with neither it stays empty.
void AddCaption(Button& button, const ActionOptions& options) {
    if (options.text.empty() && !options.icon) return;
    const bool dark = options.tone == Tone::Chosen;
    // At text size 40 the icon is 50 wide and the gap 10, so the text's area starts 60 units in.
    const float picture = options.icon ? options.size * 1.25f : 0, gap = options.icon ? options.size * 0.25f : 0;
    Rect& middle =
        Ui::Group(button, "Contenu", options.text.empty() ? Share(0.2f, 0.24f, 0.8f, 0.84f) : Fill(22, 14, 22, 4));
    if (options.text.empty()) {
        Ui::Box(middle, "Icone", {.sprite = options.icon, .keepAspect = true});
        return;
    }
    const Place place = Fill(picture + gap, 0, 0, 0);
    // The chosen tone is pale and gets plain dark text; the others get an outlined title. Both
    // labels must be called "Texte", the name Caption looks for.
    Label& text =
        dark ? GameUi::Text(middle, "Texte",
                            {.text = options.text,
                             .size = options.size,
                             .place = place,
                             .color = MatchUi::DarkText,
                             .tags = options.tags})
             : GameUi::Title(
                   middle, "Texte",
                   {.text = options.text, .size = options.size, .place = place, .wrap = true, .tags = options.tags});
    if (!options.icon) return;
    // Centre the icon and the text together.
    const float wide = std::min(text.PreferredSize().x, text.GetRect().Size().x);
    // With text 100 wide, an icon of 50 and a gap of 10, the icon's centre is at -55. It covers
    // -80 to -30 and the text -20 to 80, so the pair is centred on 0.
    Ui::Box(middle, "Icone",
            {.place = At(Anchor::Centre, Vec2(picture), {-(wide + gap) / 2, 0}),
             .sprite = options.icon,
             .keepAspect = true});
}

float Luminance(Color color) {
    // Undoes the sRGB curve, because the channel weights apply to linear light.
    auto linear = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
    // The weights add up to 1, so black gives 0 and white 1.
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

}  // namespace

PlateLook GameUi::Look(Tone tone) {
    PlateLook look{.radius = 34, .gloss = 0.45f, .shadow = 0.3f};
    // Changes the shared `look` and returns a copy, so each case sets three colours and keeps the
    // common radius, gloss and shadow.
    auto shades = [&](uint32_t top, uint32_t bottom, uint32_t edge) {
        look.top = Color::Hex(top), look.bottom = Color::Hex(bottom), look.edge = Color::Hex(edge);
        return look;
    };
    switch (tone) {
        case Tone::Gold: return shades(0xFFD84F, 0xF79A1E, 0xA9500F);
        case Tone::Teal: return shades(0x42A3A4, 0x216A74, 0x0E3F48);
        case Tone::Dark: return shades(0x1D5763, 0x164450, 0x0A2630);
        case Tone::Chosen: return shades(0xA5F5E6, 0x4CC3B4, 0x1F8177);
        case Tone::Red: return shades(0xFF7A61, 0xD8352C, 0x8A1717);
        case Tone::Green: return shades(0x9ADB4B, 0x4FA52C, 0x26661B);
    }
    return look;
}

Plate& GameUi::Panel(Component& parent, std::string name, Place place, const PlateLook& look) {
    auto& plate = Ui::Group(parent, std::move(name), place).AddSibling<Plate>();
    plate.SetLook(look);
    // Touches pass through a plain panel to what lies behind it; MakeButton turns them on again.
    plate.SetCatchesTouches(false);
    return plate;
}

Plate& GameUi::Hollow(Component& parent, std::string name, Place place, float radius, float line) {
    // Dark and without depth, gloss or shadow, so it looks sunk into its surroundings instead of
    // raised.
    return Panel(parent, std::move(name), place,
                 {.top = Color::Hex(0x08222B),
                  .bottom = Color::Hex(0x0A2630),
                  .radius = radius,
                  .line = line,
                  .depth = 0,
                  .gloss = 0,
                  .shadow = 0});
}

void GameUi::Fabric(Component& panel, float strength) {
    const auto cloth = MatchUi::Fabric();
    // Without the cloth picture the panel simply keeps its plain colours.
    if (!cloth) return;
    Image& image = Ui::Box(
        panel, "Toile",
        {.place = Fill(14, 24, 14, 14), .color = Color(1, 1, 1, strength), .sprite = cloth, .mode = ImageMode::Tiled});
    image.SetBorderMultiplier(1.6f);
    // Moved behind its siblings, so that content already in the panel isn't covered.
    image.Object().MoveFirst();
}

Label& GameUi::Title(Component& parent, std::string name, const TitleOptions& options) {
    // Without a smallest size, a title may shrink to 60 %: from 40 to 24.
    Label& label = Ui::Label(parent, std::move(name),
                             {.text = options.text,
                              .size = options.size,
                              .smallest = options.smallest > 0 ? options.smallest : options.size * 0.6f,
                              .place = options.place,
                              .color = options.color,
                              .align = options.align,
                              .font = DisplayFont(),
                              .wrap = options.wrap,
                              .tags = options.tags,
                              .outline = TitleOutline,
                              .outlineColor = Color32(Line)});
    auto& under = label.AddSibling<Shadow>();
    under.color = Line;
    // The shadow drops by 6 % of the letter size, 3 units at size 50, so it keeps its proportion
    // at any size.
    under.offset = {0, -0.06f * options.size};
    return label;
}

Label& GameUi::Text(Component& parent, std::string name, const TextOptions& options) {
    // Without a smallest size, text of 38 may shrink to 32, while text of 28 doesn't shrink at
    // all.
    return Ui::Label(parent, std::move(name),
                     {.text = options.text,
                      .size = options.size,
                      .smallest = options.smallest > 0 ? options.smallest : std::min(options.size, 32.0f),
                      .place = options.place,
                      .color = options.color,
                      .align = options.align,
                      .vertical = options.vertical,
                      .bold = options.bold,
                      .wrap = options.wrap,
                      .ellipsis = options.ellipsis,
                      .tags = options.tags});
}

Rect& GameUi::Head(Component& card, float height, Color top, Color bottom) {
    constexpr float line = 6, corner = 34;
    // Set in by the width of the card's border line, which therefore stays visible around the
    // head.
    Vorlane::Rect& place = Ui::Group(card, "Tete", FromTop(line, height, line));
    place.AddSibling<RectMask>();  // cuts the lower corners, so that only the upper ones are round
    // Reaches one corner radius below the visible area, so that the mask cuts the lower round
    // corners off.
    Image& shape = Ui::Box(place, "Forme", {.place = Fill(0, -corner, 0, 0), .color = Color::White, .radius = corner});
    shape.AddSibling<ShapeMask>().showsShape = false;
    // Takes back that extra length at the bottom, so that the content is laid out in the visible
    // height alone.
    Vorlane::Rect& head = Ui::Group(shape, "Contenu", Fill(0, corner, 0, 0));
    auto& ground = Ui::Group(head, "Couleurs").AddSibling<Shade>();
    ground.top = top, ground.bottom = bottom;
    ground.SetCatchesTouches(false);
    // Centred left of the middle and much larger than it needs to be; the masks cut off what
    // reaches past the head.
    auto& rays = Ui::Group(head, "Rayons", Place{{0.22f, 0.45f}, {0.22f, 0.45f}, Vec2(0.5f), {0, 0}, Vec2(1400)})
                     .AddSibling<Rays>();
    rays.SetColor(Color::White.WithAlpha(0.2f));
    return head;
}

/// The ribbon widens for a long title, up to the panel's close button.
Label& GameUi::Ribbon(Component& panel, std::string text, float width) {
    constexpr float Ends = 116, Corners = 180;  // the ribbon's two ends; the panel's two corners
    const Place place = Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 0.5f}, {0, 6}, {width, 116}};
    Image& ribbon = Ui::Box(panel, "Ruban", {.place = place, .sprite = RibbonArt()});
    // The art's height over the ribbon's 116 keeps the ends in proportion: art 232 high gives 2.
    if (ribbon.GetSprite()) ribbon.SetBorderMultiplier(ribbon.GetSprite()->Size().y / 116);
    Label& title =
        Title(ribbon, "Titre", {.text = std::move(text), .size = 64, .smallest = 34, .place = Fill(Ends, 26, Ends, 8)});
    // Never below `width`, because std::clamp needs its upper limit to be at least the lower one.
    const float most = std::max(width, panel.Get<Vorlane::Rect>()->Size().x - Corners);
    // With a width of 600 on a panel of 1000, the limit is 820. A title that prefers 700 would
    // need 932, so the ribbon stops at 820 and the title shrinks.
    ribbon.GetRect().SetWidth(std::clamp(title.PreferredSize().x + 2 * Ends, width, most));
    return title;
}

Button& GameUi::Button(Component& parent, std::string name, const ActionOptions& options) {
    Plate& plate = Panel(parent, std::move(name), options.place, Look(options.tone));
    auto& button = MakeButton(plate, options.sound);
    button.disabledTint = {0.6f, 0.6f, 0.6f};  // opaque, so that nothing behind it shows
    AddCaption(button, options);
    // MakeButton has just added the PressScale, so this must come after it.
    button.Get<PressScale>()->breathes = options.tone == Tone::Gold;
    return button;
}

Label& GameUi::Caption(const Vorlane::Button& button) {
    // The button needs a text caption; one with only an icon has no "Texte" to find.
    return *button.Object().FindDeep("Texte")->Get<Label>();
}

Button& GameUi::CloseButton(Component& parent, Place place) {
    Image& cross = Ui::Box(parent, "Bouton Fermer", {.place = place});
    SkinCloseButton(cross);
    return MakeButton(cross);
}

Button& GameUi::BackButton(Component& parent, Place place) {
    // Having no text, it takes AddCaption's path for a lone icon.
    return Button(parent, "Retour", {.place = place, .icon = Art("Home/back")});
}

InputField& GameUi::Field(Component& parent, std::string name, Place place, std::string placeholder, float size) {
    Plate& frame = Panel(
        parent, "Cadre", place,
        {.top = Color::White, .bottom = Ivory, .edge = Muted, .radius = 32, .depth = 0, .gloss = 0, .shadow = 0.2f});
    InputField& field = Ui::Input(frame, std::move(name), Fill(12, 0, 12, 0), std::move(placeholder));
    // The frame behind the field is its visible background, so the field's own graphic is cleared
    // and its state changes are switched off.
    field.target->SetColor(Color::Clear);
    field.transition = Selectable::Transition::None;
    for (Label* text : {field.label.Get(), field.placeholder.Get()})
        text->Restyle([size](TextStyle& style) { style.size = size; });
    // Only the hint may shrink, at size 40 down to 28.
    field.placeholder->Restyle([size](TextStyle& style) { style.smallest = 0.7f * size; });
    return field;
}

Button& GameUi::MakeButton(Graphic& face, bool sound) {
    // Needed because Panel switches touches off, and a face that ignores them could never be
    // clicked.
    face.SetCatchesTouches(true);
    auto& button = face.AddSibling<Vorlane::Button>();
    button.target = face;
    AddPressFeedback(button, sound);
    return button;
}

void GameUi::AddPressFeedback(Vorlane::Button& button, bool sound) {
    // Call this once per button: it adds a component and a click handler each time.
    button.AddSibling<PressScale>();
    if (sound) button.AlwaysClicked.Add([] { SoundManager::Here().PlaySFX("ClickButtonsExceptGame"); });
}

// Creates the badge at the first text that isn't empty and reuses it afterwards, hiding it for an
// empty text. The position therefore counts only at creation.
void GameUi::Badge(Component& parent, const std::string& text, Vec2 position) {
    SceneObject* badge = parent.Object().Find("Pastille");
    if (text.empty()) {
        if (badge) badge->SetActive(false);
        return;
    }
    if (!badge) {
        // Centred on the parent's upper right corner and moved by `position`. The radius of 24 is
        // half the side, which makes it round.
        const Place place{{1, 1}, {1, 1}, {0.5f, 0.5f}, position, {48, 48}};
        PlateLook look = Look(Tone::Red);
        look.radius = 24, look.line = 4, look.depth = 0, look.gloss = look.shadow = 0;
        Plate& dot = Panel(parent, "Pastille", place, look);
        Text(dot, "Texte", {.size = 32, .smallest = 20, .place = Fill(5, 2, 5, 2)});
        badge = &dot.Object();
    }
    // The badge may have been hidden by an earlier empty text.
    badge->SetActive(true);
    badge->Find("Texte")->Get<Label>()->SetText(text);
}

Plate& GameUi::Versus(Component& parent, Place place) {
    // The radius and letters follow this height, so `place` must give it as a fixed size: 120
    // gives a radius of 60 and letters of 54.
    const float size = place.size.y;
    Plate& sign = Panel(parent, "VS", place,
                        {.top = Color::Hex(0x6A3AA8),
                         .bottom = Color::Hex(0x3B2166),
                         .radius = size / 2,
                         .line = 5,
                         .depth = 0,
                         .gloss = 0,
                         .golden = true});
    Title(sign, "Texte",
          {.text = "VS", .size = 0.45f * size, .place = Fill(14, 14, 14, 18), .color = Color::Hex(0xFFE08A)});
    return sign;
}

void GameUi::CheckMark(Component& parent, Vec2 position, Vec2 share) {
    PlateLook look = Look(Tone::Green);
    look.radius = 33, look.line = 5, look.depth = 0, look.gloss = look.shadow = 0;
    Plate& disc = Panel(parent, "Validation", Around(share, {66, 66}, position), look);
    // A short stroke turned 45 degrees and a long one turned the other way; the offsets bring
    // their lower ends together near (-6, -11), which forms the tick.
    for (auto [turn, length, at] : {std::tuple{45.0f, 18.0f, Vec2(-11, -4)}, {-45.0f, 34.0f, Vec2(5, 1)}}) {
        Image& stroke = Ui::Box(disc, "Trait", {.place = At(Anchor::Centre, {9, length}, at), .radius = 4});
        stroke.Object().SetLocalRotation(Euler(0, 0, turn));
    }
}

void GameUi::Clear(Component& parent) {
    for (SceneObject* child : parent.Object().Children()) child->Destroy();
}

std::string GameUi::GroupDigits(int64_t value) {
    // The namespace is needed: without it the method would call itself.
    return Vorlane::GroupDigits(value);
}

float GameUi::ContrastRatio(Color a, Color b) {
    // The added 0.05 keeps the divisor above zero and limits the ratio to 21, that of white on
    // black.
    const float one = Luminance(a) + 0.05f, other = Luminance(b) + 0.05f;
    return std::max(one, other) / std::min(one, other);
}

Color GameUi::TextOn(Color background) {
    // If both contrast equally, the dark text wins.
    return ContrastRatio(DarkText, background) >= ContrastRatio(Color::White, background) ? DarkText : Color::White;
}

}  // namespace Vorlane
