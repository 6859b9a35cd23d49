#pragma once
#include <string>

#include "cards/PlayerCollection.h"

namespace Vorlane {

/// A card's level, and the ratings that follow from it. Cards, squads and computer teams share the same rule for
/// levels.
struct CardProgression {
    static constexpr int MaxXp = 99000, MaxLevel = 100;

    static int CeilingOf(CollectionRarity rarity);  // the highest value that a rating can grow to
    static int LevelFor(int xp);
    static int LevelOf(const PlayerCollection& owner, const PlayerCard& card);
    static bool IsMaxed(const PlayerCollection& owner, const PlayerCard& card);
    static Match::PionTalent TalentOf(const PlayerCollection& owner, const PlayerCard& card);

    static Match::PionRatings RatingsOf(const PlayerCollection& owner, const PlayerCard& card);
    static Match::PionRatings RatingsAtLevel(const PlayerCollection& owner, const PlayerCard& card, int level);
    /// At the last level, with today's talent and training.
    static Match::PionRatings PotentialOf(const PlayerCollection& owner, const PlayerCard& card);
    static Match::PionRatings Ratings(const PlayerCard& card, int level, const Match::PionTalent& talent,
                                      const Match::PionTraining& training);

    static std::string StatName(Match::PionStat stat);
    static std::string TemperamentName(Match::PionTemperament temperament);
    static std::string TemperamentEffect(Match::PionTemperament temperament);
    static std::string PotentialWord(const Match::PionTalent& talent);
};

}  // namespace Vorlane
