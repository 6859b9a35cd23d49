/*
 * Decides which shots may be received as passes, finds the moment the ball reaches a receiver, and
 * counts each side's chain. PassReception keeps no state. PassReleaseGuard and PassChain remember
 * earlier calls, so their answers depend on the order of calls and last until cleared or reset.
 */
#include "match/Passes.h"

#include <algorithm>
#include <cmath>

namespace Vorlane::Match {

bool PassReception::AllowsReception(float power, bool shotPower) {
    return !shotPower && power > 0 && power <= MaximumPassPower;
}

// A RattanWeave skips the power limit: at 0.9 it may still be a pass, while an Eruption at 0.3 may
// not.
bool PassReception::MayBecomePass(float power, PowerId carried, bool bonus) {
    return !bonus && (carried == PowerId::RattanWeave || AllowsReception(power, carried != PowerId::None));
}

bool PassReception::Eligible(int passerId, int passerSlot, int receiverId, int receiverSlot, int activeSlot,
                             bool shotPower) {
    return !shotPower && passerSlot == activeSlot && receiverSlot == passerSlot && passerId >= 0 && receiverId >= 0 &&
           passerId != receiverId;
}

bool PassReception::TryEnter(float fromX, float fromZ, float toX, float toZ, float centreX, float centreZ, float radius,
                             float& fraction) {
    fraction = 0;
    for (float value : {fromX, fromZ, toX, toZ, centreX, centreZ, radius})
        if (!std::isfinite(value)) return false;
    if (radius <= 0) return false;

    const double stepX = double(toX) - fromX, stepZ = double(toZ) - fromZ;
    const double stepSquared = stepX * stepX + stepZ * stepZ;
    if (stepSquared <= 1e-12) return false;
    const double awayX = double(fromX) - centreX, awayZ = double(fromZ) - centreZ;
    const double outside = awayX * awayX + awayZ * awayZ - double(radius) * radius;
    const double approach = stepX * awayX + stepZ * awayZ;  // below 0 towards the centre
    // A ball that starts within reach enters at once, with fraction 0, but only if it moves
    // towards the centre; one rolling away does not count.
    if (outside <= 0) return approach < 0;

    // Solves for where the step crosses the circle; the smaller root is the first contact. From x
    // = -3 to 1 with radius 1 around 0: (12 - 4) / 16 = 0.5, so contact is at x = -1.
    const double discriminant = approach * approach - stepSquared * outside;
    if (discriminant < 0) return false;
    const double entry = (-approach - std::sqrt(discriminant)) / stepSquared;
    if (entry < 0 || entry > 1) return false;
    fraction = float(entry);
    return true;
}

void PassReleaseGuard::Block(int pionId) {
    if (std::ranges::find(blocked, pionId) == blocked.end()) blocked.push_back(pionId);
}

bool PassReleaseGuard::CanReceive(int pionId, float ballX, float ballZ, float centreX, float centreZ, float radius) {
    constexpr float Margin = 0.05f;
    auto found = std::ranges::find(blocked, pionId);
    if (found == blocked.end()) return true;
    // The margin stops a ball on the very edge from lifting the block.
    if (std::hypot(ballX - centreX, ballZ - centreZ) > radius + Margin) blocked.erase(found);
    return false;
}

int PassChain::Count(int slot) const {
    return slot == 0 || slot == 1 ? counts[slot] : 0;
}

void PassChain::Pass(int slot) {
    if (slot == 0 || slot == 1) counts[slot] = std::min(counts[slot] + 1, Longest);
}

void PassChain::Intercept(int slot) {
    if (slot == 0 || slot == 1) counts[1 - slot] = 0;
}

// A short snapshot leaves the other counts at 0; surplus entries are ignored.
void PassChain::Restore(std::span<const int> snapshot) {
    Reset();
    for (size_t slot = 0; slot < std::min(counts.size(), snapshot.size()); ++slot)
        counts[slot] = std::clamp(snapshot[slot], 0, Longest);
}

}  // namespace Vorlane::Match
