#pragma once
// Finds the parts of the picture that changed since the last frame: only those are drawn again.

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <optional>
#include <vector>

#include "base/Math.h"

namespace Vorlane {

/// Hash of everything that an object's look depends on. Valid within one run only: it may include addresses.
class Fingerprint {
public:
    /// `T` must have no padding: all its bytes are hashed.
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

/// How an object looks, and where it is drawn.
struct Appearance {
    uint64_t look = 0;  // a Fingerprint
    Bounds where;       // shares of the picture or the shadow map, from 0 to 1
};

/// Extends `all` to include `box`.
inline void Widen(std::optional<Bounds>& all, const Bounds& box) {
    if (all)
        all->Encapsulate(box);
    else
        all = box;
}

/// Calls `report` with the old and the new place of everything that changed. Both lists must have the same order.
template <class Report>
void FindChanges(const std::vector<Appearance>& now, const std::vector<Appearance>& before, Report report) {
    for (size_t i = 0; i < std::max(now.size(), before.size()); ++i) {
        if (i < now.size() && i < before.size() && now[i].look == before[i].look) continue;
        if (i < now.size()) report(now[i].where);
        if (i < before.size()) report(before[i].where);
    }
}

/// The parts of a picture to draw again: a few rectangles that cover everything added.
class Patches {
public:
    /// Starts without any, for a picture of `size` pixels.
    void Begin(Vec2 size) {
        picture = size;
        areas.clear();
    }
    /// `place` is given in shares of the picture, from 0 to 1.
    void Add(const Bounds& place);
    void Set(Area only) { areas.assign(1, only); }
    /// Splits the areas into pieces no larger than `largest`.
    void Split(Vec2 largest);
    const std::vector<Area>& Areas() const { return areas; }

private:
    Vec2 picture{0};
    std::vector<Area> areas, pieces;  // whole pixels
};

}  // namespace Vorlane
