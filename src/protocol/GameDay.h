#pragma once
#include <cstdint>
#include <string>

namespace Vorlane {

/// Gifts, wheel, coins and ads count by the game day, which begins at 23:00 UTC all year. Days are numbered from 1970.
struct GameDay {
    static constexpr int64_t Seconds = 24 * 60 * 60;

    static int64_t Of(int64_t unixSeconds) { return (unixSeconds + 60 * 60) / Seconds; }
    static int64_t Start(int64_t day) { return day * Seconds - 60 * 60; }
    static std::string Name(int64_t day);  // "2026-03-14"
};

}  // namespace Vorlane
