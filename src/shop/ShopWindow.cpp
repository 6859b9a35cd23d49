/*
 * Shows the shop as a rail of shelves on the left and the chosen shelf's items on the right. Build
 * creates both and calls Choose, which marks the shelf and lets ShowContent fill the right side.
 * Changes of the wallet, the collection or the open windows arrive in UpdateContent, which
 * compares CurrentState with the state last shown. It then redraws the items, or the whole page if
 * the list of shelves is different. `current` is an index into `shelves`, where the featured page
 * is always 0, and -1 means that no shelf is chosen yet.
 */
#include "shop/ShopWindow.h"

#include <algorithm>
#include <ranges>

#include "base/Calendar.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "player/CollectionService.h"
#include "player/Wallet.h"
#include "shop/ShopCards.h"
#include "shop/ShopItems.h"
#include "ui/Countdown.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/Landmarks.h"
#include "ui/List.h"

namespace Vorlane {
namespace {

// The step is the height of a shelf button plus 18 units of space.
constexpr float RailWidth = 352, ShelfHeight = 126, ShelfStep = 144, Gap = 32;

PlateLook ShelfLook(bool chosen) {
    PlateLook look{.radius = 30, .depth = 8, .gloss = 0.2f, .shadow = 0, .golden = chosen};
    if (!chosen) return look;
    look.top = Color::Hex(0x3FA6A6), look.bottom = Color::Hex(0x1F6670);
    return look;
}

/// Moves the sides that aren't at the parent's border inwards, so that neighbours are one gap apart.
Place WithGaps(Place place) {
    // Each inner side gives up half a gap. A left part that ends at 0.61 of the width becomes 16
    // narrower and its centre moves 8 to the left, so its outer edge stays where it was.
    const auto inset = [](bool inside) { return inside ? Gap / 2 : 0.0f; };
    const Vec2 low(inset(place.anchorMin.x > 0), inset(place.anchorMin.y > 0));
    const Vec2 high(inset(place.anchorMax.x < 1), inset(place.anchorMax.y < 1));
    place.size = -low - high;
    place.position = (low - high) / 2.0f;
    return place;
}

/// The first item gets most of the featured page; the others share the rest, beside it or, on a tall screen, below it.
Place FeaturedPlace(size_t index, size_t count, bool tall) {
    // Made for up to three items, the default count of DailyPicks. With three on a wide screen,
    // the second takes the upper half of the right column and the third the lower half, as shares
    // count from the bottom. With two, the second takes the whole column.
    if (count == 1) return Fill();
    const float most = tall ? 0.57f : 0.61f;
    if (index == 0) return WithGaps(tall ? Share(0, 1 - most, 1, 1) : Share(0, 0, most, 1));
    const float from = index == 2 ? 0.5f : 0, to = index == 1 && count == 3 ? 0.5f : 1;
    return WithGaps(tall ? Share(from, 0, to, 1 - most) : Share(most, 1 - to, 1, 1 - from));
}

/// One row, or two on a tall screen. The first item, the most valuable, gets any space left over.
Place ShelfPlace(int index, int count, bool tall) {
    // Five items on a tall screen make two rows of three cells with one spare. The first item
    // covers cells 0 and 1, the second goes to cell 2 and the third to cell 3, which starts the
    // lower row.
    const int rows = tall && count > 1 ? 2 : 1, columns = (count + rows - 1) / rows, spare = rows * columns - count;
    const int cell = index == 0 ? 0 : index + spare, wide = index == 0 ? 1 + spare : 1;
    const Vec2 step = 1.0f / Vec2(columns, rows), from = step * Vec2(cell % columns, rows - 1 - cell / columns);
    Place place = Share(from.x, from.y, from.x + step.x * float(wide), from.y + step.y);
    place.size = Vec2(-Gap);
    return place;
}

// A room can count as tall though it is wider than high: 1500 by 900 does, as 1500 is less than
// 1710.
bool IsTall(Vec2 room) {
    return room.x < 1.9f * room.y;
}

}  // namespace

// The handlers are added before the requests, so that no answer can arrive unheard.
void ShopWindow::OnStarted() {
    The<Wallet>().Changed.Add(this, &ShopWindow::UpdateContent);
    The<CollectionService>().Changed.Add(this, &ShopWindow::UpdateContent);
    Windows::Changed().Add(this, &ShopWindow::UpdateContent);
    The<Wallet>().Refresh();
    The<Wallet>().ReadShopPrices();
    The<CollectionService>().EnsureLoaded();
}

void ShopWindow::Build(Rect& page) {
    // A rebuild after a resize returns to the shelf the player was on. On the first build, the
    // item the window was opened with decides.
    const int before = current;
    AddRail(page);
    content = Ui::Group(page, "Contenu", Fill(RailWidth + Gap, 0, 0, 0));
    Choose(before >= 0 ? before : ShelfOf(CollectionCatalog::Find(Subject())));
    rail->ShowRow(size_t(current), shelves.size());
}

// --- the shelves ---

void ShopWindow::AddRail(Rect& page) {
    // The list is completed before the first call of AddShelf. AddShelf works out its index from
    // the address of the shelf, and adding to the vector later could move the shelves.
    shelves = {{.featured = true}};
    for (const CollectionSpace space : ShopItems::Shelves()) shelves.push_back({.space = space});
    Plate& ground = GameUi::Hollow(page, "Rayons", Place{{0, 0}, {0, 1}, {0, 0.5f}, {0, 0}, {RailWidth, 0}}, 40);
    ScrollView& view = Ui::Scroll(ground, "Defilement", Fill(10, 10, 10, 10));
    FadingListEdge::Add(view);
    rail = view;
    // The last button ends 6 units before 144 times the number of shelves, so the 6 added here
    // leave 12 below it, as much as above the first.
    view.content->SetHeight(ShelfStep * float(shelves.size()) + 6);
    for (size_t i = 0; i < shelves.size(); ++i) AddShelf(*view.content, shelves[i], 12 + ShelfStep * float(i));
}

// A shelf shows the picture of its first item, which exists because Shelves leaves out empty ones.
void ShopWindow::AddShelf(Rect& column, Shelf& shelf, float top) {
    const std::string name = shelf.featured ? Texts::Get("Shop_Tab_Featured", "À LA UNE")
                                            : ToUpper(CollectionCatalog::SpaceName(shelf.space));
    Plate& face = GameUi::Panel(column, "Rayon " + name, FromTop(top, ShelfHeight, 10), ShelfLook(false));
    face.SetCatchesTouches(true);
    const Place picture = At(Anchor::Left, {52, 52}, {24, 4});
    if (shelf.featured)
        Ui::Box(face, "Image", {.place = picture, .sprite = GameUi::Art("Home/tab_boutique"), .keepAspect = true});
    else
        ItemPicture::Add(face, *ShopItems::OnShelf(shelf.space).front(), picture);
    shelf.caption =
        GameUi::Title(face, "Texte", {.text = name, .size = 42, .smallest = 26, .place = Fill(86, 14, 26, 6)});
    shelf.face = face;
    auto& button = face.AddSibling<Button>();
    button.transition = Selectable::Transition::None;
    GameUi::AddPressFeedback(button);
    // The handler keeps the index rather than the reference, and a touch on the shelf already
    // shown doesn't rebuild its items.
    button.Clicked.Add(this, [this, index = int(&shelf - shelves.data())] {
        if (index != current) Choose(index);
    });
}

// No item, or one whose kind has no shelf, leads to the featured page.
int ShopWindow::ShelfOf(const CollectionItem* item) const {
    const auto shelf = std::ranges::find_if(
        shelves, [item](const Shelf& shelf) { return item && !shelf.featured && shelf.space == item->space; });
    return shelf == shelves.end() ? 0 : int(shelf - shelves.begin());
}

void ShopWindow::Choose(int index) {
    // Clamped, as the index kept from before a rebuild may be past the end of a shorter list.
    current = std::clamp(index, 0, int(shelves.size()) - 1);
    for (int i = 0; i < int(shelves.size()); ++i) {
        shelves[size_t(i)].face->SetLook(ShelfLook(i == current));
        shelves[size_t(i)].caption->SetColor(i == current ? GameUi::Gold : Color::White);
    }
    ShowContent();
}

// --- items ---

/// Changes with everything that the items' cards depend on.
std::string ShopWindow::CurrentState() const {
    // Covers both balances, the ids of owned items that are on sale, and all prices. Items not on
    // sale are left out, so that gaining one doesn't redraw the shop.
    const Wallet& wallet = The<Wallet>();
    std::string all = std::to_string(wallet.Current().pieces) + " " + std::to_string(wallet.Current().billets);
    for (const ItemCount& item : The<CollectionService>().Current().items)
        if (const CollectionItem* known = CollectionCatalog::Find(item.id); known && wallet.Sells(*known))
            all += " " + item.id;
    for (const auto& item : CollectionCatalog::Items())
        for (const Pay pay : {Pay::Pieces, Pay::Billets}) all += " " + std::to_string(wallet.PriceOf(*item, pay));
    return all;
}

/// Rebuilds the items only if something relevant changed and no other window, such as a purchase, is open.
void ShopWindow::UpdateContent() {
    // `shownState` stays as it is when this returns early. A change that arrives during a purchase
    // is therefore still noticed when that window closes and Windows::Changed calls this again.
    if (!content || Closing() || Windows::Top() != this || shownState == CurrentState()) return;
    // The first shelf is skipped in the comparison because it is the featured page, which Shelves
    // doesn't list.
    if (std::ranges::equal(ShopItems::Shelves(), shelves | std::views::drop(1), {}, {}, &Shelf::space))
        return ShowContent();
    // The old index could now mean a different shelf, so Build has to choose again.
    current = -1;
    Rebuild();
}

void ShopWindow::ShowContent() {
    shownState = CurrentState();
    GameUi::Clear(*content);
    const Shelf& shelf = shelves[size_t(current)];
    if (shelf.featured)
        AddFeatured();
    else
        AddItems(shelf.space);
}

void ShopWindow::AddFeatured() {
    const PlayerCollection& owner = The<CollectionService>().Current();
    const auto picks = ShopItems::DailyPicks(owner, Calendar::Now());
    if (picks.empty()) return AddEmptyFeatured();
    // Leaves 62 units at the bottom for the countdown.
    Rect& front = Ui::Group(*content, "Vitrine", Fill(0, 62, 0, 0));
    Landmarks::Set("shop front", {front});
    const bool tall = IsTall(content->Size());
    for (size_t i = 0; i < picks.size(); ++i) {
        Rect& place = Ui::Group(front, "Vitrine " + std::to_string(i + 1), FeaturedPlace(i, picks.size(), tall));
        i == 0 ? ShopCards::AddHero(place, *picks[i]) : ShopCards::AddItem(place, *picks[i], int(i));
    }
    if (ShopItems::CountCandidates(owner) == picks.size()) return;  // tomorrow's selection is the same
    Label& left = GameUi::Text(*content, "Compte a rebours",
                               {.size = 38, .place = At(Anchor::Bottom, {1100, 46}), .color = GameUi::Muted});
    auto& clock = left.AddSibling<Countdown>();
    clock.Start(ShopItems::UntilRenewal(Calendar::Now()),
                [](std::string time) { return Texts::Get("Shop_Renews", "Nouvelle sélection dans {0}", {time}); });
    // Calls ShowContent directly: CurrentState contains no date, so UpdateContent would see no
    // change on a new day.
    clock.Ended.Add(this, &ShopWindow::ShowContent);
}

void ShopWindow::AddEmptyFeatured() {
    // Counting for an empty collection gives everything that could be featured. If that isn't
    // zero, the page is empty because the player owns it all.
    const std::string words =
        ShopItems::CountCandidates({}) > 0
            ? Texts::Get("Shop_AllOwned", "Tu possèdes déjà tout ce qui est en vente.")
            : Texts::Get("Shop_NothingYet", "Les premiers skins arrivent bientôt dans la vitrine.");
    Plate& box = GameUi::Panel(*content, "État de la vitrine", Fill(0, 20, 0, 0), {.radius = 42});
    GameUi::Fabric(box);
    Ui::Box(box, "Collection",
            {.place = At(Anchor::Top, {230, 230}, {0, -60}),
             .sprite = GameUi::Art("Home/tab_collection"),
             .keepAspect = true});
    GameUi::Text(box, "Vitrine vide",
                 {.text = words, .size = 46, .place = At(Anchor::Centre, {1100, 140}, {0, -20}), .wrap = true});
    GameUi::Button(box, "Voir ma collection",
                   {.text = Texts::Get("Shop_ViewCollection", "VOIR MA COLLECTION"),
                    .tone = Tone::Gold,
                    .place = At(Anchor::Bottom, {780, 146}, {0, 50})})
        .Clicked.Add([] { Windows::Open("collection"); });
}

/// Up to six items fill the space; more of them scroll, three in a row.
void ShopWindow::AddItems(CollectionSpace space) {
    constexpr int Most = 6, Columns = 3;
    const auto items = ShopItems::OnShelf(space);
    const Vec2 room = content->Size();
    const bool tall = IsTall(room);
    if (int(items.size()) <= Most) {
        // Half a gap larger than the content on each side. ShelfPlace takes half a gap off each
        // side of every card, so the outer cards end at the content's border.
        Rect& shelf = Ui::Group(*content, "Rayon", Fill(-Gap / 2));
        for (int i = 0; i < int(items.size()); ++i)
            ShopCards::AddItem(
                Ui::Group(shelf, "Place " + std::to_string(i + 1), ShelfPlace(i, int(items.size()), tall)),
                *items[size_t(i)], i);
        return;
    }
    // On a tall screen, two rows and their gap fill the height exactly. Otherwise the next row
    // shows at the bottom: of 1000 units, a row takes 860 and the gap 32, which leaves 108.
    const float high = tall ? (room.y - Gap) / 2 : 0.86f * room.y;
    Ui::List<const CollectionItem*>(
        *content, {.cell = {0, high}, .gap = Vec2(Gap), .columns = Columns},
        [](Rect& cell, const CollectionItem* const& item) { ShopCards::AddItem(cell, *item); })
        .SetItems(items);
}

}  // namespace Vorlane
