#pragma once
// What a player card is worth on the pitch: five ratings, the talent and training that let them grow, and the physical
// multipliers that a piece takes from them. Pure values, the same on every phone.

#include <optional>
#include <string_view>

#include "base/Json.h"

namespace Vorlane::Match {

enum class PionStat { Power, Glide, Stability, Control, Strike };
inline constexpr PionStat AllPionStats[] = {PionStat::Power, PionStat::Glide, PionStat::Stability, PionStat::Control,
                                            PionStat::Strike};

enum class PlayerRole { Gardien, Defenseur, Attaquant };
std::string_view ShortLabel(PlayerRole role);  // "G", "DEF", "ATT"

enum class PionTemperament { Regulier, Fougueux, Applique, Vif, Massif, Frappeur, Placide, Precis, Explosif };
inline constexpr int PionTemperaments = int(PionTemperament::Explosif) + 1;

struct PionRatings {
    static constexpr int Average = 50;
    static constexpr int Reference = 99;  // where every multiplier reaches its nominal end value
    static constexpr int Maximum = 120;   // the highest rating that any formula reads
    static const PionRatings Default;     // all average

    /// A control or strike below 1 was never set (older cards had neither) and reads as average.
    int power = 0, glide = 0, stability = 0, control = 0, strike = 0;

    int Of(PionStat stat) const;
    PionRatings WithFactor(float factor) const;

    float ShotSpeedMultiplier() const;
    float DecelerationMultiplier() const;
    float MassMultiplier() const;
    float AimSpreadDegrees() const;  // slightly negative above the reference
    float BallStrikeMultiplier() const;

    static int Modified(int value, float factor);
    static int Rated(int rating);
    static float Scale(int rating, float atZero, float atReference);

    bool operator==(const PionRatings&) const = default;
    VORLANE_RECORD(power, glide, stability, control, strike)
};
inline constexpr PionRatings PionRatings::Default{Average, Average, Average, Average, Average};

/// A card's innate talent: how near each stat may come to its rarity's ceiling.
struct PionTalent {
    static constexpr int MaxValue = 15;
    static const PionTalent Average;

    int power = 0, glide = 0, stability = 0, control = 0, strike = 0;
    PionTemperament temperament = PionTemperament::Regulier;

    int Of(PionStat stat) const;
    int Total() const;
    static std::optional<PionStat> Favored(PionTemperament temperament);
    static std::optional<PionStat> Hindered(PionTemperament temperament);

    bool operator==(const PionTalent&) const = default;
    VORLANE_RECORD(power, glide, stability, control, strike, temperament)
};
inline constexpr PionTalent PionTalent::Average{8, 8, 8, 8, 8, PionTemperament::Regulier};

/// Training points that the player has spent on a card.
struct PionTraining {
    static constexpr int MaxStat = 100;
    static constexpr int MaxTotal = 250;

    int power = 0, glide = 0, stability = 0, control = 0, strike = 0;

    int Of(PionStat stat) const;
    int Total() const;

    bool operator==(const PionTraining&) const = default;
    VORLANE_RECORD(power, glide, stability, control, strike)
};

namespace StableId {
/// The same number for a name in every run and on every phone; never negative, 0 for no name.
int FromName(std::string_view name);
}  // namespace StableId

}  // namespace Vorlane::Match
