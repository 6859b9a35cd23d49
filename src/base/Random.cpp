/*
 * Generates repeatable numbers by advancing a 64-bit state and mixing its bits. The other draws
 * all come from Next, and some redraw until a value fits, so one call more or fewer changes
 * everything that follows for the same seed.
 */
#include "base/Random.h"

#include <cmath>
#include <random>

namespace Vorlane {
namespace {

struct DiscPoint {
    float x, y, square;
};

/// From here, only additions, products and roots are used: unlike sines, they round the same on every machine.
DiscPoint InUnitDisc(Random& random) {
    for (;;) {
        // Separate declarations fix the order of the draws; as arguments of one call, their order
        // would be up to the compiler.
        const float x = random.Range(-1.0f, 1.0f), y = random.Range(-1.0f, 1.0f);
        const float square = x * x + y * y;
        // Zero is left out because Rotation divides by the square.
        if (square > 0 && square < 1) return {x, y, square};
    }
}

Random& SharedGenerator() {
    static Random shared(Random::SystemSeed());
    return shared;
}

}  // namespace

Random::Random(uint64_t seed) : state(seed) {}

uint32_t Random::Next() {
    // The step is odd, so the state takes all 2^64 values before it repeats.
    state += 0x9E3779B97F4A7C15u;
    uint64_t mixed = state;
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9u;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBu;
    return uint32_t((mixed ^ (mixed >> 31)) >> 32);
}

int Random::Range(int from, int toExclusive) {
    if (toExclusive <= from) return from;
    // Unsigned, since the distance between two ints may not fit an int.
    const uint32_t span = uint32_t(toExclusive) - uint32_t(from);
    // This is 2^32 modulo span. For a span of 10 it is 6: draws 0 to 5 are redrawn, and the
    // 4294967290 left divide evenly by 10.
    const uint32_t uneven = -span % span;  // redraw below this, or some results would be likelier than others
    uint32_t draw = Next();
    while (draw < uneven) draw = Next();
    return int(int64_t(from) + draw % span);
}

float Random::Range(float from, float to) {
    // 24 bits fit a float exactly, so the factor stays below 1.
    return from + (to - from) * (float(Next() >> 8) * 0x1p-24f);
}

Vec3 Random::OnUnitSphere() {
    const DiscPoint p = InUnitDisc(*this);
    // Makes the length 1: with s for the square, 4s(1 - s) + (1 - 2s)² = 1.
    const float stretch = 2 * std::sqrt(1 - p.square);
    return {p.x * stretch, p.y * stretch, 1 - 2 * p.square};
}

Vec3 Random::InUnitSphere() {
    for (;;) {
        const float x = Range(-1.0f, 1.0f), y = Range(-1.0f, 1.0f), z = Range(-1.0f, 1.0f);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

Quat Random::Rotation() {
    const DiscPoint a = InUnitDisc(*this), b = InUnitDisc(*this);
    // Scales the second point so that the four squares add up to 1.
    const float stretch = std::sqrt((1 - a.square) / b.square);
    return Quat(b.y * stretch, a.x, a.y, b.x * stretch);
}

Random& Random::Shared() {
    return SharedGenerator();
}
void Random::SeedShared(uint64_t seed) {
    // Assigns to the same object, so references from Shared stay valid.
    SharedGenerator() = Random(seed);
}

uint64_t Random::SystemSeed() {
    std::random_device device;
    const uint64_t high = device();
    return high << 32 | device();
}

}  // namespace Vorlane
