#pragma once
// The powers: what each one is, what it costs, and the command that arms it. MatchSimulation decides whether a
// command is accepted and keeps what lasts.

#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

#include "match/PiecePose.h"
#include "match/PowerId.h"

namespace Vorlane::Match {

enum class PowerTrigger { Instant, DuringShot, OnEvent };  // when armed, with the caster's shot, in the opponent's turn
enum class PowerTarget { Self, Allies, Opponents, Ball, Arena };
enum class PowerActionKind { None, Shot, Pass };  // which of the caster's actions it changes
enum class PowerRejection { None, WrongPhase, NotYourTurn, StaleTurn, UnknownPower, InvalidTarget };

/// What a power is, whoever carries it. Rules, pitch, computer and the cards' texts all read these numbers.
struct PionPower {
    PowerId id = PowerId::None;
    std::string_view word = "None";  // in tables, names of pictures and sounds, and statistics
    PowerActionKind actionKind = PowerActionKind::None;
    PowerTrigger trigger = PowerTrigger::Instant;
    PowerTarget target = PowerTarget::Self;
    int turns = 0;         // opponent turns that its effect lasts
    int magnitude = 0;     // per cent by which it changes the ball's speed or a team's ratings
    float reach = 0;       // around a piece, in its diameters; of a prison, the whole width
    int bonusSeconds = 0;  // for an extra shot
    int freezeTenths = 0;  // tenths of a second that the match stops to show it
    int essence = 0;       // price with one or two turns, in units
    bool dearerWithTurns = false;
    bool ridesOnShot = false;  // kept for its caster's next shot; until then nobody else may shoot

    /// All zero for an unknown power.
    static PionPower For(PowerId id);
    /// Every power there is, in the order of their numbers.
    static std::span<const PionPower> All();

    bool Exists() const { return id != PowerId::None; }
    int EssenceCost() const;
    int EnergyCost() const;
    float FreezeSeconds() const { return float(freezeTenths) / 10; }
    float Share() const { return float(magnitude) / 100; }
};

/// Prices in essence units. Sides save up points, ten to a unit.
struct PowerEssenceCosts {
    static constexpr int PointsPerEssence = 10;
    static constexpr int Capacity = 100;  // points that a side can hold

    static int Units(PowerId id, int opponentTurns);
    static bool CanAfford(PowerId id, int reserve);
    /// `remaining` is what the side holds afterwards, paid or not.
    static bool TrySpend(PowerId id, int reserve, int& remaining);
    /// The price that a newly designed power should have.
    static int Calculate(int mainEffect, int scope, int opponentTurns, int additionalEffects);
};

/// One use of a power, with everything both phones need to show and play it alike.
struct PowerCommand {
    int turnIndex = 0;
    int playerSlot = 0;
    int pionId = 0;  // the caster
    PowerId power = PowerId::None;
    std::vector<int> affected;
    int freezeTenths = 0;
    float prisonX = 0, prisonY = 0, prisonZ = 0;  // on the ground, for a RockPrison or a BambooBurst
    float prisonRadius = 0;
    std::vector<PiecePose> displaced;  // where the power puts pieces
    int stoneSeed = 0;                 // from 1 for a StoneField
    float stoneHalfX = 0, stoneHalfZ = 0;
    float stoneDiameter = 0;  // diameter of a piece, the unit of the stone walls
    float stoneY = 0;
    std::vector<PiecePose> poses;  // only for the referee: every piece and the ball, after the power has moved them

    int AffectedCount() const { return int(affected.size()); }
    bool Touches(int id) const { return std::ranges::find(affected, id) != affected.end(); }

    bool operator==(const PowerCommand&) const = default;
    VORLANE_RECORD(turnIndex, playerSlot, pionId, power, affected, freezeTenths, prisonX, prisonY, prisonZ,
                   prisonRadius, displaced, stoneSeed, stoneHalfX, stoneHalfZ, stoneDiameter, stoneY, poses)
};

// Powers that outlast their turn, as the match stores them and the server returns them after a reconnect. `remaining`
// counts opponent turns.

struct MoabiWallSnapshot {
    int owner = 0;
    int remaining = 1;
    bool ready = true;  // until it stops a ball
    PowerCommand command;

    bool operator==(const MoabiWallSnapshot&) const = default;
    VORLANE_RECORD(owner, remaining, ready, command)
};

struct ForestSanctuarySnapshot {
    int owner = 0;
    int remaining = 0;
    bool shieldReady = true;  // until it parries a shot
    PowerCommand command;     // its only affected piece is the protected one

    bool operator==(const ForestSanctuarySnapshot&) const = default;
    VORLANE_RECORD(owner, remaining, shieldReady, command)
};

struct StoneFieldSnapshot {
    int owner = 0;
    int remaining = 0;
    PowerCommand command;

    bool operator==(const StoneFieldSnapshot&) const = default;
    VORLANE_RECORD(owner, remaining, command)
};

struct RockPrisonSnapshot {
    int owner = 0;
    int remaining = 0;
    PowerCommand command;

    bool operator==(const RockPrisonSnapshot&) const = default;
    VORLANE_RECORD(owner, remaining, command)
};

/// A piece that Roots hold, and for how many turns of its own side.
struct RootsSnapshot {
    int pion = 0;
    int remaining = 0;

    bool operator==(const RootsSnapshot&) const = default;
    VORLANE_RECORD(pion, remaining)
};

}  // namespace Vorlane::Match
