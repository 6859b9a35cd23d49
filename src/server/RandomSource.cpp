/*
 * Supplies random numbers from a seeded generator if there is a seed, and from OpenSSL otherwise.
 * Below, Bytes and Hex are all built on Next, which takes the lock for each draw, so threads that
 * draw at once share one sequence.
 */
#include "server/RandomSource.h"

#include <openssl/rand.h>

#include <stdexcept>

namespace Vorlane {

RandomSource::RandomSource(std::optional<uint64_t> seed) {
    if (seed) seeded.emplace(*seed);
}

void RandomSource::Seed(uint64_t seed) {
    std::lock_guard lock(mutex);
    seeded.emplace(seed);
}

uint32_t RandomSource::Next() {
    std::lock_guard lock(mutex);
    if (seeded) return seeded->Next();
    uint32_t value = 0;
    if (RAND_bytes(reinterpret_cast<unsigned char*>(&value), sizeof value) != 1)
        throw std::runtime_error("the system gives no random numbers");
    return value;
}

int RandomSource::Below(int limit) {
    // The limit must be at least 1. For 10, uneven is 2^32 % 10 = 6: draws 0 to 5 are repeated,
    // and the remaining 4294967290 values divide evenly by 10.
    const uint32_t span = uint32_t(limit), uneven = -span % span;  // draw again below it: avoids a bias
    uint32_t draw = Next();
    while (draw < uneven) draw = Next();
    return int(draw % span);
}

std::string RandomSource::Bytes(int count) {
    std::string bytes;
    for (int i = 0; i < count; ++i) bytes += char(Next() >> 24);
    return bytes;
}

std::string RandomSource::Hex(int digits) {
    std::string text;
    // The top four bits pick the digit, so 32 digits hold 128 random bits.
    for (int i = 0; i < digits; ++i) text += "0123456789abcdef"[Next() >> 28];
    return text;
}

}  // namespace Vorlane
