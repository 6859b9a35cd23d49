/*
 * Turns a list of card ids into a match lineup under the rules of an online match. CardLimits::Of
 * translates the rules, Permitted drops the cards they exclude, and BuildLineup gives each
 * requested pion a card, with its level limited before its ratings are computed. BotSquad uses
 * Take and SlotFor too, so its lineups are filled in the same way.
 */
#include "cards/CardSquadSource.h"

#include "base/Hash.h"
#include "cards/CardProgression.h"
#include "cards/Kingdoms.h"

namespace Vorlane {

using Match::LineupSlot;
using Match::MatchLineup;
using Match::PionSlotRequest;
using Match::PlayerRole;

CardLimits CardLimits::Of(const OnlineConfig& rules) {
    CardLimits limits{.maxLevel = rules.max_level, .fixedLevel = rules.fixed_level};
    const auto rarity = CollectionCatalog::RarityOf(rules.max_rarity);
    // RarityOf gives Common for a word it doesn't know. Turning it back shows the difference:
    // "common" returns as "common", but "gold" does too, so it doesn't match and sets no limit.
    if (CollectionCatalog::CodeOf(rarity) == rules.max_rarity) limits.maxRarity = rarity;  // unknown: allows all cards
    // Starts at 1 to skip Inconnu. A kingdom that matches no file id leaves Inconnu, which allows
    // all.
    if (!rules.kingdom.empty())
        for (int kingdom = 1; kingdom <= int(Kingdom::SiliconFako); ++kingdom)
            if (Kingdoms::FileId(Kingdom(kingdom)) == rules.kingdom) limits.kingdom = Kingdom(kingdom);
    return limits;
}

bool CardLimits::Allows(const PlayerCard& card) const {
    // Relies on the enum's order, from Common up to Legendary.
    if (maxRarity && card.rarity > *maxRarity) return false;
    return kingdom == Kingdom::Inconnu || card.origin == kingdom;
}

int CardLimits::LevelFor(int ownLevel) const {
    // A fixed level goes before the cap: with fixed 50 and cap 30, a card of level 12 plays at 50.
    // With the cap alone, level 40 becomes 30.
    if (fixedLevel > 0) return fixedLevel;
    return maxLevel > 0 ? std::min(ownLevel, maxLevel) : ownLevel;
}

int CardSquadSource::PlayerId(std::string_view cardId) {
    // Ids lie between 900000 and 989999.
    return IdBase + int(Fnv1aUtf16(cardId) % IdRange);
}

std::string CardSquadSource::CardOf(int playerId, std::span<const std::string> squad) {
    // The hash can't be reversed, so each card's number is computed and compared; the first match
    // wins.
    for (const std::string& id : squad)
        if (PlayerId(id) == playerId) return id;
    return {};
}

LineupSlot CardSquadSource::SlotFor(int pionId, const PlayerCard& card, int level, const Match::PionRatings& ratings) {
    return {pionId, PlayerId(card.id), card.ShortName(), card.role, card.id, level, ratings, card.power};
}

int CardSquadSource::Take(std::span<const PlayerCard* const> cards, PlayerRole role, std::set<int>& used) {
    int spare = -1;
    for (int i = 0; i < int(cards.size()); ++i) {
        if (used.contains(i)) continue;
        if (cards[i]->role == role) {
            used.insert(i);
            return i;
        }
        // Remembers the first free card of another role, used only if the whole list has none of
        // the wanted role.
        if (spare < 0) spare = i;
    }
    if (spare >= 0) used.insert(spare);
    return spare;
}

static std::vector<const PlayerCard*> Permitted(std::span<const std::string> squad, const CardLimits& limits) {
    std::vector<const PlayerCard*> cards;
    for (const std::string& id : squad)
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id); card && limits.Allows(*card))
            cards.push_back(card);
    return cards;
}

std::optional<MatchLineup> CardSquadSource::BuildLineup(const PlayerCollection& owner,
                                                        std::span<const std::string> squad, const CardLimits& limits,
                                                        std::span<const PionSlotRequest> pions) {
    const auto cards = Permitted(squad, limits);
    if (pions.empty() || cards.size() < pions.size()) return {};
    // The check above ensures that there is a first card to look at.
    const bool inOrder = cards.size() == pions.size() && cards[0]->role == PlayerRole::Gardien;

    MatchLineup lineup;
    std::set<int> used;
    for (const PionSlotRequest& pion : pions) {
        // In order, the number of places already filled is the index of the next card.
        const int place = inOrder ? lineup.Count() : Take(cards, pion.role, used);
        const PlayerCard& card = *cards[place];
        const int level = limits.LevelFor(CardProgression::LevelOf(owner, card));
        const auto ratings = CardProgression::RatingsAtLevel(owner, card, level);
        lineup.players.push_back(SlotFor(pion.pionId, card, level, ratings));
    }
    return lineup;
}

}  // namespace Vorlane
