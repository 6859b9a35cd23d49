#include "shop/ShopWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Calendar.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "player/CollectionService.h"
#include "player/Wallet.h"
#include "shop/ItemLook.h"
#include "shop/ShopItems.h"
#include "ui/Countdown.h"
#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/List.h"
#include "ui/PressScale.h"
#include "ui/RarityLook.h"

namespace Vorlane {
namespace {

constexpr float RailWidth = 352, ShelfHeight = 126, ShelfStep = 144, Gap = 32;

PlateLook ShelfLook(bool chosen) {
    PlateLook look{.radius = 30, .depth = 8, .gloss = 0.2f, .shadow = 0, .golden = chosen};
    if (!chosen) return look;
    look.top = Color::Hex(0x3FA6A6), look.bottom = Color::Hex(0x1F6670);
    return look;
}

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

}  // namespace

void ShopWindow::OnStarted() {
    The<Wallet>().Changed.Add(this, &ShopWindow::MoneyOrOwnershipChanged);
    The<CollectionService>().Changed.Add(this, &ShopWindow::MoneyOrOwnershipChanged);
    Windows::Changed().Add(this, &ShopWindow::MoneyOrOwnershipChanged);
    The<Wallet>().Refresh();
    The<CollectionService>().EnsureLoaded();
}

void ShopWindow::Build(Rect& page) {
    const int before = current;
    AddRail(page);
    content = Ui::Group(page, "Contenu", Fill(RailWidth + Gap, 0, 0, 0));
    const bool skins = About() == "skins" && shelves.size() > 1;
    Choose(before >= 0 ? before : int(skins));
}

// --- the shelves ---

void ShopWindow::AddRail(Rect& page) {
    shelves = {{.featured = true}};
    for (const CollectionSpace space : ShopItems::Shelves()) shelves.push_back({.space = space});
    Plate& ground = GameUi::Hollow(page, "Rayons", Place{{0, 0}, {0, 1}, {0, 0.5f}, {0, 0}, {RailWidth, 0}});
    ground.SetLook({.top = Color::Hex(0x08222B),
                    .bottom = Color::Hex(0x0A2630),
                    .radius = 40,
                    .depth = 0,
                    .gloss = 0,
                    .shadow = 0});
    ScrollView& view = Ui::Scroll(ground, "Defilement", Fill(10, 10, 10, 10));
    view.content->SetHeight(ShelfStep * float(shelves.size()) + 6);
    for (size_t i = 0; i < shelves.size(); ++i) AddShelf(*view.content, shelves[i], 12 + ShelfStep * float(i));
}

void ShopWindow::AddShelf(Rect& column, Shelf& shelf, float top) {
    const std::string name = shelf.featured ? Texts::Get("Shop_Tab_Featured", "À LA UNE")
                                            : ToUpper(CollectionCatalog::SpaceName(shelf.space));
    Plate& face = GameUi::Panel(column, "Rayon " + name,
                                Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -top}, {-20, ShelfHeight}}, ShelfLook(false));
    face.SetCatchesTouches(true);
    const Place picture = At(Anchor::Left, {78, 78}, {20, 4});
    if (shelf.featured)
        Ui::Box(face, "Image", {.place = picture, .sprite = GameUi::Art("Home/tab_boutique"), .keepAspect = true});
    else
        ItemPicture::Add(face, *ShopItems::On(shelf.space).front(), picture);
    shelf.caption =
        GameUi::Title(face, "Texte", {.text = name, .size = 42, .smallest = 26, .place = Fill(106, 14, 18, 6)});
    shelf.face = face;
    auto& button = face.AddSibling<Button>();
    button.transition = Selectable::Transition::None;
    GameUi::Feel(button);
    button.Clicked.Add(this, [this, index = int(&shelf - shelves.data())] {
        if (index != current) Choose(index);
    });
}

void ShopWindow::Choose(int index) {
    current = std::clamp(index, 0, int(shelves.size()) - 1);
    for (int i = 0; i < int(shelves.size()); ++i) {
        shelves[size_t(i)].face->SetLook(ShelfLook(i == current));
        shelves[size_t(i)].caption->SetColor(i == current ? GameUi::Gold : Color::White);
    }
    ShowContent();
}

// --- what stands on them ---

std::string ShopWindow::WhatMatters() const {
    const WalletState& wallet = The<Wallet>().Current();
    std::string all = std::to_string(wallet.pieces) + " " + std::to_string(wallet.billets);
    for (const ItemCount& item : The<CollectionService>().Current().items)
        if (const CollectionItem* known = CollectionCatalog::Find(item.id); known && known->ForSale())
            all += " " + item.id;
    return all;
}

/// Nothing moves under a purchase, or without a reason.
void ShopWindow::MoneyOrOwnershipChanged() {
    if (!content || Closing() || Windows::Top() != this || shownFor == WhatMatters()) return;
    ShowContent();
}

void ShopWindow::ShowContent() {
    shownFor = WhatMatters();
    for (SceneObject* old : content->Object().Children()) old->Destroy();
    const Shelf& shelf = shelves[size_t(current)];
    if (shelf.featured)
        AddFeatured();
    else
        AddItems(shelf.space);
}

void ShopWindow::AddFeatured() {
    const auto picks = ShopItems::DailyPicks(The<CollectionService>().Current(), Calendar::Now());
    if (picks.empty()) return AddEmptyFront();
    constexpr float foot = 62;
    const Vec2 room = content->Size();
    const bool tall = room.x < 1.9f * room.y;
    Rect& front = Ui::Group(*content, "Vitrine", Fill(0, foot, 0, 0));
    const bool alone = picks.size() == 1;
    const float share = alone ? 1 : tall ? 0.57f : 0.61f;
    AddHero(Ui::Group(front, "Une", tall ? Share(0, 1 - share, 1, 1) : Share(0, 0, share, 1)), *picks[0]);
    for (size_t i = 1; i < picks.size(); ++i) {
        const float a = float(i - 1) / float(picks.size() - 1), b = float(i) / float(picks.size() - 1);
        Place place = tall ? Share(a, 0, b, 1 - share) : Share(share, 1 - b, 1, 1 - a);
        const float half = picks.size() > 2 ? Gap / 2 : 0, side = i == 1 ? -half / 2 : half / 2;
        place.size = tall ? Vec2(-half, -Gap) : Vec2(-Gap, -half);
        place.position = tall ? Vec2(side, -Gap / 2) : Vec2(Gap / 2, -side);
        AddPick(Ui::Group(front, "Autre " + std::to_string(i), place), *picks[i]);
    }
    Label& left = GameUi::Text(*content, "Compte a rebours",
                               {.size = 38, .place = At(Anchor::Bottom, {1100, 46}), .color = GameUi::Muted});
    auto& clock = left.AddSibling<Countdown>();
    clock.Start(ShopItems::UntilRenewal(Calendar::Now()),
                [](std::string time) { return Texts::Get("Shop_Renews", "Nouvelle sélection dans {0}", {time}); });
    clock.Ended.Add(this, &ShopWindow::ShowContent);
}

void ShopWindow::AddHero(Rect& place, const CollectionItem& item) {
    const Vec2 room = place.Size();
    Plate& card = AddCard(place, item, 0);
    const float side = std::min(room.y - 70, room.x * 0.46f);
    ItemLook::AddPicture(card, item, At(Anchor::Left, Vec2(side), {44, 4}));
    Rect& words = Ui::Group(card, "Textes", Fill(side + 84, 36, 44, 36));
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
    const auto line = [](float top, float high) { return Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -top}, {0, high}}; };
    Label& name = GameUi::Title(words, "Nom",
                                {.text = ToUpper(item.Name()),
                                 .size = 66,
                                 .smallest = 38,
                                 .place = line(88, 150),
                                 .align = Align::Left,
                                 .wrap = true});
    const float high = name.PreferredSize().x <= words.Size().x ? 84 : 150;
    name.GetRect().Set(line(88, high));
    GameUi::Text(words, "Rarete",
                 {.text = ItemLook::RarityAndKingdom(item),
                  .size = 40,
                  .place = line(94 + high, 50),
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

void ShopWindow::AddPick(Rect& place, const CollectionItem& item) {
    const Vec2 room = place.Size();
    Plate& card = AddCard(place, item, 1);
    const float side = std::min(room.y - 60, room.x * 0.34f);
    ItemLook::AddPicture(card, item, At(Anchor::Left, Vec2(side), {26, 4}));
    Rect& words = Ui::Group(card, "Textes", Fill(side + 50, 26, 26, 22));
    GameUi::Title(words, "Nom",
                  {.text = ToUpper(item.Name()),
                   .size = 46,
                   .smallest = 30,
                   .place = Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, 0}, {0, 60}},
                   .align = Align::Left});
    GameUi::Text(words, "Rarete",
                 {.text = ItemLook::RarityAndKingdom(item),
                  .size = 36,
                  .smallest = 28,
                  .place = Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -62}, {0, 42}},
                  .color = RarityLook::Ink(item.rarity),
                  .align = Align::Left});
    ItemLook::AddPrice(words, item, Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 130}});
}

void ShopWindow::AddEmptyFront() {
    const std::string words =
        ShopItems::AnyPicks()
            ? Texts::Get("Shop_AllOwned", "Tu possèdes déjà tout ce qui est en vente. Reviens demain !")
            : Texts::Get("Shop_NothingYet", "Les premiers skins arrivent bientôt dans la vitrine.");
    Plate& box = GameUi::Panel(*content, "État de la vitrine", Fill(0, 20, 0, 0), {.radius = 42});
    GameUi::Fabric(box);
    Ui::Box(box, "Collection",
            {.place = At(Anchor::Top, {230, 230}, {0, -60}),
             .sprite = GameUi::Art("Home/tab_collection"),
             .keepAspect = true});
    GameUi::Text(box, "Vitrine vide",
                 {.text = words, .size = 46, .place = At(Anchor::Centre, {1100, 140}, {0, -20}), .wrap = true});
    if (!Windows::Exists("collection")) return;
    GameUi::Button(box, "Voir ma collection",
                   {.text = Texts::Get("Shop_ViewCollection", "VOIR MA COLLECTION"),
                    .tone = Tone::Gold,
                    .place = At(Anchor::Bottom, {780, 146}, {0, 50})})
        .Clicked.Add([] { Windows::Open("collection"); });
}

/// A short shelf shows its things large.
void ShopWindow::AddItems(CollectionSpace space) {
    const auto items = ShopItems::On(space);
    const Vec2 room = content->Size(), gap{26, 26};
    const float columns = std::clamp(float(items.size()), 3.0f, std::floor((room.x + gap.x) / (330 + gap.x)));
    const float wide = std::min(480.0f, (room.x - gap.x * (columns - 1)) / columns);
    const bool oneRow = float(items.size()) <= columns;
    const float high = oneRow ? std::min(room.y - 14, wide * 1.5f) : 470;
    auto& list =
        Ui::List<const CollectionItem*>(*content, {.cell = {wide, high}, .gap = gap, .columns = int(columns)},
                                        [](Rect& cell, const CollectionItem* const& item) { FillItem(cell, *item); });
    list.SetItems(items);
}

void ShopWindow::FillItem(Rect& cell, const CollectionItem& item) {
    constexpr float words = 236;  // below the picture
    Plate& card = AddCard(cell, item, 0);
    const Vec2 room = cell.Size();
    const float side = std::min(room.x - 70, room.y - words - 50);
    ItemLook::AddPicture(card, item, At(Anchor::Top, Vec2(side), {0, -(room.y - words - side) / 2}));
    const auto line = [](float bottom, float high) {
        return Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, bottom}, {-40, high}};
    };
    GameUi::Title(card, "Nom", {.text = ToUpper(item.ShortName()), .size = 46, .smallest = 28, .place = line(192, 54)});
    GameUi::Text(card, "Royaume",
                 {.text = ItemLook::RarityAndKingdom(item),
                  .size = 36,
                  .smallest = 26,
                  .place = line(150, 42),
                  .color = RarityLook::Ink(item.rarity)});
    if (!ShopItems::IsOwned(The<CollectionService>().Current(), item)) {
        ItemLook::AddPrice(card, item, line(30, 114));
        return;
    }
    Plate& badge = GameUi::Hollow(card, "Possede", line(30, 114));
    GameUi::Title(badge, "Texte",
                  {.text = Texts::Get("Shop_OwnedLabel", "POSSÉDÉ"),
                   .size = 42,
                   .place = Fill(20, 6, 20, 0),
                   .color = GameUi::Positive});
}

}  // namespace Vorlane
