#pragma once
// Finds out what must be drawn anew: most of a picture looks as it did a moment ago.

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <optional>
#include <vector>

#include "base/Math.h"

namespace Vorlane {

/// All that a look depends on, as one number, to compare within a run of the game.
class Fingerprint {
public:
    /// Of something without gaps between its fields.
    template <class T>
    void Add(const T& part) {
        const auto* from = reinterpret_cast<const char*>(&part);
        for (size_t at = 0; at < sizeof(T); at += sizeof(uint64_t)) {
            uint64_t word = 0;
            std::memcpy(&word, from + at, std::min(sizeof(word), sizeof(T) - at));
            value = (value ^ word) * 0x9e3779b97f4a7c15ull;
            value ^= value >> 32;
        }
    }
    uint64_t Value() const { return value; }

private:
    uint64_t value = 0;
};

/// What something looked like when it was drawn, and where.
struct Trace {
    uint64_t look = 0;
    Bounds where;
};

/// Around all boxes so far, and one more.
inline void Widen(std::optional<Bounds>& all, const Bounds& box) {
    if (all)
        all->Encapsulate(box);
    else
        all = box;
}

/// Tells the places of all that came, went, moved or changed. Both lists are in the same order.
template <class Tell>
void FindChanges(const std::vector<Trace>& now, const std::vector<Trace>& before, Tell tell) {
    for (size_t i = 0; i < std::max(now.size(), before.size()); ++i) {
        if (i < now.size() && i < before.size() && now[i].look == before[i].look) continue;
        if (i < now.size()) tell(now[i].where);
        if (i < before.size()) tell(before[i].where);
    }
}

/// A few rectangles of a picture, which cover all that was added to them.
class Patches {
public:
    /// None yet, of a picture of that size.
    void Begin(Vec2 size) {
        picture = size;
        areas.clear();
    }
    /// From 0 to 1 in both directions.
    void Add(const Bounds& place);
    void Set(Area only) { areas.assign(1, only); }
    /// Into pieces that aren't larger than this.
    void Cut(Vec2 largest);
    const std::vector<Area>& Areas() const { return areas; }

private:
    Vec2 picture{0};
    std::vector<Area> areas, pieces;  // whole pixels
};

}  // namespace Vorlane
