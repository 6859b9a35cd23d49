#pragma once
// A pass is a soft shot that a team-mate receives: the side may then shoot again. The scene watches the ball; who may
// receive it, and when, is decided here.

#include <array>
#include <span>
#include <vector>

#include "match/PowerId.h"

namespace Vorlane::Match {

struct PassReception {
    static constexpr float MaximumPassPower = 0.5f;

    /// `shotPower`: the shot carries a power, so it is never a pass.
    static bool AllowsReception(float power, bool shotPower);
    /// Whether a team-mate may receive the shot at all. `carried` is the shot's power; `bonus` marks the extra shot
    /// from a RattanWeave.
    static bool MayBecomePass(float power, PowerId carried, bool bonus);
    /// Whether the passer's side plays, and the receiver is another piece of it.
    static bool Eligible(int passerId, int passerSlot, int receiverId, int receiverSlot, int activeSlot,
                         bool shotPower);
    /// Whether the ball enters a piece's reach during a step, and after which share of the step.
    static bool TryEnter(float fromX, float fromZ, float toX, float toZ, float centreX, float centreZ, float radius,
                         float& fraction);
};

/// Keeps a team-mate who stands right beside the shooter from receiving the ball before it has left their reach.
class PassReleaseGuard {
public:
    void Block(int pionId);
    void Clear() { blocked.clear(); }
    /// A call with the ball out of reach unblocks the piece: it may receive from the next call on.
    bool CanReceive(int pionId, float ballX, float ballZ, float centreX, float centreZ, float radius);

private:
    std::vector<int> blocked;
};

/// Each side's passes in a row.
class PassChain {
public:
    static constexpr int Longest = 99;

    int Count(int slot) const;
    void Pass(int slot);
    void Intercept(int slot);  // the side that took the ball ends the other's chain
    void Reset() { counts = {}; }
    void Restore(std::span<const int> snapshot);

private:
    std::array<int, 2> counts{};
};

}  // namespace Vorlane::Match
