/*
 * Computes a card's ratings from its printed values, level, role, talent and training, without
 * keeping any state. `Ratings` joins the parts for each stat: `Ceiling` gives the limit,
 * `Progress` times `Affinity` the share of the way from the printed value to it, and `Grow` the
 * rounded result. `Potential` takes the same path at full progress.
 */
#include "match/CardGrowth.h"

#include <algorithm>

namespace Vorlane::Match {

namespace {

struct RoleStats {
    PionStat dominant, secondary;
};

RoleStats StatsOf(PlayerRole role) {
    switch (role) {
        case PlayerRole::Gardien: return {PionStat::Stability, PionStat::Control};
        case PlayerRole::Defenseur: return {PionStat::Glide, PionStat::Stability};
        default: return {PionStat::Power, PionStat::Strike};
    }
}

/// Growth never lowers a rating; only the rarity's ceiling does.
int Grow(int base, double ceiling, double share, int rarityCeiling) {
    // A printed value at or above the stat's ceiling stays as it is. Adding 0.5 before the cut to
    // int rounds to the nearest: base 60, ceiling 75.4 and share 0.5 give 67.7, so 68.
    const double room = ceiling - base;
    const int grown = room <= 0 ? base : int(base + share * room + 0.5);
    return std::max(0, std::min(grown, rarityCeiling));
}

}  // namespace

double CardGrowth::Affinity(PlayerRole role, PionStat stat) {
    const RoleStats stats = StatsOf(role);
    return stat == stats.dominant ? Dominant : stat == stats.secondary ? Secondary : Other;
}

double CardGrowth::Ceiling(int rarityCeiling, const PionTalent& talent, PionStat stat) {
    constexpr int Full = PionTraining::MaxStat;
    return Ceiling(rarityCeiling, talent, {Full, Full, Full, Full, Full}, stat);
}

double CardGrowth::Ceiling(int rarityCeiling, const PionTalent& talent, const PionTraining& training, PionStat stat) {
    const double trained = std::clamp(double(training.Of(stat)) / PionTraining::MaxStat, 0.0, 1.0);
    // With a rarity ceiling of 90, a talent 5 points below the maximum and half the training, this
    // is 90 - 3 - 3 = 84.
    double ceiling =
        rarityCeiling - PotentialStep * (PionTalent::MaxValue - talent.Of(stat)) - TrainingSpan * (1 - trained);
    if (PionTalent::Favored(talent.temperament) == stat) ceiling += TemperamentBonus;
    if (PionTalent::Hindered(talent.temperament) == stat) ceiling -= TemperamentBonus;
    // The temperament's bonus can only make up for missing talent or training, since the result
    // stays within the rarity's ceiling.
    return ceiling < 0 ? 0 : std::min(double(rarityCeiling), ceiling);
}

double CardGrowth::Progress(int level, int maxLevel) {
    // The first level gives 0 and the last 1. With fewer than two levels the card counts as fully
    // grown, which avoids a division by zero and is what `Potential` relies on.
    return maxLevel < 2 ? 1 : std::clamp((double(level) - 1) / (maxLevel - 1), 0.0, 1.0);
}

PionRatings CardGrowth::Ratings(const PionRatings& card, PlayerRole role, int level, int maxLevel, int rarityCeiling,
                                const PionTalent& talent, const PionTraining& training) {
    const double progress = Progress(level, maxLevel);
    auto grown = [&](PionStat stat) {
        return Grow(card.Of(stat), Ceiling(rarityCeiling, talent, training, stat), progress * Affinity(role, stat),
                    rarityCeiling);
    };
    using enum PionStat;
    return {grown(Power), grown(Glide), grown(Stability), grown(Control), grown(Strike)};
}

PionRatings CardGrowth::Potential(const PionRatings& card, PlayerRole role, int rarityCeiling, const PionTalent& talent,
                                  const PionTraining& training) {
    constexpr int LastLevel = 1;  // any number does: growth is complete at the last level
    return Ratings(card, role, LastLevel, LastLevel, rarityCeiling, talent, training);
}

}  // namespace Vorlane::Match
