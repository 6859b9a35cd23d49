#pragma once
// Everything that changes during a match. MatchSimulation updates it; the scene, the HUD and the computer read it.

#include <array>
#include <map>
#include <optional>

#include "match/MatchEnums.h"
#include "match/Powers.h"

namespace Vorlane::Match {

struct MatchState {
    static constexpr int SlotCount = 2;

    std::array<int, SlotCount> scores{};
    int turnIndex = 0;  // the first turn is 1
    int activeSlot = 0;
    MatchPhase phase = MatchPhase::Idle;
    float matchTimeRemaining = 0;  // seconds
    float turnTimeRemaining = 0;

    // Powers that last. Each side has its own wall, sanctuary and stone field; the match has one rock prison.
    std::map<int, int> boundPions;  // by Roots, and for how many turns of their own side
    std::array<std::optional<MoabiWallSnapshot>, SlotCount> moabiWalls;
    std::array<std::optional<ForestSanctuarySnapshot>, SlotCount> sanctuaries;
    std::array<PowerCommand, SlotCount> stoneFields;
    std::array<int, SlotCount> stoneOpponentTurnsLeft{};
    PowerCommand rockPrison;
    int rockPrisonUntilTurn = -1;  // -1 once a goal or half-time has ended the prison
    int rockPrisonOpponentTurnsLeft = 0;
    int rattanBonusPion = -1;   // the only piece that may take the bonus shot of a RattanWeave
    float freezeRemaining = 0;  // seconds: all clocks stop while a power is shown

    static bool IsValidSlot(int slot) { return slot == 0 || slot == 1; }
    static int Opponent(int slot) { return slot == 0 ? 1 : 0; }
    /// Bit 0 stands for slot 0, bit 1 for slot 1.
    static bool IsSideMask(int mask) { return mask >= 0 && mask <= 3; }

    int GetScore(int slot) const { return IsValidSlot(slot) ? scores[slot] : 0; }
    bool IsRunning() const { return phase != MatchPhase::Idle && phase != MatchPhase::Finished; }
    bool BallInPlay() const { return phase == MatchPhase::Aiming || phase == MatchPhase::Resolving; }
    bool Frozen() const { return freezeRemaining > 0; }

    bool HasMoabiWall(int owner) const;  // standing, and it has not stopped a ball yet
    bool HasSanctuary(int owner) const;
    bool HasStoneField(int owner) const;
    /// The rocks of a stone field stand only while the other side plays.
    bool HasStoneObstacles(int owner) const;
    bool HasRockPrison() const;
    /// Whether the piece is the one that a sanctuary protects now.
    bool HasSanctuaryShield(int pionId) const;
    /// Factor that lasting powers apply to a piece's ratings.
    float RatingFactor(int owner, int pionId) const;

    /// Wrapped in roots: it may not shoot.
    bool IsBound(int pionId) const { return boundPions.contains(pionId); }

    /// Breaks the shields of the sides in `mask`; returns those that broke.
    int BreakSanctuaryShields(int mask);

private:
    bool ShieldStands(int owner) const;
};

/// Which power, if any, lets a defending piece parry the shot under way.
struct PowerParry {
    static constexpr float RadiusFactor = 1.15f;  // a defender reaches this much further for a parry

    static PowerId Protection(const MatchState& state, int pion, int owner, PowerId cardPower);
};

}  // namespace Vorlane::Match
