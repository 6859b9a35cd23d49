#pragma once
// Everything that a player can own: player cards, skins and consumables. Loaded at startup from
// content/Collection/Catalogue.json (one item per line), the same for the game and its server. It never changes
// afterwards, so any thread may read it.
//
//     if (const PlayerCard* card = CollectionCatalog::FindPlayer("player_leko")) Show(card->ratings);

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "match/PowerId.h"
#include "match/Ratings.h"

namespace Vorlane {

enum class CollectionSpace { Players, Stadiums, Mascots, Goals, Balls, Emotes, Consumables, Pions };
enum class CollectionRarity { Common, Rare, Epic, Legendary };
enum class ShopCurrency { None, Pieces, Billets };  // coins, tickets
/// Where an item comes from. Club n belongs to kingdom n.
enum class Kingdom {
    Inconnu,
    Ngowoun,
    Ongola,
    Djalonde,
    Saokoto,
    BellAkwa,
    GwaRwe,
    Abakwa,
    Fussep,
    Ebolo,
    SiliconFako
};

struct CollectionItem {
    std::string id;
    std::string resourcePackId;  // download pack with its pictures; empty when they ship with the game
    CollectionSpace space = CollectionSpace::Consumables;
    CollectionRarity rarity = CollectionRarity::Common;
    Kingdom origin = Kingdom::Inconnu;
    std::string displayName, description;  // French, used when the text tables have no entry
    bool stacks = false;                   // several may be owned
    std::string icon;                      // path of the small picture
    std::string emotePack;                 // id of the pack that an emote item unlocks
    bool draft = false;                    // not released: only shown to those who own it, never sold
    bool availableByDefault = false;       // everybody owns one
    bool defaultSkin = false;              // used when the player has chosen none
    ShopCurrency shopCurrency = ShopCurrency::None;
    int shopPrice = 0;
    int shopBilletPrice = 0;  // a second price in tickets, beside one in coins

    virtual ~CollectionItem() = default;

    std::string Name() const;
    std::string ShortName() const;  // up to the first comma
    std::string Description() const;
    bool IsPlayer() const { return space == CollectionSpace::Players; }
    /// Its pictures don't ship with the game.
    virtual bool IsDownloaded() const { return !resourcePackId.empty(); }
    bool IsSkin() const { return !SkinKind(space).empty(); }
    bool CanEquip() const;
    bool ForSale() const;
    int PriceIn(ShopCurrency currency) const;  // 0: not sold for it
    /// What one of it adds to a card's experience; 0 for everything but experience cards.
    int GivenXp() const;

    /// Name of a kind of skin: "stadium", "mascot", "goal", "ball", "pion". Empty for other spaces.
    static std::string_view SkinKind(CollectionSpace space);

    VORLANE_PARTIAL_RECORD(id, resourcePackId, displayName, description, stacks, icon, emotePack, draft,
                           availableByDefault, defaultSkin, shopPrice, shopBilletPrice)
};

struct PlayerCard : CollectionItem {
    static constexpr int OrdinaryMax = 20;  // a rating above it is a specialty
    static int SpecialtiesOf(const Match::PionRatings& ratings);

    std::string cardArt;       // path of the large picture
    bool remoteMedia = false;  // the picture is downloaded
    Match::PlayerRole role = Match::PlayerRole::Defenseur;
    Match::PionRatings ratings = Match::PionRatings::Default;  // at level 1
    bool multipleSpecialtiesApproved = false;
    bool starter = false;     // in everybody's first squad
    bool rewardOnly = false;  // never drawn
    int duplicateXp = 0;      // 0: depends on the rarity
    Match::PowerId power = Match::PowerId::None;

    bool IsDownloaded() const override { return remoteMedia || CollectionItem::IsDownloaded(); }
    /// What a second copy adds to the card's experience.
    int DuplicateXp() const;

    VORLANE_RECORD_OF(CollectionItem, cardArt, remoteMedia, ratings, multipleSpecialtiesApproved, starter, rewardOnly,
                      duplicateXp)
};

class CollectionCatalog {
public:
    /// In the order in which collections show them.
    static constexpr CollectionSpace Spaces[] = {
        CollectionSpace::Players, CollectionSpace::Stadiums, CollectionSpace::Mascots, CollectionSpace::Goals,
        CollectionSpace::Balls,   CollectionSpace::Emotes,   CollectionSpace::Pions,   CollectionSpace::Consumables};

    /// Replaces all items with those in the text of Catalogue.json. Pointers to the old items become invalid, so call
    /// it only at startup. A mistake in the text is logged with its line, leaves an empty catalogue and returns
    /// false.
    static bool Load(std::string_view text);

    using ItemList = std::span<const std::unique_ptr<const CollectionItem>>;
    static ItemList Items();
    static std::vector<const CollectionItem*> Of(CollectionSpace space);
    static const std::vector<const PlayerCard*>& Players();
    /// The first item of that id, or null.
    static const CollectionItem* Find(std::string_view id);
    static const PlayerCard* FindPlayer(std::string_view id);
    /// Keepers, then defenders, then attackers.
    static std::vector<const PlayerCard*> StarterSquad();
    /// The skin used when nothing is chosen, or null.
    static const CollectionItem* DefaultOf(CollectionSpace space);

    static std::string SpaceName(CollectionSpace space);
    static std::string RoleName(Match::PlayerRole role);
    static std::string RarityName(CollectionRarity rarity);
    static std::string_view WordOf(Kingdom kingdom);  // as the table writes it
    static std::string_view WordOf(Match::PowerId power);
    /// The server's codes: "common" to "legendary". Unknown codes are read as common.
    static std::string CodeOf(CollectionRarity rarity);
    static CollectionRarity RarityOf(std::string_view code);
};

}  // namespace Vorlane
