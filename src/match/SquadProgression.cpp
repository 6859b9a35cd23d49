/*
 * Converts experience to levels and levels to rating bonuses. The level is always derived from the
 * total experience through XpForLevel, so that curve alone decides where levels start. Both Apply
 * overloads and Cap end in Raise, which adds a bonus, possibly zero, and limits each stat. Sums
 * are made in 64 bits and brought back into range rather than left to overflow.
 */
#include "match/SquadProgression.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Vorlane::Match {

namespace {

int Saturated(int64_t value) {
    return int(std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

int Grow(int rating, int bonus, int ceiling) {
    // A rating already above the ceiling is lowered to it: 105 with a ceiling of 99 becomes 99,
    // whatever the bonus.
    return int(std::clamp<int64_t>(int64_t(rating) + bonus, 0, ceiling));
}

PionRatings Raise(const PionRatings& r, const PionRatings& bonus, int ceiling) {
    return {Grow(r.power, bonus.power, ceiling), Grow(r.glide, bonus.glide, ceiling),
            Grow(r.stability, bonus.stability, ceiling), Grow(r.control, bonus.control, ceiling),
            Grow(r.strike, bonus.strike, ceiling)};
}

PionRatings BonusOf(PlayerRole role, int level) {
    const double share =
        (double(level) - SquadProgression::MinLevel) / (SquadProgression::MaxLevel - SquadProgression::MinLevel);
    const float progress = float(std::clamp(share, 0.0, 1.0));
    if (progress <= 0) return {};
    // Adding 0.5 before the cut rounds to nearest. Level 50 gives 9 and 3, level 100 gives 19 and
    // 6.
    const int major = int(SquadProgression::ContractGain * progress + 0.5);
    const int minor = int(SquadProgression::ContractGain * progress / 3 + 0.5);
    auto gain = [&](PlayerRole owner) { return role == owner ? major : minor; };
    // Control is no role's own stat here, so everyone gets the minor gain. Attackers get the major
    // one twice, for power and strike.
    return {gain(PlayerRole::Attaquant), gain(PlayerRole::Defenseur), gain(PlayerRole::Gardien), minor,
            gain(PlayerRole::Attaquant)};
}

}  // namespace

int SquadProgression::XpForLevel(int level) {
    // Level 2 starts at 20, level 3 at 60 and level 100 at 99000. Halving the curve first is exact
    // only while XpCurve is even.
    return level < 2 ? 0 : Saturated(int64_t(XpCurve / 2) * level * (int64_t(level) - 1));
}

int SquadProgression::LevelForXp(int xp) {
    // Starts at the lowest level, so negative experience still gives level 1. With 59 the level is
    // 2, with 60 it is 3.
    int level = MinLevel;
    while (level < MaxLevel && xp >= XpForLevel(level + 1)) ++level;
    return level;
}

int SquadProgression::XpToNextLevel(int xp) {
    const int level = LevelForXp(xp);
    return level == MaxLevel ? 0 : Saturated(int64_t(XpForLevel(level + 1)) - xp);
}

int SquadProgression::XpEarned(int goalsScored, MatchResult result) {
    const int bonus = result == MatchResult::Win ? XpWinBonus : result == MatchResult::Draw ? XpDrawBonus : 0;
    // A win with two goals earns 200 + 40 + 60 = 300; a defeat gets no bonus but keeps the rest.
    return Saturated(int64_t(XpPerGoal) * goalsScored + XpPerMatch + bonus);
}

PionRatings SquadProgression::Apply(const PionRatings& base, PlayerRole role, int level) {
    return Apply(base, role, level, RatingCeiling);
}

PionRatings SquadProgression::Apply(const PionRatings& base, PlayerRole role, int level, int ceiling) {
    // The lower limit of 1 keeps the ceiling above the 0 that Grow clamps from; std::clamp is
    // undefined when its limits cross.
    return Raise(base, BonusOf(role, level), std::clamp(ceiling, 1, PionRatings::Maximum));
}

PionRatings SquadProgression::Cap(const PionRatings& ratings, int ceiling) {
    return Raise(ratings, {}, std::clamp(ceiling, 1, PionRatings::Maximum));
}

}  // namespace Vorlane::Match
