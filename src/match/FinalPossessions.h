#pragma once

#include <array>

namespace Vorlane::Match {

/// When time is up in a fair match, each side still plays one possession. This tracks whose is still to come.
class FinalPossessions {
public:
    bool Active() const { return active; }
    bool Finished() const { return active && pending == 0; }
    /// The side whose possession comes next, -1 when both have had theirs.
    int NextSlot() const { return pending & 1 ? 0 : pending & 2 ? 1 : -1; }

    /// False if they had already begun.
    bool Start() {
        if (active) return false;
        active = true;
        pending = 3;
        return true;
    }
    void Complete(int slot) {
        if (active && (slot == 0 || slot == 1)) pending &= ~(1 << slot);
    }
    void Reset() { *this = {}; }

private:
    int pending = 0;  // bit 0 for slot 0, bit 1 for slot 1
    bool active = false;
};

struct ForfeitScore {
    /// The scores after a side gave up: 3-0 for the other, unless it led by more.
    static std::array<int, 2> Apply(int score0, int score1, int forfeitingSlot);
};

}  // namespace Vorlane::Match
