/*
 * Builds the pieces that the tournament screens share: the frame around a page, crests, and the
 * small rows, badges and chips that are as wide as their text. Those last ones are created with a
 * provisional width, measured through their label's PreferredSize and then resized. AddMoney and
 * AddChip return the final width, so that a caller can put the next element beside it. The
 * functions keep no state between calls.
 */
#include "cups/CupLook.h"

#include "player/DataManager.h"
#include "ui/ClubCrest.h"
#include "ui/CpuCrest.h"
#include "ui/Window.h"

namespace Vorlane {

bool CupLook::IsWide(const Rect& page) {
    // The comparison is strict: a 2400 by 1080 page is wide (2400 > 1620), while a page of exactly
    // 3:2 gets the narrow layout.
    return page.Size().x > 1.5f * page.Size().y;
}

float CupLook::SideMargin(const Rect& page) {
    return page.Size().x > 2000 ? 96 : 56;
}

Label& CupLook::AddFrame(Window& window, Rect& page, const std::string& title) {
    constexpr float Beyond = 200;  // covers the screen outside the safe area, too
    Image& ground =
        Ui::Box(page, "Fond", {.place = Fill(-Beyond), .color = GameUi::Background, .catchesTouches = true});
    // Without the poster the plain ground stays. With it, EnvelopParent covers the whole ground
    // and lets the excess stick out, so the picture keeps its proportions.
    if (const auto poster = MatchUi::Art("Tournaments/exhibition_champions"))
        Ui::Box(ground, "Illustration", {.sprite = poster})
            .AddSibling<AspectFitter>(poster->Size().x / poster->Size().y, AspectFitter::EnvelopParent);
    auto& veil = Ui::Group(ground, "Voile").AddSibling<Shade>();
    veil.top = Color::Hex(0x0C3442, 0.9f);
    veil.middle = Color::Hex(0x1B5560, 0.84f);
    veil.bottom = Color::Hex(0x061A22, 0.94f);
    veil.SetCatchesTouches(false);

    const float side = SideMargin(page);
    GameUi::CloseButton(page, At(Anchor::TopRight, Vec2(CrossSize), {-side, -24})).Clicked.Add(&window, &Window::Close);
    return GameUi::Title(page, "Titre",
                         {.text = title,
                          .size = 82,
                          .place = Place{{0, 1}, {1, 1}, {0, 1}, {side, -14}, {-2 * side - 460, 92}},
                          .color = GameUi::Gold,
                          .align = Align::Left});
}

std::shared_ptr<Sprite> CupLook::Crest(int team) {
    // Both signs are accepted: -3 is passed on as it is, and 7 becomes -1007. Zero falls through
    // to the player's club, which gives null while there is no profile.
    if (team != 0) return CpuCrest::Get(team < 0 ? team : -1000 - team);
    const ProfileData* profile = The<DataManager>().ProfilActu();
    return profile ? ClubCrest(profile->idEquipe) : nullptr;
}

float CupLook::AddMoney(Component& parent, Currency currency, int amount, float size, Place place) {
    const float icon = 1.25f * size;
    Rect& row = Ui::Group(parent, currency == Currency::Pieces ? "Gain pieces" : "Gain billets", place);
    Ui::Box(row, "Logo", {.place = At(Anchor::Left, Vec2(icon)), .sprite = Amount::Icon(currency), .keepAspect = true});
    // The negative right inset lets the label reach 400 past the row, whose real width is known
    // only after the text has been measured.
    Label& text = GameUi::Title(row, "Montant",
                                {.text = GameUi::GroupDigits(amount),
                                 .size = size,
                                 .place = Fill(icon + 10, 0, -400, 0),
                                 .color = Amount::Ink(currency),
                                 .align = Align::Left});
    // At size 40 the icon is 50 wide and the text begins at 60, so an amount 90 wide makes a row
    // of 150.
    const float width = icon + 10 + text.PreferredSize().x;
    row.SetWidth(width);
    return width;
}

PlateLook CupLook::BadgeLook(Tone tone) {
    PlateLook look = GameUi::Look(tone);
    look.radius = 29, look.line = 5, look.depth = 0, look.gloss = look.shadow = 0;
    return look;
}

Plate& CupLook::AddBadge(Component& parent, const std::string& text, Place place, const PlateLook& look, Color ink) {
    Plate& badge = GameUi::Panel(parent, "Pastille " + text, place, look);
    Label& label = GameUi::Text(badge, "Texte", {.text = text, .size = 36, .place = Fill(8, 2, 8, 2), .color = ink});
    badge.GetRect().SetWidth(label.PreferredSize().x + 52);
    return badge;
}

float CupLook::AddChip(Component& parent, const char* icon, const std::string& text, Vec2 position) {
    Plate& chip = GameUi::Hollow(parent, text, At(Anchor::Left, {100, 76}, position), 38, 0);
    Ui::Box(chip, "Logo",
            {.place = At(Anchor::Left, {56, 56}, {20, 0}),
             .sprite = MatchUi::Art(std::string("Tournaments/icon_") + icon),
             .keepAspect = true});
    Label& label =
        GameUi::Text(chip, "Texte", {.text = text, .size = 38, .place = Fill(88, 0, 12, 0), .align = Align::Left});
    // The 88 on the left hold the icon (20 + 56) and a gap of 12; the other 28 are the label's
    // right inset of 12 and 16 to spare.
    const float width = label.PreferredSize().x + 116;
    chip.GetRect().SetWidth(width);
    return width;
}

}  // namespace Vorlane
