#pragma once
#include <optional>
#include <string>

#include "base/Math.h"
#include "match/PowerId.h"

namespace Vorlane::Match::Runtime {

/// For whoever plays without a hand or watches without eyes: the script driver and tests.
struct MatchScript {
    struct Drag {
        Vec2 from, to;  // pixels
    };
    /// The finger's way that shoots a piece in a direction of the pitch. None without that piece, a player's hand or a
    /// direction. Whether the shot is allowed is for the match to say, as with any finger.
    static std::optional<Drag> Flick(int pionId, float directionX, float directionZ, float power);
    /// Puts a piece, or the ball (-1), to a place on the pitch. False when it isn't there.
    static bool Put(int pionId, float x, float z);
    /// Gives a piece another power than its card has. False without that piece.
    static bool GivePower(int pionId, PowerId power);
    /// Both sides have saved up all they can, and every piece has rested.
    static void FillEssences();
    /// Arms a piece's power, whatever its side has saved up. False when the match refuses it.
    static bool UsePower(int pionId);
    /// A turn that waits for the player's finger, with a drag that sends the ball towards the other goal.
    struct Turn {
        int number = 0, shot = 0, pion = -1;
        Drag drag;
    };
    static std::optional<Turn> PlayersTurn();
    /// The same as somebody plays it who is new to the game: the ball goes straight for the goal, past nobody, and the
    /// shot misses its line by `aimError` degrees.
    static std::optional<Turn> BeginnersTurn(float aimError);
    /// Lays the ball before the goal that this side attacks, with one of its pieces behind it and nobody in between:
    /// for matches that must be won or lost. Only while that side aims and isn't two ahead.
    static void OfferGoal(int slot);
    /// One of the player's pieces whose power may be used now by a mere touch of its card.
    static std::optional<int> PieceWithPower();
    static int PlayersSlot();
    static int TurnOf(int slot);  // the number of that side's turn while it aims, else -1
    static bool IsOver();
    static int Winner();  // -1 for a draw
    /// What no match may ever show, such as a piece beyond the borders; empty when all is well.
    static std::string Absurdity();
    /// The running match as JSON: phase, scores, turn, clocks and where everything lies. "null" without a match.
    static std::string DescribeMatch();
};

}  // namespace Vorlane::Match::Runtime
