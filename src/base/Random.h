#pragma once
#include <cstdint>

#include "base/Math.h"

namespace Vorlane {

/// Random numbers that depend only on the seed, on every machine.
class Random {
public:
    explicit Random(uint64_t seed);

    uint32_t Next();                       // any 32 bits
    int Range(int from, int toExclusive);  // uniform; `from` when the range is empty
    float Range(float from, float to);
    float Value() { return Range(0.0f, 1.0f); }
    Vec3 OnUnitSphere();
    Vec3 InUnitSphere();
    Quat Rotation();

    /// The game's shared generator. Seeded from the system, or with a fixed seed for repeatable games.
    static Random& Shared();
    static void SeedShared(uint64_t seed);
    static uint64_t SystemSeed();

private:
    uint64_t state;
};

}  // namespace Vorlane
