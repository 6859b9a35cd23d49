/*
 * Reads the catalogue of collection items from JSON and answers questions about it. Load parses
 * the text into rows, ItemOf turns their words into enum values, and Catalogue::Add stores each
 * item and indexes it by id. The lookups in CollectionCatalog read this one shared catalogue and
 * hand out pointers into it, which hold until the next Load. The items themselves work out their
 * names, prices and XP on request.
 */
#include "cards/Catalogue.h"

#include <algorithm>
#include <unordered_map>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/SettingsFile.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "match/Powers.h"

namespace Vorlane {

namespace {

using Match::PionPower;
using Match::PlayerRole;
using Match::PowerId;

/// An item as the file stores it: enum values are readable words.
struct Row : PlayerCard {
    // These strings hide the enum fields of the same names in PlayerCard, so the file's words land
    // here and ItemOf converts them.
    std::string space = "Consumables", rarity = "Common", origin = "Inconnu", shopCurrency = "None";
    std::string role = "Defenseur", power = "None";
    VORLANE_RECORD_OF(PlayerCard, space, rarity, origin, shopCurrency, role, power)
};

struct Table {
    std::vector<Row> items;
    VORLANE_RECORD(items)
};

// In these tables a word's position is its enum value, so they must follow the order of the enums.
// "Epic" is at 2; a word inserted before it would shift it to 3.
constexpr std::string_view SpaceWords[] = {"Players", "Stadiums", "Mascots",     "Goals",
                                           "Balls",   "Emotes",   "Consumables", "Pions"};
constexpr std::string_view RarityWords[] = {"Common", "Rare", "Epic", "Legendary"};
constexpr std::string_view KingdomWords[] = {"Inconnu", "Ngowoun", "Ongola", "Djalonde", "Saokoto",    "BellAkwa",
                                             "GwaRwe",  "Abakwa",  "Fussep", "Ebolo",    "SiliconFako"};
constexpr std::string_view CurrencyWords[] = {"None", "Pieces", "Billets"};
constexpr std::string_view RoleWords[] = {"Gardien", "Defenseur", "Attaquant"};

std::vector<std::string_view> PowerWords() {
    std::vector<std::string_view> words{PionPower{}.word};  // "None", the power with the number 0
    // The position counts here too, so All() has to list the powers by number, starting at 1.
    for (const PionPower& power : PionPower::All()) words.push_back(power.word);
    return words;
}

PlayerCard ItemOf(const Row& row, const SettingsFile& file, size_t index) {
    // Copies just the PlayerCard part of the row; the enum fields are filled in below.
    PlayerCard item = row;
    // An item "ball_gold" without an icon gets "Collection/ball_gold".
    if (item.icon.empty()) item.icon = "Collection/" + item.id;
    static const std::vector<std::string_view> powerWords = PowerWords();
    const auto read = [&](const char* field, std::span<const std::string_view> known, const std::string& word,
                          auto& value) {
        const auto found = std::ranges::find(known, word);
        // The path tells where the word stands, for example items, 3, rarity.
        file.That(found != known.end(), {"items", std::to_string(index), field}, "is unknown: " + word);
        // The distance from the start of the table becomes the value: "Legendary" gives 3. The
        // cast takes the type of whichever field was passed.
        value = std::remove_reference_t<decltype(value)>(found - known.begin());
    };
    read("space", SpaceWords, row.space, item.space);
    read("rarity", RarityWords, row.rarity, item.rarity);
    read("origin", KingdomWords, row.origin, item.origin);
    read("shopCurrency", CurrencyWords, row.shopCurrency, item.shopCurrency);
    read("role", RoleWords, row.role, item.role);
    read("power", powerWords, row.power, item.power);
    return item;
}

struct Catalogue {
    // Owns the items. Each has its own place on the heap, so the pointers in `players` and the
    // keys in `byId` stay valid when this vector grows or the whole catalogue is moved.
    std::vector<std::unique_ptr<const CollectionItem>> items;
    std::vector<const PlayerCard*> players;
    std::unordered_map<std::string_view, const CollectionItem*> byId;  // the keys point into the items

    void Add(PlayerCard&& item) {
        if (item.IsPlayer()) {
            auto card = std::make_unique<const PlayerCard>(std::move(item));
            players.push_back(card.get());
            items.push_back(std::move(card));
        } else {
            // Keeps only the CollectionItem part; the card fields are dropped. That is how
            // FindPlayer can tell the two kinds apart by type.
            items.push_back(std::make_unique<const CollectionItem>(std::move(item)));
        }
        // The key must come from the stored item, as the parameter has been moved from.
        const CollectionItem& added = *items.back();
        // With a repeated id, the first item stays the one that is found; the later one is still
        // in `items`. Items without an id can't be looked up.
        if (!added.id.empty()) byId.emplace(added.id, &added);
    }
};

Catalogue& Current() {
    // Made at the first call, so it doesn't depend on the order in which other static objects are
    // set up.
    static Catalogue catalogue;
    return catalogue;
}

Catalogue Read(std::string_view text) {
    const SettingsFile file("Catalogue.json", text);
    const Table table = file.Read<Table>();
    Catalogue catalogue;
    for (size_t i = 0; i < table.items.size(); ++i) catalogue.Add(ItemOf(table.items[i], file, i));
    return catalogue;
}

}  // namespace

std::string CollectionItem::Name() const {
    const std::string name = Texts::Get("Item_" + id + "_Name", displayName);
    // The id is the last resort, so that an item without any name still shows something.
    return name.empty() ? id : name;
}

std::string CollectionItem::ShortName() const {
    std::string name = Name();
    const size_t comma = name.find(',');
    // "Lynx, gardien du fleuve" becomes "Lynx". A name that starts with a comma is kept whole, as
    // nothing would be left of it.
    if (comma != std::string::npos && comma > 0) name.resize(comma);
    return name;
}

std::string CollectionItem::Description() const {
    const std::string key = "Item_" + id + "_Description";
    // Items that give XP pass the amount to the text, so the description needn't repeat the
    // number.
    return GivenXp() > 0 ? Texts::Get(key, description, {GroupDigits(GivenXp())}) : Texts::Get(key, description);
}

bool CollectionItem::CanEquip() const {
    return IsSkin() || (space == CollectionSpace::Emotes && !emotePack.empty());
}

bool CollectionItem::ForSale() const {
    return !draft && !IsPlayer() && shopCurrency != ShopCurrency::None && shopPrice > 0;
}

int CollectionItem::PriceIn(ShopCurrency currency) const {
    // 0 means that the item can't be bought in this currency. An item at 500 Pieces with a Billets
    // price of 20 gives 500 or 20; one priced in Billets gives 0 for Pieces.
    if (!ForSale()) return 0;
    if (currency == shopCurrency) return shopPrice;
    return currency == ShopCurrency::Billets ? std::max(0, shopBilletPrice) : 0;
}

int CollectionItem::GivenXp() const {
    // The amounts depend on these exact ids; an item with another id gives no XP.
    if (id == "xp_fragment") return 100;
    if (id == "xp_small") return 400;
    return id == "xp_large" ? 2000 : 0;
}

std::string_view CollectionItem::SkinKind(CollectionSpace space) {
    switch (space) {
        case CollectionSpace::Stadiums: return "stadium";
        case CollectionSpace::Mascots: return "mascot";
        case CollectionSpace::Goals: return "goal";
        case CollectionSpace::Balls: return "ball";
        case CollectionSpace::Pions: return "pion";
        default: return {};
    }
}

int PlayerCard::SpecialtiesOf(const Match::PionRatings& ratings) {
    // A rating equal to OrdinaryMax doesn't count as a specialty.
    return int(std::ranges::count_if(Match::AllPionStats,
                                     [&](Match::PionStat stat) { return ratings.Of(stat) > OrdinaryMax; }));
}

int PlayerCard::DuplicateXp() const {
    // Limits the value first, then rounds down to a full hundred: 50 gives 100, 250 gives 200 and
    // 120000 gives 99000. Zero or less falls through to the rarity's amount.
    if (duplicateXp > 0) return std::clamp(duplicateXp, 100, 99000) / 100 * 100;
    switch (rarity) {
        case CollectionRarity::Rare: return 200;
        case CollectionRarity::Epic: return 400;
        case CollectionRarity::Legendary: return 800;
        default: return 100;
    }
}

bool CollectionCatalog::Load(std::string_view text) {
    // Emptied first, so a failed load leaves no items rather than the old ones. Pointers from the
    // previous catalogue end here, so callers must fetch their cards again.
    Current() = {};
    try {
        // Read fills a catalogue of its own, so an error halfway through doesn't leave half the
        // items here.
        Current() = Read(text);
        return true;
    } catch (const SettingsError& e) {
        LogError(std::string("[Collection] ") + e.what());
        return false;
    }
}

CollectionCatalog::ItemList CollectionCatalog::Items() {
    return Current().items;
}

std::vector<const CollectionItem*> CollectionCatalog::Of(CollectionSpace space) {
    std::vector<const CollectionItem*> found;
    for (const auto& item : Items())
        if (item->space == space) found.push_back(item.get());
    return found;
}

const std::vector<const PlayerCard*>& CollectionCatalog::Players() {
    return Current().players;
}

const CollectionItem* CollectionCatalog::Find(std::string_view id) {
    const auto found = Current().byId.find(id);
    return found == Current().byId.end() ? nullptr : found->second;
}

const PlayerCard* CollectionCatalog::FindPlayer(std::string_view id) {
    // Gives null both for an unknown id and for an item that isn't a player, as dynamic_cast
    // passes null on.
    return dynamic_cast<const PlayerCard*>(Find(id));
}

std::vector<const PlayerCard*> CollectionCatalog::StarterSquad() {
    std::vector<const PlayerCard*> squad;
    std::ranges::copy_if(Players(), std::back_inserter(squad), &PlayerCard::starter);
    // Puts the keeper first, then defenders, then attackers, and keeps the catalogue's order
    // within a role. CardSquadSource::BuildLineup keeps a squad's order only if the keeper leads.
    std::ranges::stable_sort(squad, {}, &PlayerCard::role);
    return squad;
}

const CollectionItem* CollectionCatalog::DefaultOf(CollectionSpace space) {
    // Needs both flags; if several items have them, the first in the file is chosen.
    for (const auto& item : Items())
        if (item->space == space && item->defaultSkin && item->availableByDefault) return item.get();
    return nullptr;
}

std::string_view CollectionCatalog::WordOf(Kingdom kingdom) {
    // A number outside the table gives "Inconnu" instead of reading past the end.
    return KingdomWords[size_t(kingdom) < std::size(KingdomWords) ? size_t(kingdom) : 0];
}

std::string_view CollectionCatalog::WordOf(PowerId power) {
    return PionPower::For(power).word;
}

std::string CollectionCatalog::CodeOf(CollectionRarity rarity) {
    // The code is the file's word in lower case: Epic gives "epic".
    return ToLower(RarityWords[size_t(rarity)]);
}

CollectionRarity CollectionCatalog::RarityOf(std::string_view code) {
    for (CollectionRarity rarity : {CollectionRarity::Rare, CollectionRarity::Epic, CollectionRarity::Legendary})
        if (CodeOf(rarity) == code) return rarity;
    // Stands for "common" and for unknown codes alike; a caller who must tell them apart compares
    // CodeOf of the result with the code, as CardLimits::Of does.
    return CollectionRarity::Common;
}

std::string CollectionCatalog::SpaceName(CollectionSpace space) {
    switch (space) {
        case CollectionSpace::Players: return Texts::Get("Collection_Players", "Joueurs");
        case CollectionSpace::Stadiums: return Texts::Get("Collection_Stadiums", "Stades");
        case CollectionSpace::Mascots: return Texts::Get("Collection_Mascots", "Mascottes");
        case CollectionSpace::Goals: return Texts::Get("Collection_Goals", "Cages");
        case CollectionSpace::Balls: return Texts::Get("Collection_Balls", "Ballons");
        case CollectionSpace::Emotes: return Texts::Get("Collection_Emotes", "Émotes");
        case CollectionSpace::Pions: return Texts::Get("Collection_Pions", "Pions");
        // Consumables have no case of their own and get their name here.
        default: return Texts::Get("Collection_Consumables", "Consommables");
    }
}

std::string CollectionCatalog::RoleName(Match::PlayerRole role) {
    switch (role) {
        case Match::PlayerRole::Gardien: return Texts::Get("Role_Keeper", "Gardien");
        case Match::PlayerRole::Attaquant: return Texts::Get("Role_Striker", "Attaquant");
        default: return Texts::Get("Role_Defender", "Défenseur");
    }
}

std::string CollectionCatalog::RarityName(CollectionRarity rarity) {
    switch (rarity) {
        case CollectionRarity::Rare: return Texts::Get("Collection_Rare", "Rare");
        case CollectionRarity::Epic: return Texts::Get("Collection_Epic", "Épique");
        case CollectionRarity::Legendary: return Texts::Get("Collection_Legendary", "Légendaire");
        default: return Texts::Get("Collection_Common", "Commun");
    }
}

}  // namespace Vorlane
