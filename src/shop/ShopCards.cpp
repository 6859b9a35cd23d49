/*
 * Draws one shop item as a card: a plate in the colour of its rarity, the picture on a stage with
 * rays, and a dark ground with the texts and the price. AddHero and AddItem first call AddPlate,
 * whose Card carries the plate and its border measures into AddWide or AddUpright. These add the
 * stage, then the ground, then the texts on it. Many positions are computed from the size of the
 * place or of a group, so a place needs its final size before it is passed in. A card doesn't
 * follow later changes; its caller builds a new one.
 */
#include "shop/ShopCards.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "player/CollectionService.h"
#include "shop/ItemLook.h"
#include "shop/ShopItems.h"
#include "ui/GameUi.h"
#include "ui/PopIn.h"
#include "ui/RarityLook.h"

namespace Vorlane {
namespace {

constexpr Color Ground = Color::Hex(0x0D1424);
constexpr float Narrow = 420;  // narrower cards have no space for the kingdom
constexpr float Line = 6;

// The plate and the measures that both layouts share, so that picture and text stay inside the
// same border.
struct Card {
    Plate& plate;
    float rim;  // width of the border around the content
    // The border at the bottom, which is wider than `rim` by the depth of the plate.
    float foot;
    float radius;  // corner radius inside the border
};

// A legendary plate has a golden border, which takes 14 units more. With a line of 6, its rim is
// 20 and its inner radius 20; for another rarity they are 6 and 34.
Card AddPlate(Rect& place, const CollectionItem& item, int order) {
    PlateLook look = RarityLook::Plate(item.rarity);
    look.radius = 40;
    look.golden = item.rarity == CollectionRarity::Legendary;
    Plate& plate = GameUi::Panel(place, "Vitrine " + item.id, Fill(), look);
    plate.SetCatchesTouches(true);
    plate.AddSibling<CanvasGroup>();
    plate.AddSibling<PopIn>().delay = 0.05f * float(order);
    const float rim = look.line + (look.golden ? 14 : 0);
    return {plate, rim, rim + look.depth, look.radius - rim};
}

/// Rays behind the item, and its shadow on the ground.
void AddStage(Plate& plate, const CollectionItem& item, Place place) {
    // The mask is needed because the square for the rays is sized by the diagonal. On a stage of
    // 400 by 300 the diagonal is 500 and the square 360, which is higher than the stage.
    Rect& stage = Ui::Group(plate, "Scene", place);
    stage.AddSibling<RectMask>();
    const Vec2 room = stage.Size();
    auto& rays = Ui::Group(stage, "Rayons", At(Anchor::Centre, Vec2(0.72f * Length(room)))).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, 0.28f));
    // The tighter direction decides: on 400 by 300, the smaller of 344 and 252. The shadow is then
    // 50 high and centred 116 below the middle, so it overlaps the lower edge of the picture,
    // which is added after it and covers it.
    const float side = std::min(0.86f * room.x, 0.84f * room.y);
    Ui::Box(stage, "Ombre",
            {.place = At(Anchor::Centre, {0.9f * side, 0.2f * side}, {0, -0.46f * side}),
             .color = Color(0, 0, 0, 0.5f),
             .sprite = Ui::SoftGlow()});
    ItemLook::AddPicture(stage, item, At(Anchor::Centre, Vec2(side), {0, 0.02f * side}));
}

/// The dark area for text in the lower part of the card, `high` units high. Its lower corners follow the card's.
Rect& AddGroundBelow(const Card& card, float high) {
    // `high` counts from the plate's outer edge, not from the foot, so the same number serves as
    // the lower border of the stage in AddUpright and the two meet without a gap.
    const Place place = Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, card.foot}, {-2 * card.rim, high - card.foot}};
    Rect& words = Ui::Group(card.plate, "Textes", place);
    Ui::Box(words, "Fond", {.color = Ground, .radius = card.radius});
    // Covers the rounded upper corners, so that the ground meets the picture in a straight edge.
    // The 40 is the plate's outer radius, and the inner one is never larger.
    Ui::Box(words, "Fond haut", {.place = Fill(0, 40, 0, 0), .color = Ground});
    return words;
}
// The same for the right side of the card, `wide` units from the plate's right edge. The foot is
// wider than the rim, so the area is moved up by half the difference: with a foot of 30 and a rim
// of 20 it moves by 5 and keeps 30 free below and 20 above.
Rect& AddGroundBeside(const Card& card, float wide) {
    const Place place = Place{
        {1, 0}, {1, 1}, {1, 0.5f}, {-card.rim, (card.foot - card.rim) / 2}, {wide - card.rim, -card.foot - card.rim}};
    Rect& words = Ui::Group(card.plate, "Textes", place);
    Ui::Box(words, "Fond", {.color = Ground, .radius = card.radius});
    Ui::Box(words, "Fond gauche", {.place = Fill(0, 0, 40, 0), .color = Ground});
    return words;
}

/// "ÉPIQUE · BellAkwa", with the rarity in its own colour. The kingdom is left out if there is no space.
void AddOrigin(Rect& words, const CollectionItem& item, Place place, float size, Align align, bool withKingdom) {
    Rect& row = Ui::Group(words, "Origine", place);
    Label& rarity = GameUi::Title(row, "Rarete",
                                  {.text = ToUpper(CollectionCatalog::RarityName(item.rarity)),
                                   .size = size,
                                   .color = RarityLook::Ink(item.rarity),
                                   .align = align});
    // Without a kingdom, the rarity keeps the whole row and its own alignment.
    if (!withKingdom || item.origin == Kingdom::Inconnu) return;
    Label& kingdom = GameUi::Text(row, "Royaume",
                                  {.text = "· " + Kingdoms::Name(item.origin), .size = 0.94f * size, .smallest = 28});
    const float gap = 0.1f * size, first = rarity.PreferredSize().x + 4, second = kingdom.PreferredSize().x + 4;
    // Centres the two labels as one group. In a row of 500, with widths of 200 and 150 and a gap
    // of 4, the group starts at 73 and the kingdom at 277. In a row of 340 the start would be -7,
    // so the kingdom is removed before the rarity has been moved.
    const float left = align == Align::Left ? 0 : (row.Size().x - first - gap - second) / 2;
    if (left < 0 || left + first + gap + second > row.Size().x) return kingdom.Object().Destroy();
    const auto part = [](float from, float wide) { return Place{{0, 0}, {0, 1}, {0, 0.5f}, {from, 0}, {wide, 0}}; };
    rarity.GetRect().Set(part(left, first));
    kingdom.GetRect().Set(part(left + first + gap, second));
}

// An item that stacks keeps its price however many the player has, as IsOwned is false for it.
void AddPriceOrOwned(Rect& words, const CollectionItem& item, Place place, bool golden = false) {
    if (!ShopItems::IsOwned(The<CollectionService>().Current(), item)) {
        ItemLook::AddPrice(words, item, place, golden);
        return;
    }
    Plate& badge = GameUi::Hollow(words, "Possede", place);
    GameUi::Title(badge, "Texte",
                  {.text = Texts::Get("Shop_OwnedLabel", "POSSÉDÉ"),
                   .size = 42,
                   .place = Fill(20, 6, 20, 0),
                   .color = GameUi::Positive});
}

// The text area is 250 high above the foot. From its top, the name takes 14 to 76, the origin 76
// to 122 and the price 126 to 234. A narrow card has 38 more, because its name may wrap onto a
// second line, and it leaves out the kingdom.
void AddUpright(const Card& card, const CollectionItem& item, Vec2 room) {
    const bool narrow = room.x < Narrow;
    const float high = card.foot + (narrow ? 288 : 250), price = narrow ? 96 : 108, edge = narrow ? 8 : 16;
    AddStage(card.plate, item, Fill(card.rim, high, card.rim, card.rim));
    Rect& words = AddGroundBelow(card, high);
    Ui::Box(words, "Trait", {.place = FromTop(0, Line), .color = RarityLook::Ink(item.rarity) * 0.85f});
    GameUi::Title(words, "Nom",
                  {.text = ToUpper(item.ShortName()),
                   .size = narrow ? 42.0f : 50.0f,
                   .smallest = 30,
                   .place = FromTop(Line + 8, narrow ? 104 : 62, edge),
                   .wrap = narrow});
    AddOrigin(words, item, FromBottom(edge + price + 4, 46, edge), 40, Align::Centre, !narrow);
    AddPriceOrOwned(words, item, FromBottom(edge, price, edge));
}

// `corner` is the offset from the parent's top left. The radius is half the height, which makes
// the ends round.
void AddBadge(Component& parent, Vec2 corner) {
    Plate& badge = GameUi::Panel(parent, "A la une", At(Anchor::TopLeft, {290, 74}, corner),
                                 {.top = Color::Hex(0xF2503A),
                                  .bottom = Color::Hex(0xD8352C),
                                  .edge = Color::Hex(0x8A1717),
                                  .radius = 37,
                                  .line = 5,
                                  .depth = 6,
                                  .gloss = 0,
                                  .shadow = 0});
    GameUi::Title(badge, "Texte",
                  {.text = Texts::Get("Shop_FeaturedBadge", "À LA UNE"), .size = 40, .place = Fill(20, 10, 20, 4)});
}

/// Text beside the picture: name, origin, description if there is space, price.
void AddWide(const Card& card, const CollectionItem& item, Vec2 room, bool hero) {
    // A low card gives the words more of the width, takes the short name and uses a smaller price
    // and smaller edges.
    const bool low = room.y < (hero ? 480 : 420);
    const float wide = (low ? 0.62f : 0.5f) * room.x, price = low ? 116 : 140, edge = low ? 22 : hero ? 40 : 30;
    AddStage(card.plate, item, Fill(card.rim, card.foot, wide, card.rim));
    Rect& ground = AddGroundBeside(card, wide);
    Ui::Box(
        ground, "Trait",
        {.place = Place{{0, 0}, {0, 1}, {0, 0.5f}, {0, 0}, {Line, 0}}, .color = RarityLook::Ink(item.rarity) * 0.85f});
    Rect& words = Ui::Group(ground, "Lignes", Fill(edge, low ? 16 : edge - 10, edge, low ? 12 : edge - 6));
    float top = 0;
    if (hero && low)
        AddBadge(card.plate, {card.rim + 16, -card.rim - 16});  // over the picture: the words need the room
    // The badge is 74 high, so the name starts 16 below it.
    if (hero && !low) AddBadge(words, {0, 0}), top = 90;
    const float size = low ? (hero ? 56 : 46) : room.x < 1100 && !hero ? 54 : 64;
    // Placed at the height of two lines for now; the final height needs the measured width of the
    // text.
    Label& name = GameUi::Title(words, "Nom",
                                {.text = ToUpper(low ? item.ShortName() : item.Name()),
                                 .size = size,
                                 .smallest = low ? 30.0f : 38.0f,
                                 .place = FromTop(top, 2.3f * size),
                                 .align = Align::Left,
                                 .wrap = true});
    const bool oneLine = name.PreferredSize().x <= words.Size().x;
    const float most = words.Size().y - top - price - 54;  // 54 for the origin line below
    // The name gets one or two lines, but no more than the origin and the price leave, and at
    // least one line. With 400 units, a badge, size 64 and a price of 140, two lines would need
    // 147 but only 116 are free. The origin then ends at 260, exactly where the price begins.
    const float high = std::min((oneLine ? 1.3f : 2.3f) * size, std::max(most, 1.3f * size));
    name.GetRect().Set(FromTop(top, high));
    top += high + 4;
    AddOrigin(words, item, FromTop(top, 50), low ? 38 : 42, Align::Left, true);
    top += 60;
    // The description is left out unless more than 50 units remain above the price. In the example
    // above, nothing remains.
    if (const float left = words.Size().y - top - price - 14; left > 50) {
        Label& text = GameUi::Text(words, "Description",
                                   {.text = item.Description(),
                                    .size = 36,
                                    .smallest = 30,
                                    .place = FromTop(top, left),
                                    .align = Align::Left,
                                    .vertical = VerticalAlign::Top,
                                    .wrap = true,
                                    .bold = false});
        // Measured at the width of the column, so that only a text too long for its space gets an
        // ellipsis.
        if (text.PreferredSize(words.Size().x).y > left)
            text.Restyle([](TextStyle& style) { style.overflow = Overflow::Ellipsis; });
    }
    AddPriceOrOwned(words, item, FromBottom(0, price), hero);
}

}  // namespace

// The hero uses the wide layout whatever the shape of its place, and appears without delay.
void ShopCards::AddHero(Rect& place, const CollectionItem& item) {
    AddWide(AddPlate(place, item, 0), item, place.Size(), true);
}

// A place of 900 by 500 gets the wide layout, as 900 is more than 800; one of 700 by 500 gets the
// upright one.
void ShopCards::AddItem(Rect& place, const CollectionItem& item, int order) {
    const Vec2 room = place.Size();
    const Card card = AddPlate(place, item, order);
    if (room.x > 1.6f * room.y)
        AddWide(card, item, room, false);
    else
        AddUpright(card, item, room);
}

}  // namespace Vorlane
