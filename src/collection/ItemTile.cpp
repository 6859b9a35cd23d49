/*
 * Builds an item's shelf tile from the collection as it is at the time of the call. Fill only adds
 * to the tile and doesn't listen for changes, so the caller must clear and fill it again when the
 * collection changes. AddPicture and AddCount don't look anything up: the caller passes the
 * ownership or the count.
 */
#include "collection/ItemTile.h"

#include "base/Text.h"
#include "base/Texts.h"
#include "player/CollectionService.h"
#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/Padlock.h"
#include "ui/RarityLook.h"

namespace Vorlane {

constexpr Color NotOwnedTint = Color(0.5f, 0.58f, 0.68f);  // dimmed, but still recognisable

/// A golden label on the tile's upper edge.
static void AddBadge(Component& tile, const std::string& word) {
    PlateLook gold = GameUi::Look(Tone::Gold);
    gold.radius = 22, gold.depth = 4, gold.gloss = gold.shadow = 0;
    Plate& strip = GameUi::Panel(tile, "Titulaire", At(Anchor::Top, {190, 50}, {0, 14}), gold);
    GameUi::Text(
        strip, "Texte",
        {.text = word, .size = 28, .smallest = 24, .place = ::Vorlane::Fill(10, 4, 10, 0), .color = GameUi::DarkText});
}

void ItemTile::AddPicture(Component& parent, const CollectionItem& item, const Place& place, bool owned) {
    ItemPicture::Add(parent, item, place, owned ? Color::White : NotOwnedTint);
}

void ItemTile::AddCount(Component& tile, int count, Vec2 position) {
    // A count of zero is drawn too, as "×0" on a dark pill; Fill avoids this by asking for a badge
    // only from two copies on.
    PlateLook look = GameUi::Look(count > 0 ? Tone::Green : Tone::Dark);
    look.radius = 22, look.line = 4, look.depth = 0, look.gloss = 0, look.shadow = 0;
    Plate& pill = GameUi::Panel(tile, "Quantité", Place{{1, 1}, {1, 1}, {1, 0.5f}, position, {86, 46}}, look);
    // Inside ItemTile a plain Fill would mean the method of that name, hence the qualified call.
    GameUi::Text(
        pill, "Nombre",
        {.text = "×" + std::to_string(count), .size = 32, .smallest = 26, .place = ::Vorlane::Fill(6, 0, 6, 0)});
}

void ItemTile::Fill(Component& tile, const CollectionItem& item) {
    const auto& collection = The<CollectionService>();
    const int quantity = collection.Current().QuantityOf(item.id);
    const bool owned = quantity > 0;
    PlateLook look = RarityLook::Plate(item.rarity);
    // Moves each colour 72% of the way to a dark blue, so a trace of the rarity remains: a red
    // value of 200 goes towards 22 and ends near 72.
    if (!owned)
        for (Color* shade : {&look.top, &look.bottom, &look.edge}) *shade = Lerp(*shade, Color::Hex(0x16343F), 0.72f);
    look.radius = 30;
    Plate& plate = GameUi::Panel(tile, "Plaque", ::Vorlane::Fill(), look);
    AddPicture(plate, item, Share(0.1f, 0.29f, 0.9f, 0.94f), owned);
    GameUi::Title(plate, "Nom",
                  {.text = ToUpper(item.Name()),
                   .size = 38,
                   .smallest = 26,
                   .place = Share(0.05f, 0.05f, 0.95f, 0.29f),
                   .color = owned ? Color::White : GameUi::Muted,
                   .wrap = true});
    if (!owned) {
        // Anchored at 0.29, the height where the picture ends and the name begins.
        const Place corner{{1, 0.29f}, {1, 0.29f}, {1, 0}, {-24, 6}, Padlock::Size};
        Padlock::Add(plate, corner).Object().SetLocalScale(Vec3(0.5f));
    }
    if (quantity > 1) AddCount(plate, quantity, {-14, -38});
    // Equipment is kept per space, so the item is compared with the one equipped in its own space.
    if (item.CanEquip() && collection.EquippedOf(item.space) == item.id)
        AddBadge(plate, Texts::Get("Collection_EquippedBadge", "ÉQUIPÉ"));
}

}  // namespace Vorlane
