/*
 * Gives random numbers from a seeded generator once there is a seed, otherwise from OpenSSL. The
 * other methods all draw through Next, which locks for a single draw, so threads that share a
 * seeded Chance can interleave.
 */
#include "server/Chance.h"

#include <openssl/rand.h>

#include <stdexcept>

namespace Vorlane {

Chance::Chance(std::optional<uint64_t> seed) {
    if (seed) seeded.emplace(*seed);
}

void Chance::Seed(uint64_t seed) {
    std::lock_guard lock(gate);
    seeded.emplace(seed);
}

uint32_t Chance::Next() {
    std::lock_guard lock(gate);
    if (seeded) return seeded->Next();
    uint32_t value = 0;
    if (RAND_bytes(reinterpret_cast<unsigned char*>(&value), sizeof value) != 1)
        throw std::runtime_error("the system gives no random numbers");
    return value;
}

int Chance::Below(int limit) {
    // This is 2^32 modulo `span`. For a limit of 10 it is 6: draws 0 to 5 are repeated, and each
    // remainder stays equally likely. The limit must be above 0.
    const uint32_t span = uint32_t(limit), uneven = -span % span;  // draw again below it: avoids a bias
    uint32_t draw = Next();
    while (draw < uneven) draw = Next();
    return int(draw % span);
}

std::string Chance::Bytes(int count) {
    std::string bytes;
    for (int i = 0; i < count; ++i) bytes += char(Next() >> 24);
    return bytes;
}

std::string Chance::Hex(int digits) {
    std::string text;
    for (int i = 0; i < digits; ++i) text += "0123456789abcdef"[Next() >> 28];
    return text;
}

}  // namespace Vorlane
