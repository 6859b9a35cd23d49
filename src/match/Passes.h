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

    /// `shotPower` tells whether a power rides on the shot: such a shot is never a pass.
    static bool AllowsReception(float power, bool shotPower);
    /// Whether a team-mate may receive that shot at all. `carried` rides on it; a `bonus` shot was won by a
    /// RattanWeave.
    static bool MayBecomePass(float power, PowerId carried, bool bonus);
    static bool Eligible(int passerId, int passerSlot, int receiverId, int receiverSlot, int activeSlot,
                         bool shotPower);
    /// Whether a step of the ball enters a piece's reach, and after which share of the step.
    static bool TryEnter(float fromX, float fromZ, float toX, float toZ, float centreX, float centreZ, float radius,
                         float& fraction);
};

/// Keeps a team-mate who stands right beside the shooter from receiving the ball before it has left their reach.
class PassReleaseGuard {
public:
    void Block(int pionId);
    void Clear() { blocked.clear(); }
    /// Looking is what frees a blocked piece: it may receive from the next call on, once the ball is out of reach.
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
