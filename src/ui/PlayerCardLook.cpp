/*
 * Turns player cards into the plain data a card view draws, and finds the pictures that go with
 * them. Data and Tile both go through Describe and differ only in the picture path they hand over.
 * Built-in items take their picture from the resources, downloaded ones from the DownloadedPicture
 * hook, so a picture may be missing at first. WithIcon covers that case by waiting for the remote
 * art.
 */
#include "ui/PlayerCardLook.h"

#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "cards/PowerText.h"
#include "engine/Resources.h"
#include "engine/Texture.h"

namespace Vorlane {

using Match::PlayerRole;

// The path matters only for built-in items. A downloaded item is looked up through the hook, and
// yields null while no hook is set.
static std::shared_ptr<Sprite> LoadOrFindDownloaded(const CollectionItem& item, const std::string& path) {
    if (!item.IsDownloaded()) return Resources::Borrow(path);
    return PlayerCardLook::DownloadedPicture ? PlayerCardLook::DownloadedPicture(item, "") : nullptr;
}

static CollectibleCardView::Data Describe(const PlayerCard& card, const std::string& picture, int level, bool owned,
                                          bool selected) {
    CollectibleCardView::Data data;
    data.art = LoadOrFindDownloaded(card, picture);
    data.sceneArt = data.art != nullptr;
    // Uses the same id that WithIcon passes to AcquireRemoteArt. A built-in card without a picture
    // gets no key, as there is nothing to download for it.
    if (!data.art && card.IsDownloaded()) data.remoteArtKey = card.id;
    data.emblem = PlayerCardLook::EmblemOf(card.origin);
    data.name = card.ShortName();
    data.role = PlayerCardLook::RoleShort(card.role);
    data.rarityName = CollectionCatalog::RarityName(card.rarity);
    const std::string power = PowerText::Title(card.power);
    // A power without a title leaves the line to the name of the card's kingdom.
    data.ability = power.empty() ? Kingdoms::Name(card.origin) : power;
    data.rarity = int(card.rarity);
    data.level = level;
    data.power = int(card.power);
    data.owned = owned;
    data.selected = selected;
    return data;
}

CollectibleCardView::Data PlayerCardLook::Data(const PlayerCard& card, int level, bool owned, bool selected) {
    return Describe(card, card.cardArt, level, owned, selected);
}

CollectibleCardView::Data PlayerCardLook::Tile(const PlayerCard& card, int level, bool owned, bool selected) {
    return Describe(card, card.icon, level, owned, selected);
}

std::string PlayerCardLook::RoleShort(PlayerRole role) {
    switch (role) {
        case PlayerRole::Gardien: return Texts::Get("Role_KeeperShort", "GAR");
        case PlayerRole::Defenseur: return Texts::Get("Role_DefenderShort", "DEF");
        default: return Texts::Get("Role_StrikerShort", "ATT");
    }
}

std::shared_ptr<Sprite> PlayerCardLook::EmblemOf(Kingdom kingdom) {
    return kingdom == Kingdom::Inconnu ? nullptr : Resources::Load<Sprite>("Royaumes/" + Kingdoms::FileId(kingdom));
}

std::shared_ptr<Sprite> PlayerCardLook::PictureOf(Match::PowerId power) {
    return Resources::Load<Sprite>("Powers/" + std::string(CollectionCatalog::WordOf(power)));
}

void PlayerCardLook::WithIcon(Component& owner, const PlayerCard& card,
                              std::function<void(std::shared_ptr<Sprite>)> show) {
    // With the icon at hand, show runs before this method returns, so whatever it uses must be
    // ready before the call.
    if (auto icon = IconOf(card)) return show(std::move(icon));
    if (!card.IsDownloaded() || !CollectibleCardView::AcquireRemoteArt) return;
    // The id is copied because card is only a reference and may be gone when the download ends. If
    // the download yields nothing, show isn't called.
    StartTask(owner, [id = card.id, show = std::move(show)]() -> Task<> {
        if (auto icon = co_await CollectibleCardView::AcquireRemoteArt(id)) show(std::move(icon));
    });
}

std::shared_ptr<Sprite> PlayerCardLook::IconOf(const CollectionItem& item) {
    return LoadOrFindDownloaded(item, item.icon);
}

}  // namespace Vorlane
