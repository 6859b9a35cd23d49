#pragma once
// The enums of a match. Their values are sent as numbers, so never change them.

namespace Vorlane::Match {

/// A reconnected phone is also in `HalfTime` while it waits for any other kick-off.
enum class MatchPhase { Idle, Countdown, Aiming, Resolving, Goal, Resetting, Finished, HalfTime };
enum class MatchEndCondition { TotalTime, TurnCount, FirstToGoals };
enum class MatchResult { Draw, Win, Loss };
enum class OpponentKind { Ai, LocalHotSeat, Remote };
enum class ShotRejection { None, WrongPhase, NotYourTurn, StaleTurn, InvalidShot, ForeignPion, BoundPion };

}  // namespace Vorlane::Match
