#pragma once
// The computer's side of a match: thinks for a moment, looks at the pitch, may arm a power, and shoots a little off its
// aim. It plays each match in one of three styles, chosen at random.

#include "engine/Component.h"
#include "match/AiBoard.h"
#include "match/TacticalShotPlanner.h"
#include "match_scene/IShotSource.h"

namespace Vorlane::Match::Runtime {

struct ComputerStrength;
class ArenaSetup;
class MatchRunner;
class PionView;

class AiShotSource : public Component, public IShotSource {
public:
    // --- set by the scene; a match replaces those from minPower on: see SetStrength ---
    Ref<ArenaSetup> arena;        // looked up when missing
    Ref<SceneObject> targetGoal;  // what to attack on a pitch without goals
    float thinkingDelay = 0.9f;   // seconds
    float minPower = 0.12f, maxPower = 0.95f;
    float aimNoiseDegrees = 8;
    float skill = 0.7f;

    int PlayerSlot() const override { return playerSlot; }
    void SetPlayerSlot(int slot) { playerSlot = slot; }
    void SetStrength(const ComputerStrength& strength);
    void Bind(MatchRunner* owner, ArenaSetup* board);
    /// Delays the current shot; does nothing outside its turn.
    void ExtendThinking(float seconds);

    bool TryTakeShot(ShotCommand& command) override;
    void OnTurnStarted(int turnIndex) override;
    void OnTurnEnded() override { armed = false; }

    AiBoard BuildBoard() const;

private:
    void OnCreated() override;

    bool ReadyToShoot();
    void AddGoals(AiBoard& board) const;
    void AddBall(AiBoard& board) const;
    void AddPieces(AiBoard& board) const;
    void WatchBall();
    float StrikeBonus() const;
    void SetWeights(AiBoard& board) const;
    bool MayShoot(const PionView& pion) const;
    bool TryArmPower(const AiShotPlan& plan);
    bool TryArmPowerOf(const PionView& pion);
    int SanctuaryTarget(const PionView& caster) const;
    template <class Act>
    void ForEachPion(Act act) const;  // on the pitch

    Ref<MatchRunner> runner;
    int playerSlot = 1;
    int playStyle = 0;
    bool armed = false;            // a shot of this side is awaited
    bool consideredPower = false;  // in this turn
    int currentTurnIndex = 0;
    Vec3 lastBall{0};
    int turnsWithoutBall = 0;  // its own turns since the ball last moved
    float thinkingRemaining = 0;
};

}  // namespace Vorlane::Match::Runtime
