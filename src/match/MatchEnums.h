#pragma once
// The words of a match. They travel as numbers, so their values never change.

namespace Vorlane::Match {

/// `HalfTime` is also how a phone that has come back waits for any other kick-off.
enum class MatchPhase { Idle, Countdown, Aiming, Resolving, Goal, Resetting, Finished, HalfTime };
enum class MatchEndCondition { TotalTime, TurnCount, FirstToGoals };
enum class MatchResult { Draw, Win, Loss };
enum class OpponentKind { Ai, LocalHotSeat, Remote };
enum class ShotRejection { None, WrongPhase, NotYourTurn, StaleTurn, InvalidShot, ForeignPion, BoundPion };

}  // namespace Vorlane::Match
