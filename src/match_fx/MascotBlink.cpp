#include "match_fx/MascotBlink.h"

#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "engine/Time.h"

namespace Vorlane::Match::Runtime {

void MascotBlink::OnEnabled() {
    lids = Object().FindDeep(LidsName);
    SetLids(0);
    elapsed = -1;
    untilNext = RandomPause();
}

void MascotBlink::OnDisabled() {
    SetLids(0);
}

float MascotBlink::RandomPause() const {
    constexpr float Shortest = 0.2f;
    static Random dice(5);  // separate, so that blinks don't change the computer's random choices
    return dice.Range(std::max(interval.x, Shortest), std::max({interval.x, interval.y, Shortest}));
}

void MascotBlink::OnLateFrame() {
    if (!lids) return;
    if (elapsed < 0) {
        untilNext -= Time::Delta();
        if (untilNext <= 0) elapsed = 0;
        return;
    }
    elapsed += Time::Delta();
    if (elapsed < duration) return SetLids(std::sin(Pi * elapsed / duration));
    SetLids(0);
    elapsed = -1;
    untilNext = RandomPause();
}

/// Open lids are thin and hidden in the head, not inactive: activating them for the first time would allocate memory
/// during play.
void MascotBlink::SetLids(float share) {
    if (lids) lids->SetLocalScale({1, std::max(share, 0.01f), std::min(1.0f, 0.5f + 2 * share)});
}

}  // namespace Vorlane::Match::Runtime
