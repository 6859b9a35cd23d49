/*
 * Holds the shipped catalogue against what refers to it: French texts, drawings, power sounds, and
 * the rules for prices, rarities and starter cards. The fixture loads the real file anew before
 * each of its tests, which is needed because the plain tests put small tables into the same static
 * catalogue. Paths are relative, so the tests have to run from the folder that contains content.
 * Checks in the loops over items use EXPECT and name the item, so that one run lists all
 * offenders.
 */
#include <algorithm>
#include <filesystem>
#include <map>
#include <regex>
#include <set>

#include "CatalogueFixture.h"
#include "cards/CardSquadSource.h"
#include "cards/EmoteItems.h"
#include "cards/Kingdoms.h"
#include "cards/PowerText.h"
#include "match/Powers.h"

using namespace Vorlane;
using Match::PlayerRole;
using Match::PowerId;

namespace {

class CatalogueContent : public WithCatalogue {};

// Null for an item of another class. HasOnlyItemsThatCanBeObtained checks that this agrees with
// IsPlayer().
const PlayerCard* PlayerCardOf(const CollectionItem& item) {
    return dynamic_cast<const PlayerCard*>(&item);
}

}  // namespace

TEST_F(CatalogueContent, GivesEveryItemAUniqueIdAndTexts) {
    const std::regex good("[A-Za-z0-9_-]{1,96}");
    const auto texts = Files::ReadText("content/Localization/Localization_FR.json");
    std::set<std::string> ids;
    std::map<int, std::string> players;
    for (const auto& item : CollectionCatalog::Items()) {
        EXPECT_TRUE(std::regex_match(item->id, good)) << item->id;
        EXPECT_TRUE(ids.insert(item->id).second) << item->id << " stands twice";
        EXPECT_FALSE(item->icon.empty()) << item->id;
        for (const char* text : {"_Name", "_Description"})
            EXPECT_NE(texts->find("\"Item_" + item->id + text + "\""), std::string::npos) << item->id << text;
        if (!item->IsPlayer()) continue;
        // The number is worked out from the id, so two ids could meet in one number. emplace then
        // leaves the map as it is and returns the earlier entry, which lets the message name both
        // cards.
        const auto [other, alone] = players.emplace(CardSquadSource::PlayerId(item->id), item->id);
        EXPECT_TRUE(alone) << item->id << " has the same player number as " << other->second;
    }
}

TEST_F(CatalogueContent, HasWhatANewPlayerNeeds) {
    std::vector<PlayerRole> roles;
    for (const PlayerCard* card : CollectionCatalog::StarterSquad()) {
        roles.push_back(card->role);
        EXPECT_EQ(card->power, PowerId::None) << card->id;
        EXPECT_FALSE(card->remoteMedia || card->draft) << card->id;
    }
    using enum PlayerRole;
    EXPECT_EQ(roles, (std::vector{Gardien, Defenseur, Defenseur, Attaquant, Attaquant}));

    for (const char* id : {"xp_fragment", "xp_small", "xp_large"}) {
        ASSERT_TRUE(CollectionCatalog::Find(id)) << id;
        EXPECT_GT(CollectionCatalog::Find(id)->GivenXp(), 0) << id;
    }
    const CollectionItem* emotes = CollectionCatalog::Find("emotepackfree");
    ASSERT_TRUE(emotes);
    EXPECT_TRUE(emotes->availableByDefault && emotes->emotePack == emotes->id);
    // A space with a skin kind needs exactly one default skin: with none a player would have
    // nothing to fall back on, with two the choice would be open.
    for (CollectionSpace space : CollectionCatalog::Spaces)
        if (!CollectionItem::SkinKind(space).empty())
            EXPECT_EQ(std::ranges::count_if(CollectionCatalog::Of(space), &CollectionItem::defaultSkin), 1)
                << CollectionItem::SkinKind(space);
}

TEST_F(CatalogueContent, HasPicturesSoundsAndTextsForEachPower) {
    const std::string texts = Files::ReadText("content/Localization/Localization_FR.json").value_or("");
    for (const Match::PionPower& power : Match::PionPower::All()) {
        const std::string word(power.word);
        EXPECT_TRUE(std::filesystem::exists("content/art/Powers/" + word + ".svg")) << word;
        EXPECT_TRUE(std::filesystem::exists("content/audio/SFX/power_" + word + ".txt")) << word;
        // The opening quote is part of what is searched, so an OpponentPower_ key can't pass for a
        // missing Power_ key.
        for (const char* key : {"OpponentPower_", "Power_"})
            EXPECT_NE(texts.find('"' + (key + word) + '"'), texts.npos) << key << word;
        EXPECT_FALSE(PowerText::Title(power.id).empty() || PowerText::Description(power.id).empty()) << word;
        EXPECT_EQ(CollectionCatalog::WordOf(power.id), word);
    }
}

TEST_F(CatalogueContent, GivesPowersToTheRightCards) {
    std::map<PowerId, int> owners;
    std::map<CollectionRarity, int> drawable;
    for (const PlayerCard* card : CollectionCatalog::Players()) {
        ++owners[card->power];
        // Reward-only and draft cards don't count. An entry appears in the map with the first card
        // of a rarity, so the size of 4 below means that four rarities have at least one other
        // card.
        if (!card->rewardOnly && !card->draft) ++drawable[card->rarity];
        // Relies on the order of the enumerators. Rarities between Common and Epic may go with or
        // without a power.
        if (card->rarity >= CollectionRarity::Epic) EXPECT_NE(card->power, PowerId::None) << card->id;
        if (card->rarity == CollectionRarity::Common) EXPECT_EQ(card->power, PowerId::None) << card->id;
        if (card->power != PowerId::None) EXPECT_TRUE(Match::PionPower::For(card->power).Exists()) << card->id;
    }
    EXPECT_EQ(drawable.size(), 4u);
    // Their descriptions name the only player who has them.
    for (PowerId power :
         {PowerId::StoneField, PowerId::ForestSanctuary, PowerId::RockSphere, PowerId::RattanWeave, PowerId::FernVeil})
        EXPECT_EQ(owners[power], 1) << int(power);

    const PlayerCard* gift = CollectionCatalog::FindPlayer("Ndzima");
    ASSERT_TRUE(gift);
    EXPECT_TRUE(gift->rewardOnly && gift->rarity == CollectionRarity::Epic && gift->role == PlayerRole::Gardien);
    // Compares presence, not pointers: the card and the stadium have to be in the catalogue
    // together or both be absent.
    EXPECT_EQ(!CollectionCatalog::Find("player_yinde"), !CollectionCatalog::Find("stadium_fussep"));
}

TEST_F(CatalogueContent, HasOnlyItemsThatCanBeObtained) {
    for (const auto& item : CollectionCatalog::Items()) {
        const PlayerCard* card = PlayerCardOf(*item);
        EXPECT_EQ(card != nullptr, item->IsPlayer()) << item->id;
        // Price and currency go together: a price without a currency fails, and so does a currency
        // without a price.
        EXPECT_EQ(item->shopPrice > 0, item->shopCurrency != ShopCurrency::None) << item->id;
        EXPECT_FALSE(item->availableByDefault && item->ForSale()) << item->id;
        EXPECT_EQ(item->space == CollectionSpace::Emotes, !item->emotePack.empty()) << item->id;
        if (card) EXPECT_FALSE(card->cardArt.empty()) << item->id;
        EXPECT_TRUE(card || item->draft || item->availableByDefault || item->ForSale() || item->GivenXp() > 0)
            << item->id << " can't be had";
    }
}

TEST(Catalogue, FindsTheFirstOfAnIdAndRefusesABrokenTable) {
    ASSERT_TRUE(
        CollectionCatalog::Load(R"({"items": [{"id": "twice", "shopPrice": 1}, {"id": "twice"}, {"id": ""}]})"));
    EXPECT_EQ(CollectionCatalog::Find("twice")->shopPrice, 1);
    // Items without a space land among the consumables. The repeated id and the empty one are
    // still listed, hence 3, though Find returns the first "twice" and nothing for "".
    EXPECT_EQ(CollectionCatalog::Of(CollectionSpace::Consumables).size(), 3u);
    EXPECT_FALSE(CollectionCatalog::Find(""));
    // One unknown rarity refuses the whole table, and the items loaded before are gone as well.
    EXPECT_FALSE(CollectionCatalog::Load(R"({"items": [{"id": "new", "rarity": "Mythic"}]})"));
    EXPECT_TRUE(CollectionCatalog::Items().empty());
    EXPECT_FALSE(CollectionCatalog::Find("twice"));
}

TEST(Catalogue, RoundsDuplicateXpToHundreds) {
    // For a legendary card, 0 stands for the default of 800. Other values go down to full
    // hundreds, 250 to 200, but not below 100, so 50 gives 100, and not above 99000.
    for (auto [given, counted] : {std::pair{0, 800}, {50, 100}, {150, 100}, {250, 200}, {120000, 99000}}) {
        PlayerCard card;
        card.rarity = CollectionRarity::Legendary;
        card.duplicateXp = given;
        EXPECT_EQ(card.DuplicateXp(), counted) << given;
    }
}

TEST(Catalogue, CountsSpecialties) {
    // 21, 50 and 99 count; 20 is just too low.
    EXPECT_EQ(PlayerCard::SpecialtiesOf({21, 20, 50, 0, 99}), 3);
}

TEST_F(CatalogueContent, HasAPictureForEverything) {
    const auto expectDrawing = [](const std::string& path, const std::string& owner) {
        EXPECT_TRUE(std::filesystem::exists("content/art/" + path + ".svg")) << owner << " lacks " << path << ".svg";
    };
    const auto texts = Files::ReadText("content/Localization/Localization_FR.json");
    for (const auto& item : CollectionCatalog::Items()) {
        const std::string& id = item->id;
        if (const PlayerCard* card = PlayerCardOf(*item)) {
            expectDrawing(item->icon, id);
            // Swaps the first folder of the path: "a/b" becomes "Faces/b". The path needs a slash,
            // because substr throws when find returns npos.
            expectDrawing("Faces" + card->cardArt.substr(card->cardArt.find('/')), id);  // the same drawing, larger
        } else if (item->space == CollectionSpace::Emotes) {
            expectDrawing("Emotes/" + id, id);
            // An emote's id is its pack's prefix plus a mood, and PackOf has to lead from there
            // back to the pack.
            for (const std::string mood : EmoteItems::Moods) {
                const std::string emote = EmoteItems::PrefixOf(id) + mood;
                expectDrawing("Emotes/" + emote, id);
                EXPECT_EQ(EmoteItems::PackOf(emote), id) << emote;
                EXPECT_NE(texts->find("\"Emote_" + emote + "_Name\""), texts->npos)
                    << id << " lacks a name of " << emote;
            }
        } else {
            expectDrawing(item->icon, id);
        }
        if (item->space == CollectionSpace::Stadiums) expectDrawing("Collection/Arenas/" + id, id);
        const bool textured = item->space == CollectionSpace::Balls || item->space == CollectionSpace::Pions;
        if (textured && !item->defaultSkin) expectDrawing("Match/" + id, id);
    }
    // Walks through the numbers of the enumerators, so a kingdom placed before Ngowoun or after
    // SiliconFako would not be checked.
    for (int kingdom = int(Kingdom::Ngowoun); kingdom <= int(Kingdom::SiliconFako); ++kingdom)
        expectDrawing("Royaumes/" + Kingdoms::FileId(Kingdom(kingdom)), "a kingdom");
}
