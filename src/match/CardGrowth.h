#pragma once
#include "match/Ratings.h"

namespace Vorlane::Match {

/// How a card's ratings grow with its level: from the printed values towards a ceiling for each stat, which depends on
/// rarity, talent, temperament and training. Stats that matter for the card's role get closest to it.
struct CardGrowth {
    static constexpr double Dominant = 1.0, Secondary = 0.75, Other = 0.5;  // affinities
    static constexpr double TemperamentBonus = 3;
    static constexpr double PotentialStep = 0.6;  // ceiling lost for a missing point of talent
    static constexpr double TrainingSpan = 6.0;   // ceiling lost without any training

    static double Affinity(PlayerRole role, PionStat stat);
    /// As if fully trained.
    static double Ceiling(int rarityCeiling, const PionTalent& talent, PionStat stat);
    static double Ceiling(int rarityCeiling, const PionTalent& talent, const PionTraining& training, PionStat stat);
    static double Progress(int level, int maxLevel);
    static PionRatings Ratings(const PionRatings& card, PlayerRole role, int level, int maxLevel, int rarityCeiling,
                               const PionTalent& talent, const PionTraining& training);
    /// The ratings at the card's last level.
    static PionRatings Potential(const PionRatings& card, PlayerRole role, int rarityCeiling, const PionTalent& talent,
                                 const PionTraining& training);
};

}  // namespace Vorlane::Match
