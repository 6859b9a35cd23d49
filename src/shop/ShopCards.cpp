#include "shop/ShopCards.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "player/CollectionService.h"
#include "shop/ItemLook.h"
#include "shop/ShopItems.h"
#include "ui/GameUi.h"
#include "ui/PressScale.h"
#include "ui/RarityLook.h"

namespace Vorlane {
namespace {

/// Comes in with a little delay after the one before it.
void Appear(Component& card, int order) {
    card.AddSibling<CanvasGroup>();
    card.AddSibling<PopIn>().delay = 0.05f * float(order);
}

Plate& AddCard(Rect& place, const CollectionItem& item, int order) {
    PlateLook look = RarityLook::Plate(item.rarity);
    look.radius = 40;
    Plate& plate = GameUi::Panel(place, "Vitrine " + item.id, Fill(), look);
    plate.SetCatchesTouches(true);
    Appear(plate, order);
    return plate;
}

void AddBadge(Rect& words) {
    Plate& badge = GameUi::Panel(words, "A la une", At(Anchor::TopLeft, {290, 74}),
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

}  // namespace

void ShopCards::AddHero(Rect& place, const CollectionItem& item) {
    const Vec2 room = place.Size();
    Plate& card = AddCard(place, item, 0);
    const float side = std::min(room.y - 70, room.x * 0.46f);
    ItemLook::AddPicture(card, item, At(Anchor::Left, Vec2(side), {44, 4}));
    Rect& words = Ui::Group(card, "Textes", Fill(side + 84, 36, 44, 36));
    AddBadge(words);
    Label& name = GameUi::Title(words, "Nom",
                                {.text = ToUpper(item.Name()),
                                 .size = 66,
                                 .smallest = 38,
                                 .place = FromTop(88, 150),
                                 .align = Align::Left,
                                 .wrap = true});
    const float high = name.PreferredSize().x <= words.Size().x ? 84 : 150;
    name.GetRect().Set(FromTop(88, high));
    GameUi::Text(words, "Rarete",
                 {.text = ItemLook::RarityAndKingdom(item),
                  .size = 40,
                  .place = FromTop(94 + high, 50),
                  .color = RarityLook::Ink(item.rarity),
                  .align = Align::Left});
    GameUi::Text(words, "Description",
                 {.text = item.Description(),
                  .size = 36,
                  .place = Fill(0, 160, 0, 148 + high),
                  .align = Align::Left,
                  .vertical = VerticalAlign::Top,
                  .wrap = true,
                  .bold = false});
    const bool enough = The<Wallet>().BalanceOf(ShopItems::PayFor(item)) >= item.shopPrice;
    ItemLook::AddPrice(words, item, At(Anchor::BottomLeft, {std::min(470.0f, words.Size().x), 146}), enough);
}

void ShopCards::AddPick(Rect& place, const CollectionItem& item) {
    const Vec2 room = place.Size();
    Plate& card = AddCard(place, item, 1);
    const float side = std::min(room.y - 60, room.x * 0.34f);
    ItemLook::AddPicture(card, item, At(Anchor::Left, Vec2(side), {26, 4}));
    Rect& words = Ui::Group(card, "Textes", Fill(side + 50, 26, 26, 22));
    GameUi::Title(words, "Nom",
                  {.text = ToUpper(item.Name()),
                   .size = 46,
                   .smallest = 30,
                   .place = FromTop(0, 76),
                   .align = Align::Left,
                   .wrap = true});
    GameUi::Text(words, "Rarete",
                 {.text = ItemLook::RarityAndKingdom(item),
                  .size = 36,
                  .smallest = 28,
                  .place = FromTop(76, 42),
                  .color = RarityLook::Ink(item.rarity),
                  .align = Align::Left});
    ItemLook::AddPrice(words, item, FromBottom(0, 130));
}

void ShopCards::AddItem(Rect& cell, const CollectionItem& item) {
    constexpr float words = 256;  // below the picture
    Plate& card = AddCard(cell, item, 0);
    const Vec2 room = cell.Size();
    const float side = std::min(room.x - 70, room.y - words - 50);
    ItemLook::AddPicture(card, item, At(Anchor::Top, Vec2(side), {0, -(room.y - words - side) / 2}));
    GameUi::Title(card, "Nom",
                  {.text = ToUpper(item.ShortName()),
                   .size = 46,
                   .smallest = 32,
                   .place = FromBottom(190, 74, 20),
                   .wrap = true});
    constexpr float size = 36, smallest = 30;
    Label& about = GameUi::Text(card, "Royaume",
                                {.text = ItemLook::RarityAndKingdom(item),
                                 .size = size,
                                 .smallest = smallest,
                                 .place = FromBottom(148, 42, 14),
                                 .color = RarityLook::Ink(item.rarity)});
    if (about.PreferredSize().x * smallest / size > about.GetRect().Size().x)
        about.SetText(ToUpper(CollectionCatalog::RarityName(item.rarity)));
    if (!ShopItems::IsOwned(The<CollectionService>().Current(), item)) {
        ItemLook::AddPrice(card, item, FromBottom(30, 114, 20));
        return;
    }
    Plate& badge = GameUi::Hollow(card, "Possede", FromBottom(30, 114, 20));
    GameUi::Title(badge, "Texte",
                  {.text = Texts::Get("Shop_OwnedLabel", "POSSÉDÉ"),
                   .size = 42,
                   .place = Fill(20, 6, 20, 0),
                   .color = GameUi::Positive});
}

}  // namespace Vorlane
