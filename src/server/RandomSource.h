#pragma once
#include <mutex>
#include <optional>
#include <string>

#include "base/Random.h"

namespace Vorlane {

/// The server's only source of random numbers, also for ids and secrets. Unpredictable, unless a seed makes it
/// repeatable for tests.
class RandomSource {
public:
    explicit RandomSource(std::optional<uint64_t> seed);
    void Seed(uint64_t seed);

    uint32_t Next();
    int Below(int limit);  // 0 to limit - 1, without bias
    std::string Bytes(int count);
    std::string Hex(int digits);

private:
    std::mutex mutex;
    std::optional<Random> seeded;
};

}  // namespace Vorlane
