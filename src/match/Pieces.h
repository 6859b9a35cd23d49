#pragma once

namespace Vorlane::Match {

/// How pieces are numbered: first slot 0's, then slot 1's, the keeper before the others. A smaller side leaves its last
/// numbers free.
struct Pieces {
    static constexpr int PerSide = 5, All = 2 * PerSide;
    static constexpr float Radius = 0.6f;

    static constexpr int Id(int slot, int place) { return slot * PerSide + place; }
    static constexpr int SlotOf(int id) { return id / PerSide; }
    static constexpr int PlaceOf(int id) { return id % PerSide; }
};

}  // namespace Vorlane::Match
