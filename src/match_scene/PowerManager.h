#pragma once
// Both sides' powers: their essence, whether a power may be used now, whom it hits, and what it leaves on the pitch.
// The player's cards and the computer both check a power with `StatusOf` and use it with `Use`.

#include <optional>
#include <span>

#include "base/Event.h"
#include "engine/Component.h"
#include "match/EssenceLedger.h"

namespace Vorlane::Match {
struct AiBoard;
}

namespace Vorlane {
struct StoneRise;
}

namespace Vorlane::Match::Runtime {

class BallView;
class MatchRunner;
class PionView;
class RockPrisonEffect;
class StoneFieldEffect;

enum class PowerStatus {
    Ready,
    TooExpensive,  // its side hasn't enough essence
    CoolingDown,   // cooldown of the piece, or its side has used a power in this turn
    NotNow,        // it isn't this side's turn, or there is no power
    Bound,         // the piece can't take the shot that the power needs
    BonusShot,     // no power may be used in a bonus shot
    StillActive,   // the last one is still active, or waits for its shot
    NoTarget
};

class PowerManager {
public:
    explicit PowerManager(MatchRunner& match) : match(match) {}

    // --- using one ---
    PowerStatus StatusOf(const PionView& pion) const;
    /// `ally` is whom a sanctuary protects, -1 for the nearest. False also when there is no room for what it moves.
    bool Use(int pionId, int ally = -1);
    /// Lets the player tap the ally that a sanctuary shall protect. A second call for the same piece cancels.
    bool BeginChoice(int pionId);
    /// Uses the pending sanctuary on the tapped ally; false when no choice was pending.
    bool Choose(const PionView& ally);
    void CallOffChoice();                    // the player shoots instead
    int Chooser() const { return chooser; }  // the caster, or -1
    /// Whether the piece's next shot carries its power.
    bool RidesOnShot(int pionId) const { return pionId >= 0 && WaitingCaster() == pionId; }
    /// The power that the piece's next shot would carry.
    PowerId CarriedByShot(int pionId) const { return RidesOnShot(pionId) ? shotPower.power : PowerId::None; }
    int WaitingCaster() const;  // whose shot a power waits for, or -1
    /// Factor on the ball's speed in the piece's next shot, on top of its card's own.
    float StrikeBoost(int pionId) const;

    // --- essence, 0 to 100 points a side; players see one essence for ten points ---
    int Essence(int slot) const { return ledger.Essence(slot); }
    void SetEssence(int slot, int points) { ledger.SetEssence(slot, points); }
    int Cooldown(int pionId) const;  // turns
    bool HasPassBonus(int pionId) const { return ledger.HasPassBonus(pionId); }
    bool SideHasPassBonus(int slot) const;
    int PassesInARow(int slot) const { return ledger.PassesInARow(slot); }
    void ForgetPasses() { ledger.ForgetPasses(); }
    /// Adds the essence that a shot's passes, interceptions and saves have earned. Each shot counts once.
    void Credit(const TurnResult& result);
    /// Takes over the server's values. `afterGoal`: see EssenceLedger::Restore.
    void Restore(std::span<const PowerProgression> powers, std::span<const int> bonuses, std::span<const int> chains,
                 int turn, bool afterGoal, int lastPowerTurn);

    Event<int, int, int> UsefulAction;  // MatchAction's kind, the side, its passes in a row

    // --- on the pitch ---
    void RefreshStoneField();
    /// After a reconnect, once rules and positions are the server's: rebuilds all power effects. The stones of `rises`
    /// push pieces aside again, and `waiting` waits for its shot again without costing essence.
    void Rebuild(const PowerCommand& waiting, std::span<const StoneRise> rises);
    Event<const PowerCommand&> Rebuilt;  // with the power that waits for its shot, or None
    void AddObstacles(AiBoard& board) const;
    /// Where the ball can be put down near `wanted`: on the pitch, and outside a rock prison.
    Vec3 FreeSpotFor(const BallView& ball, Vec3 wanted) const;

    // --- the runner ---
    /// The power that a piece of either side may arm now, or None. The rules ask this.
    PowerId CarriedBy(int pionId) const;
    void HandleArmed(const PowerCommand& command);
    void TurnBegins();
    void ShotBegins(const ShotCommand& command);
    void DropPassBonus(int pionId) { ledger.DropPassBonus(pionId); }
    void DropPassBonuses() { ledger.DropPassBonuses(); }
    void ChangeEnds();
    void Reset();  // a new match begins
    void CloseVisuals();

private:
    bool StillActive(const PionView& pion) const;
    bool HasTarget(const PionView& pion) const;
    void Announce(const EssenceLedger::CreditedAction& earning);
    PowerCommand BuildCommand(const PionView& caster, int ally) const;
    void DescribeStoneField(const PionView& caster, PowerCommand& command) const;
    void KeepForShot(const PowerCommand& command);
    void MakeRoomFor(BallView& ball, const PowerCommand& command);
    Vec3 OutsidePrison(const BallView& ball, Vec3 spot) const;
    void RefreshPrison();
    void ShowPrison(const std::optional<PowerCommand>& command);
    StoneFieldEffect& Stones();
    void Show(const PowerCommand& command);
    template <class Effect>
    Effect& AddEffect(const char* name, const PowerCommand& command);

    MatchRunner& match;
    EssenceLedger ledger;
    PowerCommand shotPower;  // takes effect with its caster's next shot
    int chooser = -1;
    Ref<RockPrisonEffect> prison;
    Ref<StoneFieldEffect> stones;
};

}  // namespace Vorlane::Match::Runtime
