/*
 * Turns a card's XP, rarity, talent and training into a level and ratings, and gives the words
 * that describe them. The methods with an owner look up what that player has stored for the card
 * and pass it on: RatingsOf finds the level, RatingsAtLevel adds talent and training, and Ratings
 * hands everything to CardGrowth. Computer teams have no owner and call LevelFor and Ratings
 * directly, so both kinds of card follow the same growth.
 */
#include "cards/CardProgression.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "match/CardGrowth.h"
#include "match/SquadProgression.h"

namespace Vorlane {

using Match::PionStat;
using Match::PionTemperament;

int CardProgression::CeilingOf(CollectionRarity rarity) {
    switch (rarity) {
        case CollectionRarity::Rare: return 85;
        case CollectionRarity::Epic: return 95;
        case CollectionRarity::Legendary: return 105;
        // Common cards end up here, as would a rarity added later without its own case.
        default: return 70;
    }
}

int CardProgression::LevelFor(int xp) {
    return Match::SquadProgression::LevelForXp(xp);
}

int CardProgression::LevelOf(const PlayerCollection& owner, const PlayerCard& card) {
    return LevelFor(owner.XpOf(card.id));
}

bool CardProgression::IsMaxed(const PlayerCollection& owner, const PlayerCard& card) {
    // Compares XP, not levels, so it is independent of how LevelFor rounds.
    return owner.XpOf(card.id) >= MaxXp;
}

Match::PionTalent CardProgression::TalentOf(const PlayerCollection& owner, const PlayerCard& card) {
    // A card without a stored talent counts as average, so the ratings can be computed for cards
    // the owner has no talent for.
    return owner.TalentOf(card.id).value_or(Match::PionTalent::Average);
}

Match::PionRatings CardProgression::RatingsOf(const PlayerCollection& owner, const PlayerCard& card) {
    return RatingsAtLevel(owner, card, LevelOf(owner, card));
}

Match::PionRatings CardProgression::RatingsAtLevel(const PlayerCollection& owner, const PlayerCard& card, int level) {
    // The level comes from the caller, so a match can impose its own while talent and training
    // stay the owner's.
    return Ratings(card, level, TalentOf(owner, card), owner.TrainingOf(card.id));
}

Match::PionRatings CardProgression::PotentialOf(const PlayerCollection& owner, const PlayerCard& card) {
    // Takes no level: the result changes with talent and training, but not with the XP gained.
    return Match::CardGrowth::Potential(card.ratings, card.role, CeilingOf(card.rarity), TalentOf(owner, card),
                                        owner.TrainingOf(card.id));
}

Match::PionRatings CardProgression::Ratings(const PlayerCard& card, int level, const Match::PionTalent& talent,
                                            const Match::PionTraining& training) {
    // The level can come from match rules, so it is limited here: 0 counts as 1 and 120 as 100.
    return Match::CardGrowth::Ratings(card.ratings, card.role, std::clamp(level, 1, MaxLevel), MaxLevel,
                                      CeilingOf(card.rarity), talent, training);
}

std::string CardProgression::StatName(PionStat stat) {
    switch (stat) {
        case PionStat::Power: return Texts::Get("Stat_Power", "Puissance");
        case PionStat::Glide: return Texts::Get("Stat_Glide", "Glisse");
        case PionStat::Stability: return Texts::Get("Stat_Stability", "Stabilité");
        case PionStat::Control: return Texts::Get("Stat_Control", "Contrôle");
        // Strike is the case left over; a new stat needs its own case or it will get this name.
        default: return Texts::Get("Stat_Strike", "Frappe");
    }
}

std::string CardProgression::TemperamentName(PionTemperament temperament) {
    switch (temperament) {
        case PionTemperament::Fougueux: return Texts::Get("Temper_Fougueux", "Fougueux");
        case PionTemperament::Applique: return Texts::Get("Temper_Applique", "Appliqué");
        case PionTemperament::Vif: return Texts::Get("Temper_Vif", "Vif");
        case PionTemperament::Massif: return Texts::Get("Temper_Massif", "Massif");
        case PionTemperament::Frappeur: return Texts::Get("Temper_Frappeur", "Frappeur");
        case PionTemperament::Placide: return Texts::Get("Temper_Placide", "Placide");
        case PionTemperament::Precis: return Texts::Get("Temper_Precis", "Précis");
        case PionTemperament::Explosif: return Texts::Get("Temper_Explosif", "Explosif");
        default: return Texts::Get("Temper_Regulier", "Régulier");
    }
}

/// German nouns stay capitalized.
static std::string WithinSentence(PionStat stat) {
    const std::string name = CardProgression::StatName(stat);
    // The name goes into the middle of a sentence: "Puissance" becomes "puissance", while German
    // keeps the capital.
    return Texts::Language() == "DE" ? name : ToLower(name);
}

std::string CardProgression::TemperamentEffect(PionTemperament temperament) {
    const auto raised = Match::PionTalent::Favored(temperament), lowered = Match::PionTalent::Hindered(temperament);
    // An effect needs both a raised and a lowered stat; if either is missing, the temperament is
    // described as even.
    if (!raised || !lowered) return Texts::Get("Temper_Even", "rien en plus, rien en moins");
    // With Power raised and Glide lowered, the French text reads "+ puissance, − glisse".
    return Texts::Get("Temper_Effect", "+ {0}, − {1}", {WithinSentence(*raised), WithinSentence(*lowered)});
}

std::string CardProgression::PotentialWord(const Match::PionTalent& talent) {
    const int total = talent.Total();
    // Tested from the top down, and each limit belongs to the better word: 60 is "exceptionnel",
    // 59 "prometteur", 44 "correct" and 29 "limité".
    if (total >= 60) return Texts::Get("Potential_Great", "exceptionnel");
    if (total >= 45) return Texts::Get("Potential_Good", "prometteur");
    if (total >= 30) return Texts::Get("Potential_Fair", "correct");
    return Texts::Get("Potential_Low", "limité");
}

}  // namespace Vorlane
