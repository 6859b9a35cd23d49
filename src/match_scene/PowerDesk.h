#pragma once
// The powers of both sides: what has been saved up for them, whether one may be used now, whom it hits, and what stands
// on the pitch because of it. Card, computer and finger all ask `Ask`, and use a power through `Use`.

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

enum class PowerAnswer {
    Ready,
    TooDear,     // its side has to save up
    Resting,     // the piece, or the side in this turn
    NotNow,      // it isn't this side's turn, or there is no power
    Bound,       // the piece can't take the shot that the power rides on
    BonusShot,   // which goes without
    StillThere,  // the last one stands, or waits for its shot
    NobodyToHit
};

class PowerDesk {
public:
    explicit PowerDesk(MatchRunner& match) : match(match) {}

    // --- using one ---
    PowerAnswer Ask(const PionView& pion) const;
    /// `ally` is whom a sanctuary protects, -1 for the nearest. False also when there is no room for what it moves.
    bool Use(int pionId, int ally = -1);
    /// The player is to touch the ally that a sanctuary protects; asked twice, it is called off.
    bool BeginChoice(int pionId);
    /// Whether the touch on that piece was an answer to it.
    bool Choose(const PionView& ally);
    void CallOffChoice();                    // the player shoots instead
    int Chooser() const { return chooser; }  // the caster, or -1
    /// Whether the piece's next shot carries its power.
    bool RidesOnShot(int pionId) const { return pionId >= 0 && WaitingCaster() == pionId; }
    /// The power that the piece's next shot would carry.
    PowerId CarriedByShot(int pionId) const { return RidesOnShot(pionId) ? shotPower.power : PowerId::None; }
    int WaitingCaster() const;  // whose shot a power waits for, or -1
    /// How many times faster than by its card alone the piece's next shot sends the ball off.
    float StrikeBoost(int pionId) const;

    // --- essence, 0 to 100 a side ---
    int Essence(int slot) const { return ledger.Essence(slot); }
    void SetEssence(int slot, int points) { ledger.SetEssence(slot, points); }
    int Cooldown(int pionId) const;  // turns
    bool HasPassBonus(int pionId) const { return ledger.HasPassBonus(pionId); }
    bool SideHasPassBonus(int slot) const;
    int PassesInARow(int slot) const { return ledger.PassesInARow(slot); }
    void ForgetPasses() { ledger.ForgetPasses(); }
    /// Pays a shot's useful actions, once.
    void Credit(const TurnResult& result);
    /// As the server has them. `afterGoal`: that turn's shot has been paid for.
    void Restore(std::span<const PowerProgression> powers, std::span<const int> bonuses, std::span<const int> chains,
                 int turn, bool afterGoal, int lastPowerTurn);

    Event<int, int, int> UsefulAction;  // MatchAction's kind, the side, its passes in a row

    // --- on the pitch ---
    void RefreshStoneField();
    /// After a lost connection, with rules and places the server's: what stands because of powers stands anew, the
    /// stones of `rises` make their room, and `waiting` waits for its shot again without being paid.
    void Rebuild(const PowerCommand& waiting, std::span<const StoneRise> rises);
    Event<const PowerCommand&> Rebuilt;  // with what waits, which may be no power
    void AddObstacles(AiBoard& board) const;

    // --- the runner ---
    /// What the rules let a piece arm, whoever asks.
    PowerId CarriedBy(int pionId) const;
    void IsArmed(const PowerCommand& command);
    void TurnBegins();
    void ShotBegins(const ShotCommand& command);
    void DropPassBonus(int pionId) { ledger.DropPassBonus(pionId); }
    void DropPassBonuses() { ledger.DropPassBonuses(); }
    void ChangeEnds();
    void Forget();  // a new match begins
    void CloseVisuals();

private:
    bool StillThere(const PionView& pion) const;
    bool HasTarget(const PionView& pion) const;
    void Announce(const EssenceLedger::Earning& earning);
    PowerCommand BuildCommand(const PionView& caster, int ally) const;
    void DescribeStoneField(const PionView& caster, PowerCommand& command) const;
    void Await(const PowerCommand& command);
    void MakeRoomFor(BallView& ball, const PowerCommand& command);
    void RefreshPrison();
    void ShowPrison(const std::optional<PowerCommand>& command);
    StoneFieldEffect& Stones();
    void Show(const PowerCommand& command);
    template <class Effect>
    Effect& AddEffect(const char* name, const PowerCommand& command);

    MatchRunner& match;
    EssenceLedger ledger;
    PowerCommand shotPower;  // rides on its caster's next shot
    int chooser = -1;
    Ref<RockPrisonEffect> prison;
    Ref<StoneFieldEffect> stones;
};

}  // namespace Vorlane::Match::Runtime
