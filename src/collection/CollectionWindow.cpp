/*
 * Shows the catalogue's shelves in a column, the open shelf's items as a grid beside it and a line
 * of progress above the grid. Build makes these parts and ends in Choose, as does a tap on a
 * shelf: Choose makes a new grid and calls Draw. Draw also listens to the squad draft, the
 * collection and the server's return; it updates the counts and the progress, and refills the grid
 * only if its tiles would look different. While there is no data at all, it leaves the grid to
 * LoadFirstTime.
 */
#include "collection/CollectionWindow.h"

#include <algorithm>

#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "collection/ItemTile.h"
#include "match_setup/DownloadPrompt.h"
#include "player/ResourceDownloads.h"
#include "player/SquadDraft.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/Landmarks.h"
#include "ui/PlayerCardLook.h"
#include "ui/Toast.h"

namespace Vorlane {

namespace {

constexpr float ShelvesWidth = 352, HeaderHeight = 74, Gap = 20;
constexpr float BadgeRoom = 26;   // space above each tile, as badges extend beyond its edge
constexpr float ShadowRoom = 18;  // below the last row, beyond the page's edge

/// The shelf that was open when the window was last closed.
struct LastShelf {
    // Position in CollectionCatalog::Spaces. Kept outside the window, whose own `chosen` goes with
    // it.
    int index = 0;
};

/// The picture on a shelf's button.
void AddShelfPicture(Component& button, CollectionSpace space) {
    const Place place = At(Anchor::Left, {52, 52}, {24, 4});
    // Shelves other than the players' show their first item; an empty one gets no picture.
    const auto items = CollectionCatalog::Of(space);
    if (space == CollectionSpace::Players)
        Ui::Box(button, "Image", {.place = place, .sprite = MatchUi::Art("Home/tab_cartes"), .keepAspect = true});
    else if (!items.empty())
        ItemPicture::Add(button, *items.front(), place);
}

}  // namespace

void CollectionWindow::Build(Rect& page) {
    AddShelves(page);
    Plate& header = GameUi::Hollow(
        page, "Avancement", Place{{0, 1}, {1, 1}, {0.5f, 1}, {ShelvesWidth / 2 + 12, 0}, {-ShelvesWidth - 24, 62}});
    progress =
        GameUi::Text(header, "Texte", {.size = 34, .smallest = 26, .place = Fill(36, 0, 36, 0), .color = GameUi::Gold});
    // Reaches below the page by ShadowRoom, so that the last row's shadows aren't cut off; the
    // list's foot keeps the same space free.
    gridArea = Ui::Group(page, "Cartes", Fill(ShelvesWidth + 24, -ShadowRoom, 0, HeaderHeight));
    // Comes after the shelves, the header and the grid's area, as it recolours the first, fills
    // the last and writes the progress.
    Choose(chosen);
    shelfList->ShowRow(size_t(chosen), shelves.size());
}

void CollectionWindow::OnCreated() {
    chosen = The<LastShelf>().index;
    auto& draft = The<SquadDraft>();
    // Reset before Draw is added as a listener, so that the reset itself doesn't call it.
    draft.Reset();
    draft.Changed.Add(this, &CollectionWindow::Draw);
    The<CollectionService>().Changed.Add(this, &CollectionWindow::Draw);
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        if (!available) return;
        // DescribeTiles writes this number for items that aren't ready. A higher one makes Draw
        // refill the grid and so ask for their pictures again.
        ++serverReturns;
        Draw();
    });
    RefreshCollection();
}

/// An incomplete squad isn't saved: tells the player.
void CollectionWindow::OnDestroyed() {
    auto& draft = The<SquadDraft>();
    if (Closing() && draft.Unsaved() && !draft.Complete())
        Toast::Show(Texts::Get("Squad_Discarded", "Équipe incomplète : les changements ne sont pas enregistrés."));
    // A draft that is still being saved is left alone, as its save may end after the window is
    // gone.
    if (!draft.Saving()) draft.Reset();
}

Task<> CollectionWindow::RefreshCollection() {
    const Outcome outcome = co_await The<CollectionService>().Refresh();
    // Only for a player who sees saved data: without any, LoadFirstTime puts the same text into
    // the header.
    if (!outcome && !The<CollectionService>().Loaded() && HasData())
        Toast::Show(Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion."));
}

bool CollectionWindow::HasData() {
    // A squad that is already there counts as data, so the shelves can be drawn before the server
    // has answered.
    return The<CollectionService>().Loaded() || !The<CollectionService>().Squad().empty();
}

/// First load on this phone: wait for the server, or every item would look as if it weren't owned.
Task<Reply<std::vector<const CollectionItem*>>> CollectionWindow::LoadFirstTime() {
    progress->SetText(Texts::Get("Collection_Loading", "Chargement de ta collection..."));
    const Outcome outcome = co_await The<CollectionService>().RefreshForPlayer();
    if (outcome) co_return Items();
    progress->SetText(Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion."));
    // The grid asked for the items, so the failure is passed on to it as well.
    co_return outcome;
}

// --- shelves ---

void CollectionWindow::AddShelves(Rect& page) {
    constexpr float Height = 118, Space = 12, Inset = 12;
    const int count = int(std::size(CollectionCatalog::Spaces));
    Plate& back = GameUi::Hollow(page, "Rayons", Place{{0, 0}, {0, 1}, {0, 0.5f}, {0, 0}, {ShelvesWidth, 0}}, 30);
    ScrollView& scroll = Ui::Scroll(back, "Defilement", Fill(Inset));
    FadingListEdge::Add(scroll);
    shelfList = scroll;
    // There is one space fewer than there are shelves: three would take 3 * 130 - 12 = 378.
    scroll.content->SetHeight(float(count) * (Height + Space) - Space);
    shelves.clear();
    for (int i = 0; i < count; ++i) {
        const Place place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -float(i) * (Height + Space)}, {0, Height}};
        AddShelf(Ui::Group(*scroll.content, "Rayon", place), i);
    }
}

void CollectionWindow::AddShelf(Component& place, int index) {
    const CollectionSpace space = CollectionCatalog::Spaces[index];
    auto& button = GameUi::Button(place, "Rayon " + CollectionCatalog::SpaceName(space), {});
    AddShelfPicture(button, space);
    // The name on the consumables' button sits at mid-height; on the others it moves up to leave
    // room for the count below.
    const bool counted = space != CollectionSpace::Consumables;
    GameUi::Title(button, "Nom",
                  {.text = ToUpper(CollectionCatalog::SpaceName(space)),
                   .size = 36,
                   .place = counted ? Fill(80, 50, 24, 14) : Fill(80, 18, 24, 10)});
    Label& count = GameUi::Text(button, "Compte", {.size = 32, .place = Fill(80, 18, 24, 58), .color = GameUi::Muted});
    button.Clicked.Add(this, [this, index] { Choose(index); });
    // Added in the order of CollectionCatalog::Spaces: Choose and Draw use one index for both
    // lists.
    shelves.push_back({button.Get<Plate>(), count});
}

void CollectionWindow::Choose(int shelf) {
    chosen = The<LastShelf>().index = shelf;
    for (int i = 0; i < int(shelves.size()); ++i) {
        PlateLook look = GameUi::Look(i == chosen ? Tone::Teal : Tone::Dark);
        look.golden = i == chosen;
        if (look.golden) look.gloss = 0;  // it would run through the name's accents
        shelves[size_t(i)].plate->SetLook(look);
    }
    // The old grid has to go first, since AddGrid puts a new one into the same area.
    GameUi::Clear(*gridArea);
    AddGrid();
    Draw();
}

// --- items ---

/// The largest tiles with which the whole shelf fits in up to three rows; a long shelf gets the smallest size and
/// scrolls.
CollectionWindow::Tiles CollectionWindow::FitTiles(Vec2 area) const {
    constexpr float Smallest = 270, Largest = 420, Shape = 1.04f, TallestShape = 1.35f;  // shape: height / width
    const CollectionSpace space = CollectionCatalog::Spaces[chosen];
    if (space == CollectionSpace::Players) return {{246, 369}};
    // At least 1, or an empty shelf would give 0 columns and a division by zero below.
    const int count = std::max(1, int(The<CollectionService>().Current().Shelf(space).size()));
    Tiles best{{Smallest, Smallest * Shape}};
    for (int rows = 1; rows <= 3; ++rows) {
        // Rounded up: 7 items in 2 rows need (7 + 1) / 2 = 4 columns.
        const int columns = (count + rows - 1) / rows;
        const float height = (area.y - ShadowRoom) / float(rows) - BadgeRoom - 12;
        // Four columns have three gaps between them, so one gap is added before dividing: in an
        // area 1400 wide, (1400 + 20) / 4 - 20 = 335. The row's height and Largest can reduce that
        // further.
        const float width = std::min({(area.x + Gap) / float(columns) - Gap, height / Shape, Largest});
        // Another row must make the tiles more than 1 wider to be worth it. If no row count gets
        // beyond 271, `columns` stays 0 and the list fits as many as it can. A tile may use spare
        // height up to TallestShape: with a width of 300 and a height of 500 it becomes 405 tall.
        if (width > best.size.x + 1) best = {{width, std::min(height, width * TallestShape)}, columns};
    }
    return best;
}

void CollectionWindow::AddGrid() {
    const Tiles tiles = FitTiles(gridArea->Size());
    // The cell is taller than the tile by BadgeRoom; FillTile leaves that part free at the top.
    const ListOptions options{.cell = tiles.size + Vec2(0, BadgeRoom),
                              .gap = {Gap, 6},
                              .columns = tiles.columns,
                              .empty = Texts::Get("Collection_Empty", "Rien à collectionner ici pour le moment."),
                              .foot = ShadowRoom};
    grid = Ui::List<const CollectionItem*>(
        *gridArea, options, [this](Rect& cell, const CollectionItem* const& item) { FillTile(cell, *item); });
    if (CollectionCatalog::Spaces[chosen] != CollectionSpace::Players) return;
    // Items puts the squad first, so the top row is where its cards are found.
    const Place firstRow{{0, 1}, {1, 1}, {0.5f, 1}, {0, 0}, {0, tiles.size.y + BadgeRoom}};
    Landmarks::Set("squad", {Ui::Group(*gridArea, "Titulaires", firstRow)});
}

/// The squad first, then the other owned cards, then those not owned, so that a new card isn't hidden among fifty
/// locked ones.
std::vector<const CollectionItem*> CollectionWindow::Items() const {
    const CollectionSpace space = CollectionCatalog::Spaces[chosen];
    const PlayerCollection& collection = The<CollectionService>().Current();
    auto items = collection.Shelf(space);
    if (space == CollectionSpace::Players)
        std::ranges::stable_sort(items, {}, [&collection](const CollectionItem* item) {
            // False sorts before true, hence the negations: a squad card begins with (0), another
            // owned card with (1, 0), one not owned with (1, 1). Rarity decides within a group,
            // and the stable sort keeps the shelf's order between equals.
            return std::tuple(!The<SquadDraft>().Contains(item->id), !collection.Has(item->id), item->rarity);
        });
    return items;
}

void CollectionWindow::Draw() {
    // Events can arrive while there is no grid yet.
    if (!grid) return;
    if (!HasData()) return grid->Load([this] { return LoadFirstTime(); });
    for (int i = 0; i < int(shelves.size()); ++i) {
        const auto count = The<CollectionService>().Progress(CollectionCatalog::Spaces[i]);
        shelves[size_t(i)].count->SetText(count.all > 0 ? std::to_string(count.owned) + "/" + std::to_string(count.all)
                                                        : "");
    }
    progress->SetText(ProgressText());
    const auto items = Items();
    std::string tiles = DescribeTiles(items);
    // The grid is checked too because Choose makes an empty one: if the open shelf is tapped
    // again, the text is the same, but the tiles still have to be filled in.
    if (tiles == shownTiles && !grid->Items().empty()) return;  // a needless refill would lose a tap
    shownTiles = std::move(tiles);
    grid->SetItems(items);
}

/// Changes with everything that the tiles show.
std::string CollectionWindow::DescribeTiles(const std::vector<const CollectionItem*>& items) const {
    const PlayerCollection& collection = The<CollectionService>().Current();
    // Begins with the equipped item, so that equipping another one redraws the shelf even though
    // no quantity has changed.
    std::string text = The<CollectionService>().EquippedOf(CollectionCatalog::Spaces[chosen]);
    for (const CollectionItem* item : items) {
        const bool inSquad = The<SquadDraft>().Contains(item->id), ready = The<ResourceDownloads>().IsReady(*item);
        // Once a picture is ready the value stays at -1, so a returning server changes the text
        // only if some picture on this shelf is missing.
        const int picture = ready ? -1 : serverReturns;  // a missing one is loaded again when the server is back
        text += Format(" {0} {1} {2} {3} {4}",
                       {item->id, collection.QuantityOf(item->id), collection.XpOf(item->id), int(inSquad), picture});
    }
    return text;
}

/// An incomplete squad needs the whole line to say what is missing.
std::string CollectionWindow::ProgressText() const {
    const auto& draft = The<SquadDraft>();
    if (!draft.Complete())
        return Texts::Get("Collection_SquadPendingCount",
                          "Équipe {0}/{1}. {2} Non enregistrée tant qu'elle est incomplète.",
                          {int(draft.Cards().size()), SquadRules::Size, SquadRules::Missing(draft.Cards())});
    // Adds up all shelves, not just the open one.
    CollectionService::Count sum;
    for (CollectionSpace space : CollectionCatalog::Spaces) {
        const auto count = The<CollectionService>().Progress(space);
        sum.owned += count.owned;
        sum.all += count.all;
    }
    return Texts::Get("Collection_Progress", "{0} objets sur {1}", {sum.owned, sum.all}) + "   ·   " +
           Texts::Get("Collection_SquadReadyCount", "Équipe complète {0}/{0}", {SquadRules::Size});
}

void CollectionWindow::FillTile(Rect& cell, const CollectionItem& item) {
    auto& tile =
        Ui::Button(cell, "Tuile " + item.id, {.place = ::Vorlane::Fill(0, 0, 0, BadgeRoom), .color = Color::Clear});
    GameUi::AddPressFeedback(tile);
    // Keeps a copy of the id rather than a reference to the item.
    tile.Clicked.Add([id = item.id] { Windows::Open("card", id); });
    const PlayerCollection& collection = The<CollectionService>().Current();
    if (const auto* card = dynamic_cast<const PlayerCard*>(&item))
        CollectibleCardView::Create(
            tile, PlayerCardLook::Tile(*card, CardProgression::LevelOf(collection, *card), collection.Has(item.id),
                                       The<SquadDraft>().Contains(item.id)));
    else
        ItemTile::Fill(tile, item);
    // After a download the item's entry in DescribeTiles turns from the counter to -1, so this
    // Draw refills the grid with the picture.
    DownloadPrompt::Attach(tile, item, [this] { Draw(); });
}

}  // namespace Vorlane
