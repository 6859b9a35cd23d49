#pragma once
#include <optional>
#include <string>

#include "base/Math.h"
#include "match/PowerId.h"

namespace Vorlane::Match::Runtime {

/// Lets the script driver and tests play and inspect a match without touches or a screen.
struct MatchScript {
    struct Drag {
        Vec2 from, to;  // pixels
    };
    /// The drag that shoots a piece in a direction on the pitch. None if the piece, the touch input or the direction is
    /// missing. Doesn't check whether the shot is allowed.
    static std::optional<Drag> Flick(int pionId, float directionX, float directionZ, float power);
    /// Moves a piece, or the ball (-1). False when it isn't on the pitch.
    static bool Put(int pionId, float x, float z);
    /// Gives a piece another power than its card has. False without that piece.
    static bool GivePower(int pionId, PowerId power);
    /// Fills both sides' essence and ends every cooldown.
    static void FillEssences();
    /// Arms a piece's power regardless of its side's essence. False when the match refuses it.
    static bool UsePower(int pionId);
    /// A turn in which the player has to shoot, with a drag that sends the ball towards the other goal.
    struct Turn {
        int number = 0, shot = 0, pion = -1;
        Drag drag;
    };
    static std::optional<Turn> PlayersTurn();
    /// Like PlayersTurn, but as a beginner plays: straight at the goal, without avoiding pieces, and `aimError` degrees
    /// off.
    static std::optional<Turn> BeginnersTurn(float aimError);
    /// Lays the ball before the goal that this side attacks, with one of its pieces behind it and nobody in between:
    /// for matches that must be won or lost. Only while that side aims and isn't two ahead.
    static void OfferGoal(int slot);
    /// One of the player's pieces whose power can be used now just by tapping its card.
    static std::optional<int> PieceWithPower();
    static int PlayersSlot();
    static int TurnOf(int slot);  // the number of that side's turn while it aims, else -1
    static bool IsOver();
    static int Winner();  // -1 for a draw
    /// Describes an impossible state, such as a piece beyond the borders; empty when all is well.
    static std::string FindImpossibleState();
    /// The running match as JSON: phase, scores, turn, clocks and where everything lies. "null" without a match.
    static std::string DescribeMatch();
};

}  // namespace Vorlane::Match::Runtime
