#pragma once
// Essence pays for powers. Useful actions earn it; a piece that has used its power must then wait some turns; a piece
// that received a pass aims better. Offline matches, phones online and the server use the same rules: check a power
// with `CanArm`, then call `Spend`.

#include <array>
#include <map>
#include <set>
#include <span>
#include <vector>

#include "match/MatchSimulation.h"
#include "match/Passes.h"

namespace Vorlane::Match {

/// Essence of a piece's side, and the turn from which the piece may use its power again; sent after a reconnect.
struct PowerProgression {
    int pionId = 0;
    int energy = 0;
    int readyTurn = 0;

    bool operator==(const PowerProgression&) const = default;
    VORLANE_RECORD(pionId, energy, readyTurn)
};

class EssenceLedger {
public:
    static constexpr int CooldownTurns = 4;
    static constexpr int PassPrecision = 35;  // percent by which a shot strays less after its piece has received a pass

    static constexpr int FinalRushBonus = 25;  // percent more for useful actions

    /// What a useful action earns.
    static int PointsFor(int kind, bool finalRush);

    /// A useful action, and what it earned.
    struct CreditedAction {
        MatchAction action;
        int slot = 0;
        int points = 0;
        int passes = 0;  // the side's passes in a row, this one included
    };

    int Essence(int slot) const;  // points, 0 to PowerEssenceCosts::Capacity
    void SetEssence(int slot, int points) { Add(slot, points - Essence(slot)); }
    int Cooldown(int pionId, int turn) const;  // turns until the piece may use its power
    /// Whether its side can pay, its cooldown is over and no other power was armed in this turn.
    bool CanArm(PowerId power, int pionId, int slot, int turn) const;
    void Spend(const PowerCommand& command);

    /// Credits each shot once. Call it before the next turn begins, since it depends on whose turn it is.
    std::vector<CreditedAction> Credit(const TurnResult& result, const MatchSimulation& match);

    bool HasPassBonus(int pionId) const { return passBonus.contains(pionId); }
    void DropPassBonus(int pionId) { passBonus.erase(pionId); }
    void DropPassBonuses() { passBonus.clear(); }
    int PassesInARow(int slot) const { return chain.Count(slot); }
    void ForgetPasses();

    // --- after a reconnect ---
    PowerProgression ProgressionOf(int pionId, int slot) const;
    const std::set<int>& PassBonuses() const { return passBonus; }
    int LastPowerTurn() const { return powerTurn; }
    /// `afterGoal`: passes in a row have ended, and shots of the turn before `turn` aren't credited any more.
    void Restore(std::span<const PowerProgression> powers, std::span<const int> bonuses, std::span<const int> chains,
                 int turn, bool afterGoal, int lastPowerTurn, const MatchSimulation& match);

private:
    bool IsUseful(const MatchAction& action, const MatchSimulation& match) const;
    CreditedAction CreditAction(const MatchAction& action, bool finalRush, const MatchSimulation& match);
    void Add(int slot, int points);

    std::array<int, MatchState::SlotCount> essence{PowerEssenceCosts::Capacity, PowerEssenceCosts::Capacity};
    std::map<int, int> readyTurn;  // by piece
    std::set<int> passBonus;       // received a pass: the next shot is more accurate
    PassChain chain;
    std::pair<int, int> lastCredited{-1, -1};  // turn and shot
    int powerTurn = -1;
};

}  // namespace Vorlane::Match
