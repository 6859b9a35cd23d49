/*
 * Turns card ratings into the physical multipliers of a piece, and answers lookups by stat for
 * ratings, talent and training. The three structs share their field names, so one pair of
 * templates reads them all. Ratings pass through Rated where an unset value is possible, and both
 * Modified and Scale limit them to 0 to Maximum, so a rating outside that range can't stretch a
 * multiplier further.
 */
#include "match/Ratings.h"

#include <algorithm>

#include "base/Hash.h"
#include "base/Math.h"

namespace Vorlane::Match {

namespace {

template <class Stats>
int StatOf(const Stats& stats, PionStat stat) {
    switch (stat) {
        case PionStat::Power: return stats.power;
        case PionStat::Glide: return stats.glide;
        case PionStat::Stability: return stats.stability;
        case PionStat::Control: return stats.control;
        // Strike comes here, and so does any value outside the enum.
        default: return stats.strike;
    }
}

template <class Stats>
int Sum(const Stats& stats) {
    return stats.power + stats.glide + stats.stability + stats.control + stats.strike;
}

struct TemperamentEffect {
    PionStat favored, hindered;
};

std::optional<TemperamentEffect> EffectOf(PionTemperament temperament) {
    using enum PionStat;
    switch (temperament) {
        case PionTemperament::Fougueux: return TemperamentEffect{Power, Control};
        case PionTemperament::Applique: return TemperamentEffect{Control, Power};
        case PionTemperament::Vif: return TemperamentEffect{Glide, Stability};
        case PionTemperament::Massif: return TemperamentEffect{Stability, Glide};
        case PionTemperament::Frappeur: return TemperamentEffect{Strike, Glide};
        case PionTemperament::Placide: return TemperamentEffect{Stability, Strike};
        case PionTemperament::Precis: return TemperamentEffect{Control, Strike};
        case PionTemperament::Explosif: return TemperamentEffect{Power, Stability};
        // Regulier favors and hinders nothing; a number outside the enum is treated the same way.
        default: return {};
    }
}

}  // namespace

std::string_view ShortLabel(PlayerRole role) {
    switch (role) {
        case PlayerRole::Gardien: return "G";
        case PlayerRole::Defenseur: return "DEF";
        default: return "ATT";
    }
}

int PionRatings::Of(PionStat stat) const {
    return StatOf(*this, stat);
}

// Unset control and strike become 50 before the factor applies, so a factor of 1.5 makes them 75.
// The other three have no such default: a power of 0 stays 0.
PionRatings PionRatings::WithFactor(float factor) const {
    return {Modified(power, factor), Modified(glide, factor), Modified(stability, factor),
            Modified(Rated(control), factor), Modified(Rated(strike), factor)};
}

float PionRatings::ShotSpeedMultiplier() const {
    return Scale(power, 0.85f, 1.15f);
}
// Falls as glide rises, so a piece with more glide brakes less and slides further.
float PionRatings::DecelerationMultiplier() const {
    return Scale(glide, 1.25f, 0.80f);
}
float PionRatings::MassMultiplier() const {
    return Scale(stability, 0.70f, 1.40f);
}
float PionRatings::AimSpreadDegrees() const {
    return Scale(Rated(control), 5.0f, 0.0f);
}
float PionRatings::BallStrikeMultiplier() const {
    return Scale(Rated(strike), 0.85f, 1.15f);
}

int PionRatings::Modified(int value, float factor) {
    // A factor of exactly 1 skips the rounding but not the limits: 130 still comes out as 120, as
    // does 90 at a factor of 1.5.
    const int changed = factor == 1 ? value : RoundHalfAway(double(value) * double(factor));
    return std::clamp(changed, 0, Maximum);
}

int PionRatings::Rated(int rating) {
    return rating < 1 ? Average : rating;
}

float PionRatings::Scale(int rating, float atZero, float atReference) {
    // A straight line through both end values that goes on past the reference. For mass, 0 gives
    // 0.70, 99 gives 1.40 and 120 about 1.55.
    return atZero + (atReference - atZero) * (float(std::clamp(rating, 0, Maximum)) / Reference);
}

int PionTalent::Of(PionStat stat) const {
    return StatOf(*this, stat);
}

int PionTalent::Total() const {
    return Sum(*this);
}

std::optional<PionStat> PionTalent::Favored(PionTemperament temperament) {
    const auto effect = EffectOf(temperament);
    return effect ? std::optional(effect->favored) : std::nullopt;
}

std::optional<PionStat> PionTalent::Hindered(PionTemperament temperament) {
    const auto effect = EffectOf(temperament);
    return effect ? std::optional(effect->hindered) : std::nullopt;
}

int PionTraining::Of(PionStat stat) const {
    return StatOf(*this, stat);
}

int PionTraining::Total() const {
    return Sum(*this);
}

int StableId::FromName(std::string_view name) {
    // The mask clears the sign bit, so the conversion to int can't turn negative. Two hashes that
    // differ in that bit alone share an id.
    return name.empty() ? 0 : int(Fnv1aUtf16(name) & 0x7FFFFFFF);
}

}  // namespace Vorlane::Match
