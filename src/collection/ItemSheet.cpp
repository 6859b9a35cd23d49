/*
 * Draws one item's details from the current state of the collection, the wallet and the downloads.
 * Show stores the item, which the other methods rely on, and subscribes to changes; Draw then
 * clears the sheet and builds it anew. Labels and buttons therefore last only until the next Draw,
 * while busy and shownPrice are members and outlive it. Equip draws the sheet before its request,
 * to lock the button, and again after it.
 */
#include "collection/ItemSheet.h"

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "collection/ItemTile.h"
#include "engine/ui/QuickTaps.h"
#include "match_setup/DownloadPrompt.h"
#include "player/CollectionService.h"
#include "player/ResourceDownloads.h"
#include "player/Wallet.h"
#include "ui/EmotePacks.h"
#include "ui/GameUi.h"
#include "ui/List.h"
#include "ui/RarityLook.h"
#include "ui/Toast.h"
#include "ui/Window.h"

namespace Vorlane {

static constexpr float Left = 0.47f;  // where the text column begins, as a share of the width

void ItemSheet::Show(const CollectionItem& shown) {
    item = &shown;
    The<CollectionService>().Changed.Add(this, &ItemSheet::Draw);
    // The sheet is rebuilt for a wallet change only if the price text differs; other wallet
    // changes leave its buttons in place.
    The<Wallet>().Changed.Add(this, [this] {
        if (Price() != shownPrice) Draw();
    });
    Draw();
}

void ItemSheet::Draw() {
    GameUi::Clear(*this);
    // Remembered for the wallet handler in Show, which compares it with the new price.
    shownPrice = Price();
    AddPicture();
    AddTexts();
    const bool owned = The<CollectionService>().Current().Has(item->id);
    // The price and shop button take the same space as the ownership line and equip button, so
    // only one pair is added. An item that is neither owned nor for sale gets the ownership line
    // and no button.
    if (!owned && The<Wallet>().Sells(*item)) return AddShopButton();
    AddOwnership();
    if (owned && item->CanEquip()) AddEquipButton();
}

/// Items for sale are shown in full colour, like owned ones.
void ItemSheet::AddPicture() {
    const bool colorful = The<CollectionService>().Current().Has(item->id) || The<Wallet>().Sells(*item);
    const bool stadium = item->space == CollectionSpace::Stadiums;
    // Stadiums keep the colours of their rarity even if they are neither owned nor for sale; other
    // items then get the dark plate.
    PlateLook look = colorful || stadium ? RarityLook::Plate(item->rarity) : GameUi::Look(Tone::Dark);
    look.radius = 44;
    Plate& frame = GameUi::Panel(*this, "Carte", Share(0, 0, 0.43f, 1), look);
    // For an emote pack, the list of its emotes takes the place of the single picture.
    if (const Emotes::EmotePack* pack = EmotePacks::Find(item->emotePack)) {
        AddEmotes(frame, *pack);
    } else if (!stadium) {
        if (colorful) {
            auto& rays = Ui::Group(frame, "Rayons", Fill(30, 40, 30, 30)).AddSibling<Rays>();
            rays.SetColor(Color(1, 1, 1, 0.14f));
        }
        ItemTile::AddPicture(frame, *item, Fill(70, 90, 70, 80), colorful);
    } else {
        ItemTile::AddPicture(frame, *item, Fill(40, 140, 40, 40), true);
        const bool ready = The<ResourceDownloads>().IsReady(*item);
        GameUi::Text(frame, "Aperçu",
                     {.text = ready ? Texts::Get("Viewer_PitchPreview", "APERÇU DU TERRAIN EN MATCH")
                                    : Texts::Get("Viewer_StadiumDownload", "TÉLÉCHARGE LE STADE POUR VOIR SON TERRAIN"),
                      .size = 32,
                      .smallest = 26,
                      .place = Share(0.05f, 0.04f, 0.95f, 0.14f)});
    }
    // Draw is passed as the callback because the stadium caption above and the equip button depend
    // on whether the files are ready.
    download = DownloadPrompt::Attach(frame, *item, [this] { Draw(); });
}

void ItemSheet::AddTexts() {
    GameUi::Title(*this, "Titre",
                  {.text = ToUpper(item->Name()),
                   .size = 76,
                   .smallest = 46,
                   .place = Share(Left, 0.8f, 0.94f, 1),
                   .align = Align::Left,
                   .wrap = true});
    std::string origin = CollectionCatalog::RarityName(item->rarity);
    // An unknown origin is left out, so the line then shows the rarity alone.
    if (item->origin != Kingdom::Inconnu) origin += "  ·  " + Kingdoms::Describe(item->origin);
    GameUi::Text(*this, "Rareté et origine",
                 {.text = origin,
                  .size = 36,
                  .place = Share(Left, 0.69f, 1, 0.79f),
                  .color = RarityLook::Ink(item->rarity),
                  .align = Align::Left,
                  .wrap = true});
    GameUi::Text(*this, "Description",
                 {.text = item->Description(),
                  .size = 48,
                  .smallest = 36,
                  .place = Share(Left, 0.34f, 1, 0.67f),
                  .align = Align::Left,
                  .vertical = VerticalAlign::Top,
                  .wrap = true});
}

/// Shows all emotes of the pack, as it is only sold whole.
void ItemSheet::AddEmotes(Component& frame, const Emotes::EmotePack& pack) {
    GameUi::Title(frame, "Contenu du pack",
                  {.text = Texts::Get("Viewer_EmoteContents", "ÉMOTES DU PACK · {0}", {int(pack.emotes.size())}),
                   .size = 44,
                   .place = Share(0.05f, 0.9f, 0.95f, 0.98f)});
    using Emote = std::shared_ptr<const Emotes::EmoteDefinition>;
    const ListOptions options{.place = Fill(36, 30, 36, 92), .cell = {0, 176}, .gap = {8, 8}, .columns = 3};
    Ui::List<Emote>(frame, options, [](Rect& cell, const Emote& emote) {
        // WithPicture returns either the same emote or another one to draw in its place. The
        // comparison below is between pointers: a substitute is drawn at 35% opacity, while the
        // name still comes from the original.
        const Emote drawn = EmotePacks::WithPicture(emote);
        Ui::Box(cell, "Illustration",
                {.place = Fill(0, 42, 0, 0),
                 .color = Color::White.WithAlpha(drawn == emote ? 1 : 0.35f),
                 .sprite = drawn->Icon(),
                 .keepAspect = true});
        GameUi::Text(cell, "Nom", {.text = EmotePacks::NameOf(*emote), .size = 32, .place = Fill(0, 0, 0, 134)});
    }).SetItems({pack.emotes.begin(), pack.emotes.end()});
}

void ItemSheet::AddOwnership() {
    const int quantity = The<CollectionService>().Current().QuantityOf(item->id);
    const bool stadium = item->space == CollectionSpace::Stadiums;
    // The first case that fits wins. An owned stadium is thus "in your collection" even if it is
    // also a starter item, and a count appears only for stacking items that aren't: three copies
    // give "En ta possession : 3".
    const std::string text = quantity < 1               ? Texts::Get("Collection_Locked", "Pas encore débloqué")
                             : stadium                  ? Texts::Get("Viewer_InCollection", "DANS TA COLLECTION")
                             : item->availableByDefault ? Texts::Get("Collection_StarterItem", "Offert dès le départ")
                             : item->stacks ? Texts::Get("Collection_Owned_Count", "En ta possession : {0}", {quantity})
                                            : Texts::Get("Collection_Owned", "Débloqué");
    GameUi::Text(*this, "Possession",
                 {.text = text,
                  .size = 38,
                  .place = Share(Left, 0.19f, 1, 0.26f),
                  .color = quantity > 0 ? GameUi::Positive : GameUi::Muted,
                  .align = Align::Left});
}

void ItemSheet::AddEquipButton() {
    const bool equipped = The<CollectionService>().EquippedOf(item->space) == item->id;
    const bool fixed = equipped && (item->defaultSkin || item->availableByDefault);  // default items can't be taken off
    const bool ready = The<ResourceDownloads>().IsReady(*item);
    // A missing download comes before everything else, so even an equipped item offers its
    // download first.
    const std::string caption = !ready     ? Texts::Get("Viewer_Download", "TÉLÉCHARGER")
                                : fixed    ? Texts::Get("Collection_EquippedBadge", "ÉQUIPÉ")
                                : equipped ? Texts::Get("Viewer_Unequip", "RETIRER DU MATCH")
                                           : Texts::Get("Viewer_Equip", "ÉQUIPER");
    auto& button = GameUi::Button(*this, "Equiper",
                                  {.text = caption,
                                   .size = 52,
                                   .tone = ready && fixed      ? Tone::Dark
                                           : ready && equipped ? Tone::Teal
                                                               : Tone::Gold,
                                   .place = Share(Left, 0, 1, 0.17f)});
    button.AddSibling<DeliberateTaps>();
    // An equipped default item can still be tapped while its files are missing, because the button
    // then downloads instead of taking it off. While a request runs, nothing can be tapped.
    button.SetInteractable(!busy && (!fixed || !ready));
    // Keeps the state that the caption was drawn for, so a tap does what the button says. If there
    // is a download prompt at the time of the tap, the tap starts the download instead.
    button.Clicked.Add(this, [this, equipped] {
        if (download)
            download->Download();
        else
            Equip(!equipped);
    });
}

// Only one request runs at a time. busy is set before the first Draw, so that the button is drawn
// locked, and cleared before the second, which would otherwise leave it locked.
Task<> ItemSheet::Equip(bool on) {
    if (busy) co_return;
    busy = true;
    Draw();
    // An empty id takes off whatever is equipped in this space.
    const auto equip = The<CollectionService>().Equip(item->space, on ? item->id : "");
    Toast::ShowIfFailed(equip, Texts::Get("Skin_EquipFailed", "Skin non équipé. Vérifie ta connexion."));
    // Waits for the end of the request, whether it succeeded or not, so a failure unlocks the
    // button too.
    co_await equip.Ended();
    busy = false;
    Draw();
}

// A price below 1 means that the item isn't offered in that currency. With 500 coins and 20
// tickets the text is "500 pièces", a line break and "OU 20 billets"; with 0 coins it is just "20
// billets". If neither is offered, the ticket text still comes back, but Draw only shows prices of
// items that the wallet sells.
std::string ItemSheet::Price() const {
    const int inCoins = The<Wallet>().PriceOf(*item, Pay::Pieces),
              inTickets = The<Wallet>().PriceOf(*item, Pay::Billets);
    const std::string tickets = Texts::Get("Content_Bills", "{0} billets", {GameUi::GroupDigits(inTickets)});
    if (inCoins < 1) return tickets;
    const std::string coins = Texts::Get("Content_Coins", "{0} pièces", {GameUi::GroupDigits(inCoins)});
    if (inTickets < 1) return coins;
    return Texts::Get("Viewer_AlternativePrice", "{0}\nOU {1}", {coins, tickets});
}

void ItemSheet::AddShopButton() {
    // Both prices share one line here, so the line break from Price becomes a space.
    GameUi::Text(*this, "Prix",
                 {.text = Replace(Price(), "\n", " "),
                  .size = 60,
                  .smallest = 38,
                  .place = Share(Left, 0.19f, 1, 0.31f),
                  .color = GameUi::Gold,
                  .align = Align::Left})
        .Restyle([](TextStyle& style) { style.tags = true; });
    auto& button = GameUi::Button(*this, "Voir en boutique",
                                  {.text = Texts::Get("Viewer_SeeShop", "VOIR EN BOUTIQUE"),
                                   .size = 52,
                                   .tone = Tone::Gold,
                                   .place = Share(Left, 0, 1, 0.17f)});
    // Copies the id, so the handler doesn't need the sheet.
    button.Clicked.Add([id = item->id] { Windows::Open("shop", id); });
}

}  // namespace Vorlane
